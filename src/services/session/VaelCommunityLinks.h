#pragma once
#include "Game.h"

/// The web pages that the menus link to. Menus leave out those that have no address yet.
class VaelCommunityLinks {
public:
    static bool HasReviewPage();
    static void OpenReview(); ///< where players rate the game
    static bool HasInvitation();
    static void OpenDiscord(); ///< where players meet
};
