#include "world/robots/VaelRobotDustMap.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

namespace {

constexpr float LeastSpacing = 0.3f;
constexpr float Unchanged = 0.02f; // share of full dust; a smaller loss doesn't count as cleaning
constexpr int SurveyStep = 50;     // cells between two checks of the time
constexpr float Beyond = 6;        // metres beyond the area within which obstacles are listed, too

struct Box {
    Vec2 low{1e9f}, high{-1e9f};
};
Box BoxOf(const std::vector<std::vector<Vec2>>& outlines) {
    Box box;
    for (auto& outline : outlines) {
        for (Vec2 corner : outline) {
            box.low = glm::min(box.low, corner);
            box.high = glm::max(box.high, corner);
        }
    }
    return box;
}
float ReachOf(const Box& box) {
    Vec2 far = glm::max(glm::abs(box.low), glm::abs(box.high));
    return std::max(far.x, far.y) + Beyond;
}
std::vector<std::vector<Vec2>> OutlinesOf(const VaelWorld& world, const GroundPlane& plane,
                                          const std::vector<int>& hexes) {
    std::vector<std::vector<Vec2>> outlines;
    for (int hex : hexes) {
        auto& outline = outlines.emplace_back();
        for (Vec3 corner : world.sections.Regions()->Corners(hex)) outline.push_back(plane.Flat(corner));
    }
    return outlines;
}

} // namespace

VaelRobotDustMap::VaelRobotDustMap(VaelWorld& world, const MoonPlace& origin, std::vector<int> area,
                                   float wanted, float robotHeight, float robotRadius, StructureId dock)
    : world(world), spacing(std::max(wanted, LeastSpacing)), site(world, robotHeight, robotRadius, dock) {
    Cover(origin, std::move(area));
}

void VaelRobotDustMap::Cover(const MoonPlace& origin, std::vector<int> area) {
    plane = GroundPlane(origin, Length(world.ground.Terrain()->Point(origin.up)));
    hexes = std::move(area);
    outlines = OutlinesOf(world, plane, hexes);
    Box box = BoxOf(outlines);
    site.Cover(plane, ReachOf(box));
    low = box.low - spacing;
    Vec2 size = glm::ceil((box.high - box.low) / spacing) + 3.0f;
    width = int(size.x);
    height = int(size.y);
    cells.assign(size_t(width) * size_t(height), {});
    surveyed = refreshAt = 0;
    refreshDue = idle = 0;
    hint = -1;
    live.clear();
    dusty.clear();
    rests.clear();
}

std::span<const Vec2> VaelRobotDustMap::Outline(int hex) const {
    auto found = std::ranges::find(hexes, hex);
    return found == hexes.end() ? std::span<const Vec2>() : outlines[size_t(found - hexes.begin())];
}

int VaelRobotDustMap::Index(Vec2 at) const {
    Vec2 place = (at - low) / spacing;
    int column = RoundToInt(place.x), row = RoundToInt(place.y);
    return column < 0 || row < 0 || column >= width || row >= height ? -1 : column + row * width;
}

Vec2 VaelRobotDustMap::PlaceOf(size_t cell) const {
    return low + Vec2(float(int(cell) % width), float(int(cell) / width)) * spacing;
}

bool VaelRobotDustMap::IsDirty(int at) const {
    if (at < 0) return false;
    const Cell& cell = cells[size_t(at)];
    return cell.kind == Kind::Dusty && cell.dust > DirtyThreshold && !cell.blocked &&
           Time::Now() >= cell.ignoreUntil;
}

// The survey

void VaelRobotDustMap::Survey(double milliseconds) {
    ProfileScope scope(VaelMarkers::RobotMap);
    for (Stopwatch watch; !Ready() && watch.Milliseconds() < milliseconds;) {
        for (int i = 0; i < SurveyStep && !Ready(); i++) SurveyCell(surveyed++);
    }
}

void VaelRobotDustMap::SurveyNow() {
    while (!Ready()) SurveyCell(surveyed++);
}

void VaelRobotDustMap::SurveyCell(size_t index) {
    Cell& cell = cells[index];
    Vec2 at = PlaceOf(index);
    Vec3 direction = plane.Direction(at);
    const VaelRegions& regions = *world.sections.Regions();
    hint = hint < 0 ? regions.Find(direction) : regions.Nearest(direction, hint);
    cell.blocked = site.Covered(at);
    cell.kind = Kind::Outside;
    if (std::ranges::find(hexes, hint) == hexes.end()) return;
    cell.hex = hint;
    cell.base = world.ground.Terrain()->Dust(direction);
    cell.kind = cell.base > DirtyThreshold ? Kind::Dusty : Kind::Inside;
    if (cell.kind != Kind::Dusty) return;
    dusty[hint]++;
    Read(index);
    if (cell.read > DirtyThreshold) live.push_back(uint32_t(index));
}

void VaelRobotDustMap::Read(size_t index) {
    Cell& cell = cells[index];
    float before = cell.read;
    cell.dust = cell.read = cell.base * world.dust.RemainingAt(plane.Direction(PlaceOf(index)));
    bool stays = cell.read > DirtyThreshold && cell.read >= before - Unchanged;
    if (stays && cell.passes < PassesBeforeIgnoring) return;
    if (stays) cell.ignoreUntil = std::max(cell.ignoreUntil, Time::Now() + IgnoreSeconds);
    cell.passes = 0;
}

// After the survey

void VaelRobotDustMap::Step(float seconds, float cycleSeconds) {
    ProfileScope scope(VaelMarkers::RobotMap);
    if (!Ready()) return;
    if (live.empty()) {
        refreshDue = 0;
        idle += seconds;
        if (idle >= cycleSeconds) {
            idle = 0;
            cycle++;
        }
        return;
    }
    auto count = float(live.size());
    refreshDue = std::min(refreshDue + seconds * count / cycleSeconds, count);
    for (; refreshDue >= 1 && !live.empty(); refreshDue--) {
        if (refreshAt >= live.size()) {
            refreshAt = 0;
            cycle++;
        }
        size_t cell = live[refreshAt];
        Read(cell);
        if (cells[cell].read > DirtyThreshold) {
            refreshAt++;
        } else {
            live[refreshAt] = live.back();
            live.pop_back();
        }
    }
}

void VaelRobotDustMap::Built() {
    site.Gather();
    for (size_t i = 0; i < surveyed; i++) cells[i].blocked = site.Covered(PlaceOf(i));
}

template <class F> void VaelRobotDustMap::Along(Vec2 from, Vec2 to, float reach, F&& found) {
    Vec2 first = glm::floor((glm::min(from, to) - reach - low) / spacing),
         last = glm::ceil((glm::max(from, to) + reach - low) / spacing), way = to - from;
    float length = std::max(Dot(way, way), 1e-6f);
    for (int y = std::max(int(first.y), 0); y <= std::min(int(last.y), height - 1); y++) {
        for (int x = std::max(int(first.x), 0); x <= std::min(int(last.x), width - 1); x++) {
            auto cell = size_t(x + y * width);
            Vec2 at = PlaceOf(cell), nearest = from + way * Clamp01(Dot(at - from, way) / length);
            if (Distance(at, nearest) <= reach) found(cells[cell], at);
        }
    }
}

float VaelRobotDustMap::CleanFraction() const {
    size_t all = 0;
    for (auto& [hex, count] : dusty) all += size_t(count);
    auto left = std::ranges::count_if(live, [&](uint32_t cell) { return IsDirty(int(cell)); });
    return all == 0 ? float(Ready()) : 1 - float(left) / float(all);
}

int VaelRobotDustMap::DirtyIn(int hex) const {
    return int(std::ranges::count_if(
        live, [&](uint32_t cell) { return cells[cell].hex == hex && IsDirty(int(cell)); }));
}

void VaelRobotDustMap::CleanByCell(std::map<int, float>& into) const {
    into.clear();
    if (!Ready()) return;
    for (int hex : hexes) into[hex] = 1;
    for (uint32_t cell : live) {
        int hex = cells[cell].hex;
        if (IsDirty(int(cell))) into[hex] -= 1 / float(dusty.at(hex));
    }
}

void VaelRobotDustMap::Swept(Vec2 from, Vec2 to, float strip) {
    Along(from, to, strip / 2, [](Cell& cell, Vec2) {
        if (cell.kind != Kind::Dusty) return;
        cell.dust = 0;
        if (cell.passes < UINT8_MAX) cell.passes++;
    });
}

void VaelRobotDustMap::Ignore(Vec2 at, float reach, double seconds) {
    Along(at, at, reach, [until = Time::Now() + seconds](Cell& cell, Vec2) {
        cell.ignoreUntil = std::max(cell.ignoreUntil, until);
    });
}

int VaelRobotDustMap::IgnoreDirtIn(int hex) {
    int dirty = DirtyIn(hex);
    if (dirty == 0) return 0;
    double& rest = rests[hex];
    rest = rest == 0 ? RestSeconds : rest * 4;
    for (Cell& cell : cells) {
        if (cell.hex == hex) cell.ignoreUntil = std::max(cell.ignoreUntil, Time::Now() + rest);
    }
    return dirty;
}
