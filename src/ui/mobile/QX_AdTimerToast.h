#pragma once
#include "Game.h"

#include <string_view>

/// A short notice in the middle of the window that an advert is about to come. It stays until it is removed.
/// Texts are passed translated.
class QX_AdTimerToast {
public:
    static void UpdateText(std::string_view message);
    static void Hide();
};
