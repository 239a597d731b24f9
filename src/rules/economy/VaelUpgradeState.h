#pragma once
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <map>
#include <string>

/// All upgrade levels of one player, as the host sends them to its guests.
struct VaelUpgradeState {
    using Levels = std::map<std::string, int32_t>;
    static constexpr int MostLevels = 1000;

    int32_t inventoryTier = 0;
    Levels tools;      ///< levels of the tools that the player owns, by tool
    Levels containers; ///< tiers by tool, without those at 0
    Levels tree;       ///< levels by node of the upgrade tree, without those at 0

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
