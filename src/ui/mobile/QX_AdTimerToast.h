#pragma once
#include "Game.h"

#include <string_view>

/// A short notice in the middle of the window that stays until it is put away: an advert is about to come.
/// Texts come translated.
class QX_AdTimerToast {
public:
    static void UpdateText(std::string_view message);
    static void Hide();
};
