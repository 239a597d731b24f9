#include "services/input/TouchLook.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "services/settings/VaelUserSettings.h"

#include <algorithm>

static constexpr float DegreesPerUnit = 0.18f; // of a screen 1080 units high

int& TouchLook::Finger() {
    static int finger = 0;
    return finger;
}

Vec2 TouchLook::Degrees() {
    const Touchscreen* screen = Finger() ? Input::Touchscreen() : nullptr;
    if (!screen) return Vec2(0);
    auto touch = std::ranges::find(screen->touches, Finger(), &FingerTouch::id);
    if (touch == screen->touches.end() || touch->contact.Pressed()) return Vec2(0);
    float units = 1080 / std::max(Canvas::ScreenSize().y, 1.0f);
    return touch->movement * (VaelUserSettings::Current().mouseSensitivity * DegreesPerUnit * units);
}
