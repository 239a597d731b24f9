#pragma once
#include "engine/tasks/Routine.h"

/// The adverts between starting the program and playing. On a desktop, these routines end at once.
class VaelCommerceUI {
public:
    /// Call this when the menu has loaded: shows the greeting advert once the player has been asked for
    /// consent.
    static engine::Routine MenuArrival();
    /// For the loading screen, just before it reveals the game.
    static engine::Routine GameplayLoadingAd();
};
