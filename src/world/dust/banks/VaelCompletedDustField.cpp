#include "world/dust/banks/VaelCompletedDustField.h"
#include "engine/maths/Scalar.h"
#include "rules/places/CubeSphere.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/masks/ChunkCells.h"
#include <algorithm>
#include <cmath>

namespace {

constexpr int Pages = VaelCleanMask::PagesPerAxis, PageCells = VaelCleanMask::PageCells,
              PageSize = VaelCleanMask::PageSize;

/// A border of a finished region only affects pages that come within this many cells of it: the dust's edge
/// reaches half a cell to both sides.
constexpr double EdgeReach = 0.6;

/// Returns a page with the lower dust of both. If one of them is null (untouched) or `ClearPage`, no new page
/// is made.
DustPageRef Combine(const DustPageRef& source, const DustPageRef& clip) {
    const auto& clear = VaelCompletedDustField::ClearPage();
    if (!clip || source == clear) return source;
    if (!source || clip == clear) return clip;
    auto lower = std::make_shared<DustPage>();
    for (size_t i = 0; i < lower->size(); i++) (*lower)[i] = std::min((*source)[i], (*clip)[i]);
    return lower;
}

/// The pages and the eight round each.
DustPageSet WithNeighbours(const DustPageSet& pages) {
    DustPageSet all;
    for (int key = 0; key < int(pages.size()); key++) {
        if (!pages[key]) continue;
        for (int y = -1; y <= 1; y++) {
            for (int x = -1; x <= 1; x++) {
                int near = DustPageKey(key % Pages + x, key / Pages + y);
                if (near >= 0) all.set(near);
            }
        }
    }
    return all;
}

} // namespace

const DustPageRef& VaelCompletedDustField::ClearPage() {
    static const DustPageRef clear = std::make_shared<DustPage>();
    return clear;
}

bool VaelCompletedDustField::WhollyCompleted(int key) const {
    auto region = [&](int right, int up) {
        return regions->Find(
            grid.Direction(chunk, float(key % Pages + right) / Pages, float(key / Pages + up) / Pages));
    };
    int first = region(0, 0);
    return (*states)[first] != VaelRegionState::Open && region(1, 0) == first && region(0, 1) == first &&
           region(1, 1) == first;
}

std::vector<int> VaelCompletedDustField::FinishedRegionsNear(int key) const {
    constexpr int Size = VaelRegions::LookupSize;
    // Returns the row or column of the regions' look-up in which a page begins, plus `margin`.
    auto lookupCell = [&](int page, int column, int margin) {
        double place = (double(page) / Pages + column) / grid.perFace;
        return Clamp(FloorToInt(place * Size) + margin, 0, Size - 1);
    };
    std::vector<int> found;
    auto add = [&](int region) {
        if ((*states)[region] != VaelRegionState::Open && std::ranges::find(found, region) == found.end())
            found.push_back(region);
    };
    int px = key % Pages, py = key / Pages;
    for (int row = lookupCell(py, chunk.y, -1); row <= lookupCell(py + 1, chunk.y, 1); row++) {
        for (int column = lookupCell(px, chunk.x, -1); column <= lookupCell(px + 1, chunk.x, 1); column++) {
            int region = regions->Lookup()[(chunk.face * Size + row) * Size + column];
            add(region);
            for (int i = 0; i < regions->NeighbourCount(region); i++) add(regions->Neighbour(region, i));
        }
    }
    return found;
}

std::vector<VaelCompletedDustField::Plane> VaelCompletedDustField::BordersOf(int region, int key) const {
    // On the flat face of the cube, the border between two regions is a straight line.
    const CubeFace& frame = CubeFaces[chunk.face];
    DVec3 along(frame.along), across(frame.across);
    double cell = 2.0 / (double(grid.perFace) * Pages * PageCells);
    double s = (double(key % Pages) / Pages + chunk.x) * 2 / grid.perFace - 1;
    double t = (double(key / Pages) / Pages + chunk.y) * 2 / grid.perFace - 1;
    DVec3 origin = DVec3(frame.axis) + along * s + across * t;

    std::vector<Plane> borders;
    for (int i = 0; i < regions->NeighbourCount(region); i++) {
        int neighbour = regions->Neighbour(region, i);
        DVec3 way = DVec3(regions->Centers()[region]) - DVec3(regions->Centers()[neighbour]);
        double a = Dot(along, way) * cell, b = Dot(across, way) * cell, length = std::sqrt(a * a + b * b);
        // Between two finished regions no dust remains: each is extended by a cell beyond their border.
        double overlap = (*states)[neighbour] != VaelRegionState::Open ? 1 : 0;
        borders.push_back({a / length, b / length, Dot(origin, way) / length + overlap});
    }
    return borders;
}

DustPageRef VaelCompletedDustField::Page(int key) const {
    // For each finished region that reaches the page, its borders that cross the page.
    std::vector<std::vector<Plane>> reaching;
    for (int region : FinishedRegionsNear(key)) {
        std::vector<Plane> crossing;
        bool outside = false;
        for (const Plane& border : BordersOf(region, key)) {
            auto [lowest, highest] = std::minmax({border.At(0, 0), border.At(PageCells, 0),
                                                  border.At(0, PageCells), border.At(PageCells, PageCells)});
            outside |= highest < -EdgeReach;
            if (lowest < EdgeReach) crossing.push_back(border);
        }
        if (outside) continue;
        if (crossing.empty()) return ClearPage();
        reaching.push_back(std::move(crossing));
    }
    if (reaching.empty()) return nullptr;

    using RowOfCells = std::array<float, PageSize>;
    auto page = std::make_shared<DustPage>();
    for (int y = 0; y < PageSize; y++) {
        RowOfCells depth; // how deep each cell lies in finished ground: −1 to 1 cells, negative outside
        depth.fill(-1);
        for (const auto& borders : reaching) {
            RowOfCells inRegion;
            inRegion.fill(1);
            for (const Plane& border : borders) {
                float start = float(border.At(0, y)), step = float(border.a);
                for (int x = 0; x < PageSize; x++)
                    inRegion[x] = std::min(inRegion[x], start + step * float(x));
            }
            for (int x = 0; x < PageSize; x++) depth[x] = std::max(depth[x], inRegion[x]);
        }
        for (int x = 0; x < PageSize; x++) (*page)[y * PageSize + x] = DustByte(0.5f - depth[x]);
    }
    return page;
}

std::vector<VaelPageSnapshot> VaelCompletedDustField::Cache::Compose(const DustPageMap& pages,
                                                                     const DustPageSet& active,
                                                                     const VaelCompletedDustField& field) {
    if (states != field.states) {
        entries.clear();
        states = field.states;
    }
    DustPageSet wanted = WithNeighbours(active);
    std::erase_if(entries, [&](const auto& entry) { return !wanted[entry.first]; });

    std::vector<VaelPageSnapshot> composed;
    for (int key = 0; key < int(wanted.size()); key++) {
        if (!wanted[key]) continue;
        DustPageRef source = pages[key];
        if (!source && field.WhollyCompleted(key)) source = ClearPage();

        auto [found, isNew] = entries.try_emplace(key);
        Entry& entry = found->second;
        if (isNew) entry.clip = field.Page(key);
        if (isNew || entry.source != source) {
            entry.source = source;
            entry.combined = Combine(source, entry.clip);
        }
        if (entry.combined) composed.push_back({key, entry.combined});
    }
    return composed;
}
