#pragma once
#include <cstdint>
#include <map>
#include <string>

/// All levels of one player, as crewmates exchange and compare them.
struct VaelUpgradeState {
    using Levels = std::map<std::string, int32_t>;
    static constexpr int MostLevels = 1024;

    int32_t inventoryTier = 0;
    Levels tools;      ///< the owned ones
    Levels containers; ///< tiers by tool, without those at 0
    Levels tree;       ///< by node, without those at 0

    bool operator==(const VaelUpgradeState&) const = default;

    template <class V> void Visit(V& v) {
        v(inventoryTier);
        for (Levels* levels : {&tools, &containers, &tree}) {
            v.List(*levels, MostLevels, "Upgrade levels");
            for (auto& [id, level] : *levels)
                v.Check(!id.empty() && id.size() <= 128 && level >= 0 && level <= 1000, "Upgrade level");
        }
    }
};
