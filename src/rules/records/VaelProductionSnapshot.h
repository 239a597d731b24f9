#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "rules/records/Ids.h"
#include "rules/records/PlayerShare.h"

#include <cmath>
#include <vector>

/// What a machine of the power grid is doing.
struct VaelProductionSnapshot {
    static constexpr int MostShares = 256; ///< players who have something in one slot

    StructureId id;
    float progress = 0; ///< of its cycle, 0 to 1
    bool running = false;
    double charge = 0;                            ///< kWh in its battery
    std::vector<std::vector<PlayerShare>> stores; ///< for each of its slots

    template <class V> void Visit(V& v) {
        v(id, progress, running, charge);
        v.Check(progress >= 0 && progress <= 1 && charge >= 0 && charge <= 1'000'000, "Production record");
        v.List(stores, 8, "Production record",
               [&](auto& slot) { v.List(slot, MostShares, "Production store"); });
    }
};

/// Payment for processed cargo that waits for the next launch.
struct VaelPremiumSnapshot {
    int32_t station = 0; ///< 0 since stations share one store
    PlayerId player;
    Decimal kilograms;

    template <class V> void Visit(V& v) {
        v(station, player, kilograms);
        v.Check(player && kilograms >= 0, "Premium record");
    }
};
