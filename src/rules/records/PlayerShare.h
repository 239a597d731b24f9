#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

/// Kilograms of something shared that belong to one player.
struct PlayerShare {
    PlayerId player;
    double kilograms = 0;

    template <class V> void Visit(V& v) {
        v(player, kilograms);
        v.Check(player && kilograms >= 0 && kilograms <= 1'000'000, "Production share");
    }
};
