#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/input/Keyboard.h"
#include "engine/maths/Bounds.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>

namespace engine {
struct Gamepad;
struct Mouse;
class ButtonState;
class SceneObject;
class Texture;
} // namespace engine

/// What the player presses, in the game's own terms: named bindings, axes, and whether they play with the pad
/// or with keyboard and mouse. The game reads this instead of the devices, except in a few places, such as
/// screens that take text or any key. Main thread only.
class VaelInput {
public:
    /// Pad buttons as the game calls them: A is the lowest of the right thumb's four, whatever is printed on
    /// it.
    enum class PadButton : uint8_t {
        None,
        A,
        B,
        X,
        Y,
        LB,
        RB,
        LT,
        RT,
        Menu,
        View,
        LS,
        RS,
        Up,
        Down,
        Left,
        Right
    };

    /// A control of the game: keys or a mouse button, and usually also a pad button.
    class Binding {
    public:
        constexpr Binding(Key key, PadButton pad, const char* label, bool (*padAllowed)() = nullptr)
            : Binding({key, Key::None}, pad, label, padAllowed) {}
        constexpr Binding(std::array<Key, 2> keys, PadButton pad, const char* label,
                          bool (*padAllowed)() = nullptr)
            : keys(keys), pad(pad), keyLabel(label), padAllowed(padAllowed) {}
        constexpr Binding(int mouseButton, PadButton pad, const char* label)
            : mouse(mouseButton), pad(pad), keyLabel(label) {}

        bool Pressed() const { return KeyPressed() || PadPressed(); } ///< went down this frame
        bool Held() const { return KeyHeld() || PadHeld(); }
        bool Released() const; ///< went up this frame
        /// How long it has been held, also in the frame in which it is released; otherwise 0.
        float HeldSeconds() const;

        // Each device alone. Keys and mouse do nothing while the pad is busy or text is being typed.
        bool KeyPressed() const;
        bool KeyHeld() const;
        bool PadPressed() const;
        bool PadHeld() const;

        /// The control's name in prompts: the pad button's if the player uses a pad and the binding has one,
        /// otherwise the key's. A key's letter is that on an English keyboard.
        std::string Label() const;
        std::string ShortLabel() const; ///< with "↑" in place of "D-PAD ↑"
        std::string InWords() const;    ///< for sentences: with the letter printed on the player's own key
        std::string KeyText() const;    ///< the key's name, translated
        PadButton Pad() const { return pad; }
        /// Whether the pad button does something else now.
        bool PadTaken() const { return padAllowed && !padAllowed(); }
        std::string_view KeyLabel() const { return keyLabel; }

    private:
        const ButtonState* PadControl() const;

        std::array<Key, 2> keys{};
        int mouse = -1; ///< 0 left, 1 right, 2 middle; −1: keys
        PadButton pad;
        const char* keyLabel;
        bool (*padAllowed)() = nullptr; ///< while it returns false, the pad button is ignored
    };

    // Mainly on foot
    static const Binding Interact, Action, Capsule, RotationLock, Use, Secondary, Jump, CycleView, Map,
        HelmetLamp, HowToPlay, Scan, GravityBoots, Scoreboard, Home;
    // Everywhere
    static const Binding Pause, Back;
    // Mainly in a vehicle
    static const Binding Boost, Work, Lights, Cargo, Drive, Flip, Cruise;
    // For building
    static const Binding BuildMenu, Remove, Belts;

    /// How many seconds a pad button must be held: to switch the helmet lamp or the gravity boots, and to go
    /// home.
    static constexpr float LampHoldSeconds = 0.45f, HomeHoldSeconds = 0.6f;
    static constexpr float PadQuietSeconds = 0.35f; ///< without pad input until keyboard and mouse work again

    /// Distinguishes short presses of a pad button from long ones. Call `Tap` or `Hold` in every frame: a
    /// press counts as neither if a call is missing during it or in the frame before it.
    class TapHold {
    public:
        explicit constexpr TapHold(PadButton button, float holdSeconds = LampHoldSeconds)
            : button(button), holdSeconds(holdSeconds) {}
        /// True in the frame in which a short press ends.
        bool Tap() {
            Track();
            return tap;
        }
        /// True once in each long press, as soon as it has lasted long enough.
        bool Hold() {
            Track();
            return hold;
        }

    private:
        void Track();

        PadButton button;
        float holdSeconds;
        uint64_t frame = 0;
        bool tap = false, hold = false;
        bool used = true; ///< this press has had its effect, or has none because a call was missing
    };

    // Pad buttons, read directly instead of through a binding
    static bool Pressed(PadButton button);
    static bool Held(PadButton button);
    static bool Released(PadButton button);

    /// For players with gravity boots, the pad's down arrow does two things: a tap switches the scanner, a
    /// long press the boots.
    static bool ScanPadTap();
    static bool BootsPadHold();

    // Axes, −1 to 1 unless stated otherwise
    /// How hard to drive, forwards (1) or backwards (−1), from the W and S keys, the triggers and the left
    /// stick. While the stick steers, it doesn't work against a trigger or cruise control.
    static float Throttle(bool cruises = false);
    static float Steer();
    static float AirPitch();
    static float Wheel();     ///< notches of the mouse wheel; the pad's shoulder buttons are one notch each
    static int SuctionStep(); ///< 1 to raise a vehicle's suction, −1 to lower it, otherwise 0
    static Vec2 LeftStick();
    static Vec2 RightStick();

    /// The keyboard and mouse while they control the game; null while the pad is busy or text is being typed.
    /// For code that reads keys or the mouse without a binding.
    static const Keyboard* PlayKeyboard();
    static const Mouse* PlayMouse();

    // Which device the player uses
    static bool UsingGamepad();
    /// Whether the player uses a real pad. In the mobile edition this is always false, and `UsingGamepad`
    /// always true.
    static bool PadInHand();
    static bool PadUsedThisFrame();
    static bool PadBusy();       ///< in use now: keyboard and mouse are ignored
    static double IdleSeconds(); ///< since the player last used any device
    /// Changes whenever printed prompts must change: for another device, language or context of play.
    static int DeviceVersion();
    /// Raised when a pad is disconnected while the player uses one.
    static Event<>& ControllerDisconnected();

    /// Whether the keyboard writes into a text field; also true in the frame in which the field was closed.
    static bool Typing();
    static void SetTyping(bool on);
    /// What the player is doing, as far as prompts depend on it. The player's walker reports it every frame.
    struct Play {
        bool menu = false, vehicle = false, building = false;
    };
    static void SetPlay(Play now);
    static bool BuildToolInHand();
    static void SetBuildToolInHand(bool on);

    // Prompts: names and pictures of controls. If there is no picture, write the name on a key cap
    static std::string PadLabel(PadButton button);
    static std::string P(PadButton button) { return PadLabel(button); }
    static std::string ShortPadLabel(PadButton button);
    /// Picks the text for the device in use.
    static std::string_view Pick(std::string_view keys, std::string_view pad) {
        return UsingGamepad() ? pad : keys;
    }
    /// The picture for the name of a key or button, on the device in use; null if there is none.
    static std::shared_ptr<Texture> GlyphForLabel(std::string_view label);
    static std::shared_ptr<Texture> Glyph(PadButton button);
    static std::shared_ptr<Texture> KeyIcon(std::string_view label);
    /// Whether a picture shows a key: those keep their own width, while pad pictures are square.
    static bool IsKeyIcon(const Texture* picture);

    // For screens that can be used with a pad
    static void ScrollIntoView(SceneObject& item);
    /// Moves a point of the screen with the left stick, within bounds.
    static Vec2 MovePointer(Vec2 position, Rect bounds);

    static void ResetState();
    static void WatchDevices();
};
