#pragma once
#include "Game.h"

/// The pages outside of the game that its menus lead to. Menus leave out what has no address yet.
class VaelCommunityLinks {
public:
    static bool HasReviewPage();
    static void OpenReview(); ///< where players rate the game
    static bool HasInvitation();
    static void OpenDiscord(); ///< where they meet
};
