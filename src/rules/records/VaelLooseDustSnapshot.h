#pragma once
#include "Game.h"
#include "rules/records/PlayerScore.h"
#include "rules/records/SaveLimits.h"
#include "rules/records/VaelConveyorSnapshot.h"
#include "rules/records/VaelDepotSnapshot.h"
#include "rules/records/VaelDroppedCanister.h"
#include "rules/records/VaelFloorMug.h"
#include "rules/records/VaelOwnedVehicle.h"
#include "rules/records/VaelPlayerContainersSnapshot.h"
#include "rules/records/VaelPlayerRecordSnapshot.h"
#include "rules/records/VaelPlayerTreeSnapshot.h"
#include "rules/records/VaelProductionSnapshot.h"
#include "rules/records/VaelRadioState.h"
#include "rules/records/VaelUpgradeSnapshot.h"
#include "rules/records/VaelVehicleStorageSnapshot.h"
#include "rules/records/VaelWalletSnapshot.h"
#include "rules/records/VaelWaypointMark.h"

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

class BoardInk;

/// The single values of a save. `VaelLooseDustSnapshot` adds the lists.
struct VaelSaveNumbers {
    static constexpr int Version = 35; ///< the version that the game writes

    /// The version of the save that was read. A topic whose part is empty can check here whether the save was
    /// simply too old to have it.
    int version = Version;
    // Kilograms that ever came into the stations' store, and those launched from there
    double depositedKilograms = 0, launchedKilograms = 0;
    bool inventoryFormat = true; ///< false in the oldest saves, whose dust no longer counts
    bool oldDust = false;        ///< whether a save of that kind held any dust
    int32_t nextCapsuleId = 1, nextStructureId = 1, nextBeltId = 1, nextWaypointId = 1;
    int32_t foundationStyle = 0;
    int32_t regionGrid = 0; ///< 0 for the uneven regions of the oldest saves, 1 for today's
    /// The newest version of the stations' ground plan that is clear of players' buildings in this world.
    int32_t spawnLayoutVersion = 3;
    std::optional<VaelRadioState> radio;
};

/// What the topics of a world save, except the dust on the ground and the states of the regions. Each topic
/// fills in its part in `Snapshot` and reads it back in `Restore`. `Visit` defines the layout of the file: a
/// new section goes to its end, under `v.Since` with a new version.
struct VaelLooseDustSnapshot : VaelSaveNumbers {
    // Money and dust
    std::vector<PlayerShare> inventories; ///< kilograms in each player's loaded container
    std::vector<VaelWalletSnapshot> wallets;

    // Players
    std::vector<VaelUpgradeSnapshot> upgrades;
    std::vector<VaelPlayerContainersSnapshot> toolContainers;
    std::vector<VaelPlayerTreeSnapshot> upgradeTree;
    std::vector<VaelPlayerRecordSnapshot> players;
    std::vector<PlayerScore> scores;

    // Things in the world, and what players are still owed for sand and stone
    std::vector<VaelDroppedCanister> capsules;
    std::vector<VaelDepotSnapshot> structures;
    std::vector<VaelDepotSnapshot> anchors; ///< removed structures on which others still rest
    std::vector<VaelConveyorSnapshot> belts;
    std::vector<VaelVehicleStorageSnapshot> vehicles; ///< dust storages of all kinds, not only vehicles
    std::vector<VaelProductionSnapshot> production;
    std::vector<VaelPremiumSnapshot> premiums;
    std::vector<StructureId> robotsOff; ///< docks whose robot is switched off
    std::vector<VaelOwnedVehicle> ownedVehicles;
    /// Only in older saves: the vehicles of each garage, as one bit for each row of the vehicle table.
    std::map<StructureId, int32_t> garageVehicles;

    // The moon
    std::vector<int32_t> touchedRegions;
    std::vector<VaelWaypointMark> waypoints;
    std::vector<std::string> raisedLandmarks;

    // Kept in files of their own beside the save, so `Visit` leaves them out
    std::vector<VaelFloorMug> mugs;
    std::map<int, std::shared_ptr<const BoardInk>> boards; ///< the drawings on the whiteboards, by station

    /// Empties the record, but keeps its memory for the next save.
    void Clear();

    /// Copies a topic's rows into their list. The list keeps spare room, since allocating memory takes long.
    template <class Row> static void Fill(std::vector<Row>& list, std::span<const Row> rows) {
        if (list.capacity() < rows.size()) list.reserve(rows.size() + rows.size() / 4);
        list.assign(rows.begin(), rows.end());
    }

    /// Called before writing and after reading. Removes invalid rows, and repairs references between rows,
    /// which can break when messages of several crewmates cross: a structure loses its support if that is
    /// missing, or rests on the structure itself.
    void Mend();

    template <class V> void Visit(V& v) {
        VisitDust(v);
        VisitPlayers(v);
        if (v.Since(8)) {
            v(nextCapsuleId);
            v.Rows(capsules, limit::Capsules, &VaelDroppedCanister::id, "Canister header",
                   [&](auto& row) { row.VisitSaved(v); });
        }
        if (v.Since(9)) {
            v(nextStructureId);
            v.Rows(structures, limit::Structures, &VaelDepotSnapshot::id, "Depot header",
                   [&](auto& row) { row.VisitSaved(v); });
        }
        if (v.Since(12)) VisitLoadouts(v);
        if (v.Since(13)) {
            v.Rows(vehicles, limit::Storages, &VaelVehicleStorageSnapshot::id, "Vehicle storage count");
        }
        if (v.Since(14)) {
            v(nextBeltId);
            v.Rows(belts, limit::Belts, &VaelConveyorSnapshot::id, "Conveyor header");
        }
        if (v.Since(15)) VisitPoses(v);
        if (v.Since(16)) v(regionGrid);
        if (v.Reading) spawnLayoutVersion = 0;
        if (v.Since(17)) v(spawnLayoutVersion);
        v.Check(regionGrid >= 0 && regionGrid <= 1, "Region grid version");
        v.Check(spawnLayoutVersion >= 0 && spawnLayoutVersion <= 3, "Spawn layout version");
        if (v.Since(18)) {
            v.Rows(toolContainers, limit::Players, &VaelPlayerContainersSnapshot::player,
                   "Tool container players");
        }
        if (v.Since(19)) {
            v.Rows(upgradeTree, limit::Players, &VaelPlayerTreeSnapshot::player, "Upgrade tree players");
        }
        if (v.Since(20)) {
            v.Rows(anchors, limit::Structures, &VaelDepotSnapshot::id, "Anchor count",
                   [&](auto& row) { row.VisitAnchor(v); });
        }
        if (v.Since(21)) v.List(robotsOff, 10'000, "Robot settings count");
        if (v.Since(22)) {
            v.Rows(players, limit::Players, &VaelPlayerRecordSnapshot::player, "Player record count");
        }
        if (v.Since(23)) VisitProduction(v);
        if (v.Since(24)) {
            v.Rows(scores, limit::Players, &PlayerScore::player, "Score count");
            // Before version 29, crewmates had ids of another kind, which nobody has any more.
            if (!v.Since(29))
                std::erase_if(scores, [](auto& score) { return score.player.Text().starts_with("steam-"); });
        }
        if (v.Since(25)) v.List(garageVehicles, 10'000, "Garage count");
        if (v.Since(26)) v(radio);
        if (v.Since(27))
            v.List(touchedRegions, 4'000'000, "Touched hex count", [&](auto& region) {
                v(region);
                v.Check(region >= 0, "Touched hex id");
            });
        if (v.Since(28)) {
            v(nextWaypointId);
            v.Rows(waypoints, limit::Waypoints, &VaelWaypointMark::id, "Waypoints");
        }
        if (v.Since(30))
            v.Rows(ownedVehicles, limit::Vehicles, &VaelOwnedVehicle::Storage, "Owned vehicle count");
        if (v.Since(31))
            v.List(raisedLandmarks, 4'096, "Raised landmark count", [&](auto& id) {
                v(id);
                v.Check(PlayerId::ValidText(id) && id.size() <= 64, "Raised landmark");
            });
        if (v.Since(35)) v(foundationStyle);
        v.Check(nextCapsuleId > 0 && nextStructureId > 0 && nextBeltId > 0 && nextWaypointId > 0, "Next ids");
        v.Check(foundationStyle >= 0 && foundationStyle <= 15, "Foundation style");
        if (v.Reading) {
            version = std::min(v.version, Version);
            Mend();
        }
    }

private:
    template <class V> void VisitDust(V& v) {
        // Very old saves hold piles of loose dust. They are skipped.
        int32_t nextPile = 1, piles = 0;
        double collected = 0, deposited = 0;
        if (v.Since(2)) v(nextPile, collected, piles);
        v.Check(piles >= 0 && piles <= 2'000'000, "Loose dust header");
        if (piles > 0) oldDust = true;
        for (; piles > 0; piles--) {
            int32_t id = 0;
            Vec3 direction;
            double volume = 0;
            v(id, direction, volume);
        }
        if (v.Since(3)) v(deposited);
        if (collected > 0 || deposited > 0) oldDust = true;
        if (v.Reading) inventoryFormat = false;
        if (v.Since(4)) {
            v(inventoryFormat, depositedKilograms);
            v.Rows(inventories, limit::Players, &PlayerShare::player, "Dust inventory header");
        }
        if (v.Since(5)) v(launchedKilograms);
        v.Check(launchedKilograms >= 0 && launchedKilograms <= depositedKilograms &&
                    std::isfinite(depositedKilograms),
                "Launched dust total");
    }
    template <class V> void VisitPlayers(V& v) {
        if (v.Since(6)) {
            v.Rows(wallets, limit::Players, &VaelWalletSnapshot::player, "Wallet count");
        }
        if (v.Since(7)) {
            v.Rows(upgrades, limit::Players, &VaelUpgradeSnapshot::player, "Upgrade count");
        }
    }
    template <class V> void VisitLoadouts(V& v) {
        std::map<PlayerId, VaelUpgradeSnapshot*> rows;
        for (auto& player : upgrades) {
            if (v.Reading || player.slots) rows[player.player] = &player;
        }
        int32_t count = int32_t(rows.size());
        v(count);
        v.Check(count >= 0 && count <= int32_t(rows.size()), "Loadout count");
        for (auto next = rows.begin(); count > 0; count--) {
            PlayerId player;
            if (!v.Reading) player = next++->first;
            v(player);
            auto row = rows.find(player);
            v.Check(row != rows.end() && (!v.Reading || !row->second->slots), "Loadout player or slots");
            row->second->VisitLoadout(v);
        }
    }
    template <class V> void VisitPoses(V& v) {
        std::map<StructureId, VaelDepotSnapshot*> rows;
        for (auto& structure : structures) {
            if (v.Reading || structure.placedPose) rows[structure.id] = &structure;
        }
        int32_t count = int32_t(rows.size());
        v(count);
        v.Check(count >= 0 && count <= int32_t(rows.size()), "Structure pose count");
        for (auto next = rows.begin(); count > 0; count--) {
            StructureId id;
            if (!v.Reading) id = next++->first;
            v(id);
            auto row = rows.find(id);
            v.Check(row != rows.end() && (!v.Reading || !row->second->placedPose), "Structure pose ID");
            row->second->VisitPose(v);
        }
    }
    /// Also visits the cargo of all capsules that hold sand or stone.
    template <class V> void VisitProduction(V& v) {
        v.Rows(production, limit::Structures, &VaelProductionSnapshot::id, "Production count");
        std::map<CapsuleId, VaelCargo> cargo;
        for (auto& capsule : capsules) {
            if (!capsule.IsDust()) cargo[capsule.id] = capsule.cargo;
        }
        v.List(cargo, 100'000, "Cargo count", [&](auto& row) {
            v(row);
            v.Check(Sound(row), "Cargo record");
        });
        if (v.Reading && !cargo.empty()) {
            for (auto& capsule : capsules) {
                if (auto found = cargo.find(capsule.id); found != cargo.end()) capsule.cargo = found->second;
            }
        }
        v.List(premiums, 100'000, "Premium count");
    }
};
