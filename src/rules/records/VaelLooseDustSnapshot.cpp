#include "rules/records/VaelLooseDustSnapshot.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace {

/// Rows that break their own rules stay out, and so does a second one with the same id: one of them must not
/// end all saving.
template <class Row, class Id> void KeepSound(std::vector<Row>& rows, Id id) {
    std::unordered_set<std::remove_cvref_t<decltype(std::invoke(id, rows[0]))>> seen;
    std::erase_if(rows, [&](const Row& row) {
        try {
            FieldHash::Of(row);
            if (seen.insert(std::invoke(id, row)).second) return false;
            LogErrorOnce("A record came twice and stays out of the save.");
        } catch (const InvalidData& error) {
            LogErrorOnce(Format("A record stays out of the save: {}", error.what()));
        }
        return true;
    });
}

/// Whether what a structure rests on is there, and carries it in the end.
class Supports {
public:
    Supports(std::vector<VaelDepotSnapshot>& structures, std::vector<VaelDepotSnapshot>& anchors) {
        for (auto* rows : {&structures, &anchors}) {
            for (auto& row : *rows) found[row.id] = {&row};
        }
    }
    void Mend() {
        for (auto& [id, start] : found) {
            walk++;
            for (Entry* entry = &start; !entry->stands;) {
                entry->walk = walk;
                auto below = found.find(entry->row->support);
                bool circle = below != found.end() && below->second.walk == walk;
                if (below == found.end() || circle) {
                    entry->row->support = {};
                    break;
                }
                entry = &below->second;
            }
            for (Entry* entry = &start; !entry->stands;) {
                entry->stands = true;
                if (!entry->row->support) break;
                entry = &found.find(entry->row->support)->second;
            }
        }
    }

private:
    struct Entry {
        VaelDepotSnapshot* row = nullptr;
        int walk = 0; ///< the last one that came by
        bool stands = false;
    };
    std::unordered_map<StructureId, Entry> found;
    int walk = 0;
};

} // namespace

void VaelLooseDustSnapshot::Clear() {
    VaelLooseDustSnapshot fresh;
    auto keep = [&](auto... lists) {
        ((this->*lists).clear(), ...);
        ((fresh.*lists).swap(this->*lists), ...);
    };
    using S = VaelLooseDustSnapshot;
    keep(&S::inventories, &S::wallets, &S::upgrades, &S::toolContainers, &S::upgradeTree, &S::players,
         &S::scores, &S::canisters, &S::depots, &S::anchors, &S::conveyors, &S::vehicles, &S::production,
         &S::premiums, &S::robotsOff, &S::ownedVehicles, &S::touchedRegions, &S::waypoints,
         &S::raisedLandmarks);
    *this = std::move(fresh);
}

void VaelLooseDustSnapshot::Mend() {
    std::erase_if(scores, [](auto& score) { return !score.Sound(); });
    std::erase_if(ownedVehicles, [](auto& vehicle) { return !vehicle.Sound(); });
    KeepSound(inventories, &PlayerShare::player);
    KeepSound(wallets, &VaelWalletSnapshot::player);
    KeepSound(upgrades, &VaelUpgradeSnapshot::player);
    KeepSound(toolContainers, &VaelPlayerContainersSnapshot::player);
    KeepSound(upgradeTree, &VaelPlayerTreeSnapshot::player);
    KeepSound(players, &VaelPlayerRecordSnapshot::player);
    KeepSound(scores, &PlayerScore::player);
    KeepSound(canisters, &VaelDroppedCanister::id);
    KeepSound(depots, &VaelDepotSnapshot::id);
    KeepSound(anchors, &VaelDepotSnapshot::id);
    KeepSound(conveyors, &VaelConveyorSnapshot::id);
    KeepSound(vehicles, &VaelVehicleStorageSnapshot::id);
    KeepSound(production, &VaelProductionSnapshot::id);
    KeepSound(ownedVehicles, &VaelOwnedVehicle::Storage);
    KeepSound(waypoints, &VaelWaypointMark::id);
    Supports(depots, anchors).Mend();

    // What players wait to be paid for is there, whatever the last digits say.
    double pending = 0;
    for (auto& wallet : wallets) pending += wallet.pendingKilograms.ToDouble();
    depositedKilograms = std::max(depositedKilograms, launchedKilograms + pending);
}
