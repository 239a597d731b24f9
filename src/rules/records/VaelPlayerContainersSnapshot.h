#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

#include <cmath>
#include <string>
#include <vector>

/// The dust container that belongs to one tool.
struct VaelToolContainerSnapshot {
    std::string tool;
    int32_t tier = 0;
    double kilograms = 0;

    template <class V> void Visit(V& v) {
        v(tool, tier, kilograms);
        v.Check(PlayerId::ValidText(tool) && tier >= 0 && tier <= 64 && kilograms >= 0 &&
                    std::isfinite(kilograms),
                "Tool container");
    }
};

/// The tool containers of one player. Standard ones without dust are left out. Dust in the loaded one isn't
/// listed here, but in `VaelLooseDustSnapshot::inventories`.
struct VaelPlayerContainersSnapshot {
    PlayerId player;
    std::string loaded; ///< the tool whose container takes the dust; empty for none
    std::vector<VaelToolContainerSnapshot> containers;

    template <class V> void Visit(V& v) {
        v(player, loaded);
        v.Check(player && (loaded.empty() || PlayerId::ValidText(loaded)), "Tool container player");
        v.List(containers, 1000, "Tool container player");
        v.Unique(containers, &VaelToolContainerSnapshot::tool, "Tool container");
    }
};
