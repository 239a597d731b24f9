#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "services/crew/PlayerId.h"

/// What one player has in the crew's accounts.
struct VaelWalletSnapshot {
    PlayerId player;
    Decimal dollars;          ///< older saves had some for each; all belong to the team
    Decimal pendingKilograms; ///< delivered to a station, and not launched and paid yet

    template <class V> void Visit(V& v) {
        v(player, dollars, pendingKilograms);
        v.Check(player && dollars >= 0 && pendingKilograms >= 0, "Wallet record");
    }
};
