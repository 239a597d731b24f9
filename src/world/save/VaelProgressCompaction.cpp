#include "world/save/VaelProgressCompaction.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/settings/VaelSettings.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/sections/FinishedCells.h"

#include <algorithm>
#include <memory>

namespace {

constexpr int PagesPerAxis = VaelCleanMask::PagesPerAxis, PageCells = VaelCleanMask::PageCells,
              PageSize = VaelCleanMask::PageSize;
constexpr int Margin = 2; // cells next to open ground that are kept, so that its edge blends as before
constexpr int Side = PageSize + 2 * Margin;
constexpr uint8_t Untouched = 255;

using Inside = std::array<std::array<bool, Side>, Side>;

bool AllUntouched(const DustPage& page) {
    return std::ranges::all_of(page, [](uint8_t dust) { return dust == Untouched; });
}

/// Removes what a page holds well inside finished regions. Returns false if nothing else is left in it.
bool Shrink(VaelPageSnapshot& page, const ChunkCells& chunk, const FinishedCells& finished) {
    int left = page.key % PagesPerAxis * PageCells - Margin,
        top = page.key / PagesPerAxis * PageCells - Margin;
    auto inside = std::make_unique<Inside>();
    for (int y = 0; y < Side; y++) {
        finished.InRow(chunk, top + y, {left, left + Side - 1}, [&](CellSpan part) {
            std::fill((*inside)[size_t(y)].begin() + (part.first - left),
                      (*inside)[size_t(y)].begin() + (part.last - left + 1), true);
        });
    }
    auto at = [&](int x, int y) { return (*inside)[size_t(y)][size_t(x)]; };

    std::shared_ptr<DustPage> data, raw; // made with the first cell that changes
    bool stays = false;
    for (int i = 0; i < PageSize * PageSize; i++) {
        if ((*page.data)[size_t(i)] == Untouched && (*page.raw)[size_t(i)] == Untouched) continue;
        int x = i % PageSize + Margin, y = i / PageSize + Margin;
        bool deep =
            at(x, y) && at(x - Margin, y) && at(x + Margin, y) && at(x, y - Margin) && at(x, y + Margin);
        if (!deep) {
            stays = true;
            continue;
        }
        if (!data) {
            data = std::make_shared<DustPage>(*page.data);
            raw = std::make_shared<DustPage>(*page.raw);
        }
        (*data)[size_t(i)] = (*raw)[size_t(i)] = Untouched;
    }
    if (data) {
        page.data = std::move(data);
        page.raw = std::move(raw);
        page.ShareLayers();
        page.compacted = true;
    }
    return stays;
}

} // namespace

void VaelProgressCompaction::Compact(VaelChunkSnapshot& chunk, std::span<const VaelRegionState> states,
                                     const VaelRegions& regions, const VaelSettings& settings) {
    auto open = [&](int region) { return states[size_t(region)] == VaelRegionState::Open; };
    if (std::ranges::all_of(states, [](auto state) { return state == VaelRegionState::Open; })) return;

    ChunkGrid grid{settings.chunksPerFace};
    ChunkAddress address = grid.Address(chunk.id);
    ChunkCells places(address, settings.chunksPerFace, settings.radius);
    std::erase_if(chunk.pages, [&](VaelPageSnapshot& page) {
        double x = page.key % PagesPerAxis * PageCells, y = page.key / PagesPerAxis * PageCells;
        Vec3 middle = places.Direction(x + PageCells / 2, y + PageCells / 2);
        float reach = 0;
        for (double dx : {0, PageCells}) {
            for (double dy : {0, PageCells})
                reach = std::max(reach, Distance(middle, places.Direction(x + dx, y + dy)));
        }
        FinishedCells finished(regions, states, middle, reach * settings.radius * 1.1f, settings.radius);
        if (finished.None()) return AllUntouched(*page.data) && AllUntouched(*page.raw);
        return !Shrink(page, places, finished);
    });

    int cells = settings.coarseResolution * settings.detailMultiplier;
    std::erase_if(chunk.refined, [&](int id) {
        float size = 1 / float(cells), u = float(id % cells) * size, v = float(id / cells) * size;
        auto at = [&](float du, float dv) { return regions.Find(grid.Direction(address, u + du, v + dv)); };
        int first = at(0, 0), others[] = {at(size, 0), at(0, size), at(size, size)};
        if (open(first) || std::ranges::any_of(others, open)) return false;
        if (std::ranges::all_of(others, [&](int region) { return region == first; })) return true;
        for (int k = 0; k < regions.NeighbourCount(first); k++) {
            if (open(regions.Neighbour(first, k))) return false;
        }
        return true;
    });
}
