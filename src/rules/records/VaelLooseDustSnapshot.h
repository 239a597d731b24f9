#pragma once
#include "Game.h"
#include "rules/records/VaelDroppedCanister.h"

#include <vector>

/// All of a world that is saved but its dust: each topic fills its part in `Snapshot` and takes it back in
/// `Restore`. `Visit` is the layout of the save.
struct VaelLooseDustSnapshot {
    int32_t nextCanisterId = 1;
    std::vector<VaelDroppedCanister> canisters;

    template <class V> void Visit(V& v) {
        v(nextCanisterId);
        v.List(canisters, 100'000, "Canister header", [&](auto& row) { row.VisitSaved(v); });
    }
};
