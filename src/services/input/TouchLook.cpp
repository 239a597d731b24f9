#include "services/input/TouchLook.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "services/settings/VaelUserSettings.h"

#include <algorithm>

// Degrees that the view turns for each unit that the finger moves, if the screen is 1080 units high and the
// sensitivity is 1.
static constexpr float DegreesPerUnit = 0.18f;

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
