#include "play/player/walker/WalkerControls.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/input/Cursor.h"
#include "engine/input/Mouse.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/player/walker/VaelWalker.h"
#include "services/dev/VaelDevTools.h"
#include "services/input/TouchLook.h"
#include "services/settings/VaelUserSettings.h"

namespace {

constexpr float DegreesPerCount = 0.12f; // the view's turn for one count of the mouse
constexpr float DegreesPerSecond = 95;   // of a stick pushed all the way

Vec2 Limited(Vec2 move) {
    float length = Length(move);
    return length > 1 ? move / length : move;
}

/// W, A, S and D as a direction.
Vec2 KeyDirection() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (!keys) return Vec2(0);
    return {float(keys->Held(Key::D)) - float(keys->Held(Key::A)),
            float(keys->Held(Key::W)) - float(keys->Held(Key::S))};
}

} // namespace

void WalkerControls::Read() {
    if (!walker.Building() && VaelInput::CycleView.Pressed()) walker.CycleView();
    FollowCursor();
    if (!walker.Held()) ReadButtons();
    Steer();
    LookAround();
}

void WalkerControls::ShareCursor() {
    if (!walker.Arrived()) return; // until then the cursor stays free; `Arrive` locks it
    if (walker.MenuBlocked()) {
        if (!cursorBefore) cursorBefore = Cursor::Mode();
        Cursor::Set({CursorLock::None, true});
    } else if (cursorBefore) {
        Cursor::Set(*std::exchange(cursorBefore, {}));
    }
}

void WalkerControls::FollowCursor() {
    const Mouse* mouse = VaelInput::PlayMouse();
    bool clicked = mouse && (mouse->left.Pressed() || mouse->right.Pressed());
    if (clicked || (VaelInput::PadUsedThisFrame() && Application::Focused()))
        Cursor::Set({CursorLock::Locked, false});
}

void WalkerControls::ReadButtons() {
    if (VaelInput::HelmetLamp.KeyPressed()) walker.ToggleLamp();
    if (VaelDevTools::Enabled()) ReadDeveloperKeys();
    if (walker.Building()) return;
    // In a vehicle the pad's up arrow switches the lights, and gravity boots have no effect.
    bool onFoot = !walker.Mounted();
    if (onFoot && mapButton.Hold()) walker.ToggleLamp();
    if (VaelInput::Map.KeyPressed() || (onFoot && mapButton.Tap())) walker.CycleMapView();
    if (!onFoot) return;

    bool boots = VaelInput::GravityBoots.KeyPressed() && !VaelInput::BuildToolInHand();
    if ((boots || VaelInput::BootsPadHold()) && walker.ToggleGravityBoots()) {
        auto sound = walker.GravityBootsOn() ? VaelSound::GravityBootsOn : VaelSound::GravityBootsOff;
        if (auto* audio = walker.Object().Get<VaelPlayerAudio>()) audio->PlayEffect(sound);
    }
}

void WalkerControls::ReadDeveloperKeys() {
    bool home = VaelInput::Home.KeyPressed() || homeButton.Hold();
    if (walker.Mounted() || walker.Knocked() || walker.Travelling()) return;
    if (home && !walker.Building()) walker.ReturnToStation();
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if (keys && keys->Pressed(Key::F4)) walker.SetFlying(!walker.Flying(), VaelDevTools::Noclip);
}

void WalkerControls::Steer() {
    if (std::exchange(steered, Time::Frame()) == Time::Frame()) return;
    WalkerSteering& steering = walker.steering;
    if (walker.Held() || walker.Survey() || walker.Overview()) {
        steering.move = Vec2(0);
        return;
    }
    steering.move = VaelInput::Typing() ? Vec2(0) : Limited(KeyDirection() + VaelInput::LeftStick());
    if (VaelInput::Jump.Pressed()) steering.jump = true; // stays set until the next physics step
    const Keyboard* keys = walker.Flying() ? VaelInput::PlayKeyboard() : nullptr;
    steering.rise = keys ? float(keys->Held(Key::Space)) - float(keys->CtrlHeld()) : 0;
    steering.fast = keys && keys->Held(Key::LeftShift);
}

void WalkerControls::LookAround() {
    if (VaelInput::Typing()) return;
    const VaelUserSettings& settings = VaelUserSettings::Current();
    Vec2 turn = VaelInput::RightStick() * (settings.controllerSensitivity * DegreesPerSecond * Time::Delta());
    const Mouse* mouse = VaelInput::PlayMouse();
    if (mouse && Cursor::Locked()) turn += mouse->movement * (settings.mouseSensitivity * DegreesPerCount);
    turn += TouchLook::Degrees();
    walker.Turn({turn.x, settings.invertY ? turn.y : -turn.y});
}
