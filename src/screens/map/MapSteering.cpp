#include "screens/map/MapSteering.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "screens/map/MapView.h"
#include "services/input/VaelInput.h"
#include "services/input/VaelTouchPointer.h"

namespace {

constexpr float ZoomStep = 0.86f;
// The moon turns by this many heights of the view per second.
constexpr float KeySpeed = 1.35f, StickSpeed = 1.05f;
// In one second, the fully pulled right trigger multiplies the zoom by this.
constexpr float TriggerZoom = 0.35f;
// How far a press must move to become a drag: in pixels, and as a share of the window's height.
constexpr float MouseDrag = 6, FingerDrag = 0.015f;
constexpr double LongTouch = 0.6; // seconds that a finger must rest on a waypoint to remove it

using Pad = VaelInput::PadButton;

/// Whether the player uses fingers. A computer may have a touch screen as well as a mouse.
bool ByFinger() {
    return VaelTouchPointer::Active() && (Application::Mobile() || !Input::Touchscreen()->touches.empty());
}

} // namespace

void MapSteering::Reset() {
    *this = {};
    finger = DownAtOpening;
}

MapSteering::Wishes MapSteering::Read(const MapView& view, const std::function<bool(Vec2)>& over) {
    Wishes wishes;
    isPanel = over;
    degreesAPixel = view.DegreesAPixel();
    viewDegrees = view.Degrees();
    const Mouse* mouse = VaelInput::PlayMouse();
    if (ByFinger()) {
        ReadFingers(wishes);
        pointer = fingerAt;
    } else {
        finger = NoFinger;
        bool pad = VaelInput::PadInHand();
        pointer = pad || !mouse ? engine::Canvas::ScreenSize() / 2.0f : mouse->position;
        overPanel = !pad && isPanel(pointer);
        if (!pad && mouse) ReadMouse(wishes);
    }
    ReadKeys(wishes);
    ReadPad(wishes);
    return wishes;
}

/// A press becomes a drag once the pointer has moved far enough. The moon then catches up with the pointer.
void MapSteering::ReadMouse(Wishes& wishes) {
    const Mouse& mouse = *VaelInput::PlayMouse();
    if (mouse.left.Pressed() && !overPanel) {
        pressing = true;
        dragging = false;
        pressedAt = pointer;
    }
    if (pressing && mouse.left.Held()) {
        bool begins = !dragging && Distance(pointer, pressedAt) > MouseDrag;
        dragging |= begins;
        if (dragging) wishes.turn += (begins ? pointer - pressedAt : mouse.movement) * degreesAPixel;
    }
    if (pressing && !mouse.left.Held()) {
        if (!dragging) wishes.click = pointer;
        pressing = false;
    }
    if (overPanel) return;
    if (mouse.right.Pressed()) wishes.remove = pointer;
    wishes.zoom *= std::pow(ZoomStep, mouse.scroll.y);
}

void MapSteering::ReadKeys(Wishes& wishes) const {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys) return;
    auto held = [&](Key one, Key other) { return float(keys->Held(one) || keys->Held(other)); };
    Vec2 way(held(Key::Right, Key::D) - held(Key::Left, Key::A),
             held(Key::Up, Key::W) - held(Key::Down, Key::S));
    wishes.turn += way * (KeySpeed * viewDegrees * Time::UnscaledDelta());
    if (keys->Pressed(Key::Equals) || keys->Pressed(Key::KeypadPlus)) wishes.zoom *= ZoomStep;
    if (keys->Pressed(Key::Minus) || keys->Pressed(Key::KeypadMinus)) wishes.zoom /= ZoomStep;
    wishes.findMe |= keys->Pressed(Key::F);
}

void MapSteering::ReadPad(Wishes& wishes) const {
    const Gamepad* pad = Input::Gamepad();
    if (!pad) return;
    Vec2 stick = VaelInput::LeftStick();
    float seconds = Time::UnscaledDelta(), pull = pad->rightTrigger - pad->leftTrigger;
    if (Dot(stick, stick) > 0.03f) wishes.turn += stick * (StickSpeed * viewDegrees * seconds);
    if (std::abs(pull) > 0.05f) wishes.zoom *= std::pow(TriggerZoom, seconds * pull);
    if (VaelInput::PadInHand() && VaelInput::Pressed(Pad::A)) wishes.click = pointer;
    if (VaelInput::PadInHand() && VaelInput::Pressed(Pad::X)) wishes.remove = pointer;
    wishes.findMe |= VaelInput::Pressed(Pad::RS);
    wishes.step += int(VaelInput::Pressed(Pad::Down)) - int(VaelInput::Pressed(Pad::Up));
}

// Fingers

void MapSteering::ReadFingers(Wishes& wishes) {
    std::optional<Vec2> places[2];
    int first = NoFinger;
    for (const FingerTouch& touch : Input::Touchscreen()->touches) {
        if (!touch.contact.Held()) continue;
        if (!places[0]) {
            places[0] = touch.position;
            first = touch.id;
        } else if (!places[1]) {
            places[1] = touch.position;
        }
    }
    if (places[1]) return Pinch(*places[0], *places[1], wishes);
    fingersApart = 0;
    if (!places[0]) {
        if (pressing && !dragging) wishes.click = fingerAt;
        pressing = false;
        heldSince = -1;
        finger = NoFinger;
        return;
    }
    if (finger == DownAtOpening) return;
    pointer = *places[0];
    if (first == finger) return Follow(*places[0], wishes);
    overPanel = isPanel(pointer);
    pressing = !overPanel;
    dragging = finger == AfterPinch; // after a pinch, the last finger neither taps nor removes
    heldSince = dragging ? -1 : Time::Unscaled();
    finger = first;
    pressedAt = fingerAt = pointer;
}

void MapSteering::Pinch(Vec2 first, Vec2 second, Wishes& wishes) {
    float apart = Distance(first, second);
    if (apart > 1 && fingersApart > 0) wishes.zoom *= fingersApart / apart;
    fingersApart = apart;
    pressing = false;
    dragging = true;
    heldSince = -1;
    finger = AfterPinch;
}

void MapSteering::Follow(Vec2 place, Wishes& wishes) {
    Vec2 movement = place - fingerAt;
    fingerAt = place;
    if (!pressing) return;
    float threshold = FingerDrag * engine::Canvas::ScreenSize().y;
    if (!dragging && Distance(place, pressedAt) > threshold) {
        dragging = true;
        heldSince = -1;
    }
    if (dragging) wishes.turn += movement * degreesAPixel;
    if (heldSince < 0 || Time::Unscaled() < heldSince + LongTouch) return;
    heldSince = -1;
    pressing = false;
    wishes.remove = place;
}
