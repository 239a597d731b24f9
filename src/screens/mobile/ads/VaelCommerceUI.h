#pragma once
#include "engine/tasks/Routine.h"

/// The adverts on the way from the start into the game. On a desktop they end at once.
class VaelCommerceUI {
public:
    /// The menu has come: greets the player once they have been asked for their consent.
    static engine::Routine MenuArrival();
    /// For the loading screen, before it gives way to the game.
    static engine::Routine GameplayLoadingAd();
};
