#include "rules/records/VaelLooseDustSnapshot.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace {

/// Removes invalid rows, rows whose id has occurred before, and those beyond the first `most`. A single bad
/// row must not prevent the world from being saved.
template <class Row, class Id> void KeepSound(std::vector<Row>& rows, int most, Id id) {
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
    if (rows.size() <= size_t(most)) return;
    LogErrorOnce("A save has too many rows of one kind: the last ones stay out.");
    rows.erase(rows.begin() + most, rows.end());
}

/// Visits the lists of a save and ignores its other fields.
struct ListVisitor {
    static constexpr bool Reading = false;
    int version = VaelLooseDustSnapshot::Version;
    bool Since(int) const { return true; }
    void Check(bool, const char*) const {}
    template <class... T> void operator()(T&&...) {}
};
struct Emptier : ListVisitor {
    void List(auto& rows, auto&&...) { rows.clear(); }
    void Rows(auto& rows, auto&&...) { rows.clear(); }
};
struct Mender : ListVisitor {
    void List(auto&&...) {}
    void Rows(auto& rows, int most, auto id, auto&&...) { KeepSound(rows, most, id); }
};

/// Finds structures whose support doesn't exist, and circles of structures that rest on each other. Clears
/// `support` in the former, and in one structure of each circle.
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
        int walk = 0; ///< number of the last walk down the supports that passed here
        // Whether its chain of supports is known to end at the ground.
        bool stands = false;
    };
    std::unordered_map<StructureId, Entry> found;
    int walk = 0;
};

} // namespace

void VaelLooseDustSnapshot::Clear() {
    static_cast<VaelSaveNumbers&>(*this) = {};
    Emptier lists;
    Visit(lists);
    mugs.clear();
    boards.clear();
}

void VaelLooseDustSnapshot::Mend() {
    std::erase_if(scores, [](auto& score) { return !score.Sound(); });
    std::erase_if(ownedVehicles, [](auto& vehicle) { return !vehicle.Sound(); });
    // There is a row for every player who has ever visited. If there are too many, players who own nothing
    // are removed first.
    if (upgrades.size() > size_t(limit::Players))
        std::erase_if(upgrades,
                      [](auto& player) { return player.tools.empty() && player.inventoryTier == 0; });
    Mender lists;
    Visit(lists);
    Supports(structures, anchors).Mend();

    // Rounding must not make `depositedKilograms` smaller than what was launched and what still waits for
    // payment.
    double pending = 0;
    for (auto& wallet : wallets) pending += wallet.pendingKilograms.ToDouble();
    depositedKilograms = std::max(depositedKilograms, launchedKilograms + pending);
}
