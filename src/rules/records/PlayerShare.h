#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

/// The kilograms that belong to one player: a share of a machine's contents, or the dust in the player's
/// container.
struct PlayerShare {
    PlayerId player;
    double kilograms = 0;

    template <class V> void Visit(V& v) {
        v(player, kilograms);
        v.Check(player && kilograms >= 0 && kilograms <= 1'000'000, "Production share");
    }
};
