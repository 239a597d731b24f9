#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "rules/records/Ids.h"
#include "rules/records/PlayerShare.h"

#include <cmath>
#include <vector>

/// The state of a machine or solar panel of the power grid.
struct VaelProductionSnapshot {
    static constexpr int MostShares = 256; ///< the most players who can own a part of one slot's contents

    StructureId id;
    float progress = 0; ///< of its cycle, 0 to 1
    bool running = false;
    double charge = 0;                            ///< kWh in its battery
    std::vector<std::vector<PlayerShare>> stores; ///< for each of its slots, what belongs to whom

    template <class V> void Visit(V& v) {
        v(id, progress, running, charge);
        v.Check(progress >= 0 && progress <= 1 && charge >= 0 && charge <= 1'000'000, "Production record");
        v.List(stores, 8, "Production record",
               [&](auto& slot) { v.List(slot, MostShares, "Production store"); });
    }
};

/// What a player is still to be paid for sand and stone, beyond the price of as much dust.
struct VaelPremiumSnapshot {
    int32_t station = 0; ///< always 0, since all stations share one store
    PlayerId player;
    /// The weight of dust that sells for as much as the extra pay.
    Decimal kilograms;

    template <class V> void Visit(V& v) {
        v(station, player, kilograms);
        v.Check(player && kilograms >= 0, "Premium record");
    }
};
