#pragma once
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <map>
#include <string>

/// All levels of one player, as crewmates exchange and compare them.
struct VaelUpgradeState {
    using Levels = std::map<std::string, int32_t>;
    static constexpr int MostLevels = 1000;

    int32_t inventoryTier = 0;
    Levels tools;      ///< the owned ones
    Levels containers; ///< tiers by tool, without those at 0
    Levels tree;       ///< by node, without those at 0

    bool operator==(const VaelUpgradeState&) const = default;

    template <class V> void Visit(V& v) {
        v(inventoryTier);
        v.Check(inventoryTier >= 0 && inventoryTier <= 1000, "Upgrade levels");
        for (Levels* levels : {&tools, &containers, &tree}) {
            v.List(*levels, MostLevels, "Upgrade levels");
            for (auto& [id, level] : *levels)
                v.Check(PlayerId::ValidText(id) && level >= 0 && level <= 1000, "Upgrade level");
        }
    }
};
