#pragma once
#include "engine/tasks/Routine.h"

/// The adverts in the main menu and before a shift, in the mobile edition.
class VaelCommerceUI {
public:
    /// Run this when the menu has loaded. It shows the advert that greets players, but only if they have
    /// allowed adverts, or do so within some seconds.
    static engine::Routine MenuArrival();
    /// Run this just before the loading screen reveals the game. It shows an advert if one is due, and ends
    /// when that is over.
    static engine::Routine GameplayLoadingAd();
};
