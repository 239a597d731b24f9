#include "world/dev/WorldCheats.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelLobby.h"
#include "services/dev/VaelDevTools.h"
#include "services/session/VaelSession.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <set>

namespace {

/// Finds the regions round a first one, ring by ring.
class Rings {
public:
    Rings(const VaelRegions& grid, int first) : grid(grid), found{first}, known{first} {}

    const std::vector<int>& Found() const { return found; }
    /// Adds the next ring; false when there is none.
    bool Grow() {
        size_t end = found.size();
        for (size_t i = begin; i < end; i++) {
            for (int k = 0; k < grid.NeighbourCount(found[i]); k++) {
                int neighbour = grid.Neighbour(found[i], k);
                if (known.insert(neighbour).second) found.push_back(neighbour);
            }
        }
        begin = end;
        return found.size() > end;
    }

private:
    const VaelRegions& grid;
    std::vector<int> found;
    std::set<int> known;
    size_t begin = 0; ///< index in `found` of the last ring's first region
};

/// Loads the world again after a save. It runs as the world's routine, so it ends if the world does.
Routine ReloadAfter(Task<void> save) {
    co_await Until{[save] { return save.Done(); }};
    if (save.Failed())
        LogError("Dust reset could not be saved: {}", save.Error());
    else
        VaelSession::ReloadShift();
}

} // namespace

bool WorldCheats::MayChange() const { return VaelDevTools::Enabled() && world.crew.IsHost(); }

bool WorldCheats::DevAddMoney(PlayerId player, const Decimal& dollars) {
    if (!MayChange() || !player) return false;
    world.money.Add(player, dollars);
    world.progress.MarkDirty();
    return true;
}

int WorldCheats::DevCompleteRegions(DVec3 point, int rings) {
    auto regions = world.sections.Regions();
    if (!MayChange() || !regions) return 0;
    Rings near(*regions, regions->Find(Direction(point)));
    while (rings-- > 0) near.Grow();
    int before = world.sections.CompletedCount();
    for (int region : near.Found()) world.sections.Commit(region, false);
    return world.sections.CompletedCount() - before;
}

int WorldCheats::DevFinishAllButOne(DVec3 point, DVec3& last) {
    last = point;
    auto regions = world.sections.Regions();
    if (!MayChange() || !regions || !world.ground.Ready()) return 0;
    // Only a region with enough dust can stay open: any other would be finished at its next check.
    auto dusty = [&](int region) {
        return world.sections.IsOpen(region) && !world.sections.Evaluate(region);
    };
    Rings near(*regions, regions->Find(Direction(point)));
    size_t asked = 0;
    do {
        for (; asked < near.Found().size(); asked++) {
            int region = near.Found()[asked];
            if (!dusty(region)) continue;
            Vec3 centre = regions->Centers()[size_t(region)];
            last = world.Object().ExactPosition() + DVec3(world.ground.Terrain()->Point(centre));
            return world.sections.FinishAllBut(region);
        }
    } while (near.Grow());
    return 0;
}

bool WorldCheats::DevResetDust() {
    // Not with guests in the crew, because the ground in their copies would stay clean.
    if (!MayChange() || VaelLobby::Members().size() > 1 || VaelSession::Loading() ||
        world.progress.Resting() || !world.progress.MayChange())
        return false;
    world.Run(ReloadAfter(world.progress.SaveUntouched()));
    return true;
}

bool WorldCheats::DevSetCarriedDust(PlayerId player, double kilograms) {
    bool empties = VaelDevTools::Enabled() && kilograms <= 0 && world.crew.IsLocal(player);
    if (!player || !(MayChange() || empties)) return false;
    WorldInventories& all = world.inventories;
    double wanted = std::clamp(kilograms, 0.0, all.Capacity(player));
    all.ChangeContainer(player, all.LoadedContainerId(player), wanted - all.Kilograms(player));
    world.progress.MarkDirty();
    return true;
}

void WorldCheats::DevSetVehicleDust(StorageId storage, double kilograms) {
    if (!MayChange() || !world.storages.Has(storage) || !std::isfinite(kilograms)) return;
    double capacity = world.storages.Capacity(storage);
    world.storages.Set(storage, std::clamp(kilograms, 0.0, capacity), capacity);
    world.progress.MarkDirty();
}

Vec3 WorldCheats::Direction(DVec3 point) const {
    return Normalize(Vec3(point - world.Object().ExactPosition()));
}
