#pragma once
#include "Game.h"

#include <string_view>

/// A short notice in the middle of the window, such as "Ad in 3", which announces an advert. It stays until
/// `Hide` is called. The text must already be translated.
class QX_AdTimerToast {
public:
    static void UpdateText(std::string_view message);
    static void Hide();
};
