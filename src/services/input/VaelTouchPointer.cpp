#include "services/input/VaelTouchPointer.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"

#include <cmath>

namespace {

// A tap moves by at most this share of the window's height, and lasts less than this many seconds.
constexpr float TapTravel = 0.03f, TapSeconds = 0.6f;
// A swipe covers more than this share of the window's width, and is more than this many times as long
// sideways as upright.
constexpr float SwipeTravel = 0.06f, SwipeSlope = 1.2f;

constinit double downSince = 0; // unscaled time

/// Returns the first finger. Stores when it came down, if this is called in that frame.
const FingerTouch* Finger() {
    const Touchscreen* touch = Input::Touchscreen();
    if (!touch) return nullptr;
    const FingerTouch& primary = touch->primary;
    if (primary.contact.Pressed()) downSince = Time::Unscaled();
    return &primary;
}

} // namespace

bool VaelTouchPointer::Active() { return Input::Touchscreen(); }
bool VaelTouchPointer::Held() {
    auto* finger = Finger();
    return finger && finger->contact.Held();
}
bool VaelTouchPointer::Down() {
    auto* finger = Finger();
    return finger && finger->contact.Pressed();
}
bool VaelTouchPointer::Up() {
    auto* finger = Finger();
    return finger && finger->contact.Released();
}
Vec2 VaelTouchPointer::Position() {
    auto* finger = Finger();
    return finger ? finger->position : Vec2(0);
}
Vec2 VaelTouchPointer::Start() {
    auto* finger = Finger();
    return finger ? finger->start : Vec2(0);
}

bool VaelTouchPointer::Tap() {
    return Up() && Distance(Position(), Start()) <= TapTravel * Canvas::ScreenSize().y &&
           Time::Unscaled() < downSince + TapSeconds;
}

int VaelTouchPointer::Swipe() {
    if (!Up()) return 0;
    Vec2 way = Position() - Start();
    if (std::abs(way.x) <= SwipeTravel * Canvas::ScreenSize().x ||
        std::abs(way.x) <= SwipeSlope * std::abs(way.y))
        return 0;
    return way.x < 0 ? 1 : -1;
}
