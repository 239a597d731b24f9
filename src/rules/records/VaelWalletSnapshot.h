#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "services/crew/PlayerId.h"

/// A row of the crew's accounts: the team's money, or the dust for which a player is still to be paid.
struct VaelWalletSnapshot {
    PlayerId player;
    Decimal dollars;          ///< only the team has any; in older saves, players have some too
    Decimal pendingKilograms; ///< in the stations' store, but not launched and paid for yet

    template <class V> void Visit(V& v) {
        v(player, dollars, pendingKilograms);
        v.Check(player && dollars >= 0 && pendingKilograms >= 0, "Wallet record");
    }
};
