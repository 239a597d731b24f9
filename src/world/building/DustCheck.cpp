#include "world/building/DustCheck.h"
#include "engine/core/Time.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/places/ChunkGrid.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

#include <array>
#include <cmath>

namespace {

// The footprint is divided into parts with sides of up to `FirstPart` metres. Parts with sides of up to
// `SmallPart` metres are checked point by point, larger ones are halved first.
constexpr float FirstPart = 4, SmallPart = 0.5f;
constexpr float Step = 0.03f; // metres between these points, about one cell of the clean mask
// A piece lies on the ground if its origin is less than this many metres above it.
constexpr float GroundBelow = 1;
constexpr double VouchSeconds = 1.1;

} // namespace

DustCheck::DustCheck(const VaelWorld& world, StructurePlan checked) : world(world), plan(std::move(checked)) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(plan.kind);
    module = plan.module ? plan.module.get() : definition ? definition->module.get() : nullptr;
    std::shared_ptr<const VaelTerrain> terrain = world.ground.Terrain();
    bool onGround = terrain && world.sections.Regions() && definition && !plan.support &&
                    !definition->standsOnDust && (!module || module->Concrete()) &&
                    Length(plan.position) - Length(terrain->Point(Normalize(plan.position))) < GroundBelow;
    // Tiles of the grid need finished sections instead, which `CheckSite` checks.
    bool inCell = module && module->worldSquare && !plan.free;
    if (!onGround || inCell) {
        End(Answer::Yes());
        return;
    }

    Vec2 middle(0), half = definition->halfFootprint;
    if (module) {
        middle = {module->boundsCenter.x, module->boundsCenter.z};
        half = Vec2(module->boundsSize.x, module->boundsSize.z) * 0.5f;
    }
    IVec2 count = glm::max(IVec2(glm::ceil(half * 2.0f / FirstPart)), IVec2(1));
    Vec2 size = half * 2.0f / Vec2(count);
    for (int x = 0; x < count.x; x++) {
        for (int z = 0; z < count.y; z++) {
            Vec2 low = middle - half + size * Vec2(float(x), float(z));
            waiting.push_back({low, low + size});
        }
    }
}

bool DustCheck::Advance(double milliseconds) {
    Stopwatch watch;
    while (!done) {
        if (waiting.empty()) {
            End(Answer::Yes());
            break;
        }
        Part part = waiting.back();
        waiting.pop_back();
        switch (Look(part)) {
        case Dust::None:
            break;
        case Dust::LookCloser:
            Halve(part);
            break;
        case Dust::Unknown:
            End(Answer::No(VaelLoc::T("Waiting for ground detail. Move closer.")));
            break;
        case Dust::Some:
            End(Answer::No(module ? VaelLoc::T("Clear the dust beneath the foundation first")
                                  : VaelLoc::T("Clear ALL dust beneath the footprint.")));
        }
        if (watch.Milliseconds() >= milliseconds) break;
    }
    return done;
}

void DustCheck::End(Answer answer) {
    result = std::move(answer);
    endedAt = Time::Unscaled();
    done = true;
    waiting.clear();
}

bool DustCheck::IsFor(const StructurePlan& other) const {
    return plan.kind == other.kind && plan.position == other.position && plan.rotation == other.rotation;
}

bool DustCheck::Vouches(const StructurePlan& other) const {
    return done && result && IsFor(other) && Time::Unscaled() <= endedAt + VouchSeconds;
}

DustCheck::Dust DustCheck::Look(const Part& part) const {
    if (IsClear(part)) return Dust::None;
    Vec2 size = part.high - part.low;
    bool small = std::max(size.x, size.y) <= SmallPart;
    // The corners and the middle come first: if there is dust, one of them is usually dusty.
    for (Vec2 share : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1), Vec2(0.5f, 0.5f)}) {
        if (Dust found = At(part.low + size * share); found != Dust::None) return found;
    }
    if (!small) return Dust::LookCloser;
    for (float x = part.low.x; x < part.high.x; x += Step) {
        for (float z = part.low.y; z < part.high.y; z += Step) {
            if (Dust found = At({x, z}); found != Dust::None) return found;
        }
    }
    return Dust::None;
}

Vec3 DustCheck::Direction(Vec2 place) const {
    return Normalize(plan.Placed().ToWorld({place.x, 0, place.y}));
}

DustCheck::Dust DustCheck::At(Vec2 place) const {
    if (module && module->Footprint().size() > 2 && !module->Contains(place)) return Dust::None;
    Vec3 direction = Direction(place);
    if (!world.sections.IsOpen(world.sections.Regions()->Find(direction))) return Dust::None;
    if (const WorldChunk* chunk = world.ground.ChunkAt(direction); chunk && !world.dust.Cleanable(*chunk))
        return Dust::Unknown;
    bool dusty = world.dust.RemainingAt(direction) > 0 &&
                 world.ground.Terrain()->Dust(direction) >= VaelDustLayer::Thinnest;
    return dusty ? Dust::Some : Dust::None;
}

/// Whether the part is known to be clean as a whole, from a finished section or the clean mask.
bool DustCheck::IsClear(const Part& part) const {
    std::array corners{Direction(part.low), Direction({part.high.x, part.low.y}), Direction(part.high),
                       Direction({part.low.x, part.high.y})};
    const VaelRegions& regions = *world.sections.Regions();
    // A section is convex, so it contains the whole part if it contains the corners.
    int region = regions.Find(corners[0]);
    if (!world.sections.IsOpen(region) &&
        std::ranges::all_of(corners, [&](Vec3 corner) { return regions.Find(corner) == region; }))
        return true;

    ChunkGrid grid{world.settings.chunksPerFace};
    const WorldChunk* chunk = world.ground.ChunkAt(corners[0]);
    if (!chunk || !chunk->cleaning.mask) return false;
    Vec2 low(1), high(0);
    for (Vec3 corner : corners) {
        ChunkPoint at = grid.At(corner);
        if (grid.Id(at.chunk) != chunk->id) return false;
        low = glm::min(low, at.local);
        high = glm::max(high, at.local);
    }
    return chunk->cleaning.mask->IsAreaClear({low.x, low.y, high.x - low.x, high.y - low.y});
}

void DustCheck::Halve(const Part& part) {
    Vec2 middle = (part.low + part.high) * 0.5f, size = part.high - part.low;
    Part first = part, second = part;
    if (size.x > size.y)
        first.high.x = second.low.x = middle.x;
    else
        first.high.y = second.low.y = middle.y;
    waiting.push_back(first);
    waiting.push_back(second);
}
