#include "engine/graphics/GroundMap.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace engine {
namespace {

using DVec2 = glm::dvec2;

// What painting costs, in milliseconds of processor time
constexpr double PerJob = 0.8, PerTexel = 0.00013;
constexpr double ForSlopes = 5; // milliseconds in each frame for tiles that only slopes may need
constexpr int RenewEvery = 6;   // frames after which one tile is painted again, if nothing else has to be

double MetresPerTexel(int layer) { return double(GroundMap::Finest) * (1 << layer) / GroundMap::Texels; }
/// Returns a layer's south-western tile while the eye is at this place.
IVec2 FirstTile(int layer, DVec2 eye) {
    return IVec2(glm::floor(eye / (MetresPerTexel(layer) * GroundMap::Tile) + 0.5)) - GroundMap::Across / 2;
}

std::vector<GroundMap::Place>& Changes() {
    static std::vector<GroundMap::Place> changes;
    return changes;
}

/// Works out roughly which layers pixels read: see `include/ground-map.glsl`.
struct Sight {
    const GroundMap::Eye& eye;
    const GroundMap& map;

    bool Uses(int layer, Vec2 middle, float half) const {
        // The coarsest layer must also be there for slopes, as no other can replace it.
        return Uses(layer, middle, half, 0.1f, layer == GroundMap::Layers - 1 ? -1.0f : 0.0f);
    }
    /// The same for slopes and under a low sun. Slopes that face the eye need a finer layer than level
    /// ground, others a coarser one, and so does a low sun.
    bool MayUse(int layer, Vec2 middle, float half) const { return Uses(layer, middle, half, 1, -1); }
    bool Sees(Vec2 middle, float half) const {
        Vec3 centre = map.east * middle.x + map.north * middle.y - map.up * std::max(eye.height, 0.3f);
        float radius = half * 1.5f + Length(centre) * 0.15f; // allows for hills and the moon's curvature
        return std::all_of(eye.planes.begin(), eye.planes.begin() + 4,
                           [&](Vec4 plane) { return Dot(Vec3(plane), centre) + plane.w > -radius; });
    }

private:
    bool Uses(int layer, Vec2 middle, float half, float towards, float awayFrom) const {
        Vec2 nearest = glm::max(glm::abs(middle) - half, Vec2(0)), farthest = glm::abs(middle) + half;
        return LayerAt(nearest, 0.8f, towards) <= layer && LayerAt(farthest, 1.3f, awayFrom) >= layer;
    }
    int LayerAt(Vec2 away, float share, float steep) const {
        float high = std::max(eye.height, 0.3f), far = std::hypot(Length(away), high);
        float flat = std::clamp(high / far + steep, 0.02f, 1.0f);
        float size = std::max({far * eye.pixel * share * GroundMap::Texels / std::sqrt(flat),
                               std::max(away.x, away.y) * 4.6f, GroundMap::Finest});
        return std::min(int(std::log2(size / GroundMap::Finest)), GroundMap::Layers - 1);
    }
};

} // namespace

void GroundMap::Changed(DVec3 place, float radius, double seconds) {
    constexpr size_t Most = 4096; // waiting changes; any more are dropped, as then no map is taking them
    if (Changes().size() < Most) Changes().push_back({place, radius, Time::Now() + seconds});
}

std::vector<GroundMap::Place> GroundMap::TakeChanges() {
    std::vector<Place> due;
    std::erase_if(Changes(), [&](const Place& change) {
        if (change.due > Time::Now()) return false;
        due.push_back(change);
        return true;
    });
    return due;
}

GroundMap::Rect GroundMap::Rect::With(const Rect& other) const {
    if (Empty()) return other;
    return {glm::min(first, other.first), glm::max(end, other.end)};
}

GroundMap::Slot& GroundMap::At(int layer, IVec2 tile) {
    return slots[size_t((layer * Across + FloorMod(tile.y, Across)) * Across + FloorMod(tile.x, Across))];
}

void GroundMap::Begin(DVec3 place, Vec3 away) {
    anchor = place;
    up = away;
    north = Normalize(Cross(up, std::abs(up.z) < 0.9f ? Forward : Right));
    east = Cross(up, north);
    slots.fill({});
    complete = false;
}

void GroundMap::Change(DVec3 place, float radius) {
    constexpr float Widest = 8; // metres; a change with a smaller radius counts as made by boots or tools
    constexpr double Reach = double(Finest) * (1 << (Layers - 1)); // the coarsest layer's width, in metres
    DVec3 way = place - anchor;
    if (glm::length(way) > Reach + double(radius)) return; // ground on the moon's far side isn't in the map
    DVec2 at(glm::dot(way, DVec3(east)), glm::dot(way, DVec3(north)));
    for (int layer = 0; layer < Layers; layer++) {
        double texel = MetresPerTexel(layer);
        if (texel > 2 * double(radius)) return; // too small to be seen in this layer and all coarser ones
        Rect part{IVec2(glm::floor((at - double(radius)) / texel)),
                  IVec2(glm::ceil((at + double(radius)) / texel))};
        // This goes through the layer's tiles, not those of the change, which may be far more.
        IVec2 first = IVec2(glm::floor(DVec2(part.first) / double(Tile))),
              last = IVec2(glm::floor(DVec2(part.end - 1) / double(Tile)));
        for (Slot& slot : std::span(slots).subspan(size_t(layer) * Across * Across, Across * Across)) {
            if (!slot.painted || glm::any(glm::lessThan(slot.tile, first)) ||
                glm::any(glm::greaterThan(slot.tile, last)))
                continue;
            slot.touched |= radius < Widest;
            IVec2 corner = slot.tile * Tile;
            slot.old = slot.old.With({glm::max(part.first, corner), glm::min(part.end, corner + Tile)});
        }
    }
}

// Tiles that come into reach take the places of those that leave it.
void GroundMap::Move(DVec2 at) {
    for (int layer = 0; layer < Layers; layer++) {
        IVec2 first = FirstTile(layer, at);
        for (int i = 0; i < Across * Across; i++) {
            IVec2 tile = first + IVec2(i % Across, i / Across);
            Slot& slot = At(layer, tile);
            if (slot.tile != tile) slot = {tile, false, {tile * Tile, (tile + 1) * Tile}};
        }
    }
    DVec2 widths = at / double(Finest), period(1 << (Layers - 1));
    eyeOnMap = Vec2(widths - glm::floor(widths / period) * period);
}

std::vector<GroundMap::Wish> GroundMap::FindWishes(const Eye& eye, DVec2 at, bool slopes) {
    constexpr float Unseen = 1000; // added to the order of tiles out of view, which come last
    constexpr int StandsIn = 5; // the finest layer that is also needed out of view, as the eye may turn round
    Sight sight{eye, *this};
    std::vector<Wish> wishes;
    complete = true;
    for (size_t i = 0; i < slots.size(); i++) {
        Slot& slot = slots[i];
        if (slot.old.Empty()) continue;
        int layer = int(i) / (Across * Across);
        double metres = MetresPerTexel(layer) * Tile;
        Vec2 middle((DVec2(slot.tile) + 0.5) * metres - at);
        float half = float(metres) / 2;
        bool uses = sight.Uses(layer, middle, half);
        if (!uses && !(slopes && sight.MayUse(layer, middle, half))) continue;
        bool sees = sight.Sees(middle, half);
        if (!uses && !sees) continue;
        bool needed = uses && !slot.painted && (sees || layer >= StandsIn);
        complete &= !needed;
        // Marks of boots and tools come first, then tiles that were never painted, coarse layers before fine
        // ones, and last those that are only old.
        float order = (sees ? 0 : Unseen) + Length(middle) / float(metres);
        if (!slot.painted)
            order += 20 * float(Layers - layer);
        else if (!slot.touched)
            order += Unseen / 2;
        wishes.push_back({order, needed, sees, layer, &slot});
    }
    std::ranges::sort(wishes, {}, &Wish::order);
    return wishes;
}

// Marks the next tile in view as old, so that changes that nothing reports also show after a while, such as
// shadows behind the edges of dust once the sun has moved.
void GroundMap::Renew(const Eye& eye, DVec2 at) {
    Sight sight{eye, *this};
    for (size_t tries = 0; tries < slots.size(); tries++) {
        renewed = (renewed + 1) % slots.size();
        Slot& slot = slots[renewed];
        int layer = int(renewed) / (Across * Across);
        double metres = MetresPerTexel(layer) * Tile;
        Vec2 middle((DVec2(slot.tile) + 0.5) * metres - at);
        float half = float(metres) / 2;
        if (!sight.MayUse(layer, middle, half) || !sight.Sees(middle, half)) continue;
        slot.old = {slot.tile * Tile, (slot.tile + 1) * Tile};
        return;
    }
}

// Returns the part of a tile that must be painted. Pixels at its edges also read the next tile's first
// texels: where that tile isn't painted yet, these are added.
GroundMap::Rect GroundMap::PartOf(const Wish& wish, DVec2 at) {
    const Slot& slot = *wish.slot;
    if (slot.painted) return slot.old;
    auto lacks = [&](int x, int y) { return int(!At(wish.layer, slot.tile + IVec2(x, y)).painted); };
    IVec2 first = FirstTile(wish.layer, at) * Tile;
    return {glm::max(slot.old.first - IVec2(lacks(-1, 0), lacks(0, -1)), first),
            glm::min(slot.old.end + IVec2(lacks(1, 0), lacks(0, 1)), first + Texels)};
}

// Joins parts, since each drawing costs as much as several thousand texels.
void GroundMap::Join(std::vector<Rect>& parts) {
    for (size_t i = 0; i < parts.size(); i++) {
        for (size_t k = i + 1; k < parts.size(); k++) {
            Rect both = parts[i].With(parts[k]);
            if (both.Area() > parts[i].Area() + parts[k].Area() + PerJob / PerTexel) continue;
            parts[i] = both;
            parts.erase(parts.begin() + ptrdiff_t(k));
            k = i; // the joined part may also join with parts that were skipped before
        }
    }
}

// Cuts a part where it crosses the border of the layer's picture, and goes on at the other side.
void GroundMap::Cut(const Rect& part, int layer, DVec2 at, std::vector<Job>& jobs) {
    for (int y = part.first.y; y < part.end.y;) {
        int top = std::min(part.end.y, y - FloorMod(y, Texels) + Texels);
        for (int x = part.first.x; x < part.end.x;) {
            int right = std::min(part.end.x, x - FloorMod(x, Texels) + Texels);
            DVec2 middle = DVec2(x + right, y + top) * (0.5 * MetresPerTexel(layer)) - at;
            jobs.push_back(
                {layer, {FloorMod(x, Texels), FloorMod(y, Texels)}, {right - x, top - y}, Vec2(middle)});
            x = right;
        }
        y = top;
    }
}

void GroundMap::FindStandIns() {
    for (int layer = Layers - 1; layer >= 0; layer--) {
        for (int i = 0; i < Across * Across; i++) {
            size_t at = size_t(layer * Across * Across + i);
            const Slot& slot = slots[at];
            IVec2 above(glm::floor(DVec2(slot.tile) / 2.0));
            size_t further = size_t(((layer + 1) * Across + FloorMod(above.y, Across)) * Across +
                                    FloorMod(above.x, Across));
            standIns[at] = slot.painted || layer == Layers - 1 ? 0 : uint8_t(1 + standIns[further]);
        }
    }
}

std::vector<GroundMap::Job> GroundMap::Plan(const Eye& eye, double milliseconds) {
    frame++;
    DVec3 way = eye.place - anchor;
    DVec2 at(glm::dot(way, DVec3(east)), glm::dot(way, DVec3(north)));
    Move(at);
    std::vector<Wish> wishes = FindWishes(eye, at, false);
    // Pixels mix two layers dot by dot. If one of them lacked a tool's path, the path would look like a net.
    // So whatever slopes may read is painted too, but only once nothing else is waiting.
    if (wishes.empty()) {
        wishes = FindWishes(eye, at, true);
        milliseconds = std::min(milliseconds, ForSlopes);
    }
    if (wishes.empty() && frame % RenewEvery == 0) {
        Renew(eye, at);
        wishes = FindWishes(eye, at, true);
    }

    bool everything = milliseconds > Everything / 2;
    if (!everything) FindStandIns(); // this frame's ground is drawn before the planned parts are painted
    std::array<std::vector<Rect>, Layers> parts;
    // Milliseconds in each frame after which tiles out of view aren't painted any more. They can wait until
    // the player turns round.
    constexpr double ForUnseen = 5;
    double least = everything ? 0 : milliseconds - ForUnseen;
    for (const Wish& wish : wishes) {
        if (everything && !wish.needed) continue;
        if (!wish.sees && milliseconds < least) break;
        Rect& old = wish.slot->old;
        // Neighbours are often painted as one job, so each tile counts only half of one.
        milliseconds -= PerJob / 2 + old.Area() * PerTexel;
        if (milliseconds < 0) break;
        parts[size_t(wish.layer)].push_back(PartOf(wish, at));
        old = {};
        wish.slot->painted = true;
        wish.slot->touched = false;
    }
    std::vector<Job> jobs;
    for (int layer = 0; layer < Layers; layer++) {
        Join(parts[size_t(layer)]);
        for (const Rect& part : parts[size_t(layer)]) Cut(part, layer, at, jobs);
    }
    if (everything) FindStandIns();
    return jobs;
}

} // namespace engine
