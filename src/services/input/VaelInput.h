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
/// or with keyboard and mouse. The game reads this; only screens that take text, any key or the pointer
/// itself also read the devices. Main thread only.
class VaelInput {
public:
    /// Pad buttons as the game calls them: A is the lowest of the four, whatever is printed on it.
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

    /// A control of the game: keys or a mouse button, and also a pad button.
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
        /// How long it has been held, up to its release in this frame; 0 if it isn't held.
        float HeldSeconds() const;

        // Each device alone. Keys and mouse do nothing while the pad is busy or text is being typed.
        bool KeyPressed() const;
        bool KeyHeld() const;
        bool PadPressed() const;
        bool PadHeld() const;

        /// What is printed on the key or button, for the device that the player uses.
        std::string Label() const;
        std::string ShortLabel() const; ///< arrows in place of "D-PAD ↑"
        std::string InWords() const;    ///< for use within a sentence, where no picture replaces it
        std::string KeyText() const;    ///< on the key cap, translated
        PadButton Pad() const { return pad; }
        bool PadTaken() const { return padAllowed && !padAllowed(); } ///< the button does something else
        std::string_view KeyLabel() const { return keyLabel; }

    private:
        const ButtonState* PadControl() const;

        std::array<Key, 2> keys{};
        int mouse = -1; ///< 0 left, 1 right, 2 middle; −1: keys
        PadButton pad;
        const char* keyLabel;
        bool (*padAllowed)() = nullptr; ///< while it returns false, the binding has no pad button
    };

    // On foot
    static const Binding Interact, Action, Capsule, RotationLock, Use, Secondary, Jump, CycleView, Map,
        HelmetLamp, HowToPlay, Scan, GravityBoots, Scoreboard, Home;
    // Everywhere
    static const Binding Pause, Back;
    // In a vehicle
    static const Binding Boost, Work, Lights, Cargo, Drive, Flip, Cruise;
    // While building
    static const Binding BuildMenu, Remove, Belts;

    static constexpr float LampHoldSeconds = 0.45f,
                           HomeHoldSeconds = 0.6f;  ///< how long a pad button is held for these
    static constexpr float PadQuietSeconds = 0.35f; ///< without pad input, until keyboard and mouse take over

    /// Tells short presses of a pad button from long ones. Call it every frame: a press that began while
    /// nobody did counts as neither.
    class TapHold {
    public:
        explicit constexpr TapHold(PadButton button, float holdSeconds = LampHoldSeconds)
            : button(button), holdSeconds(holdSeconds) {}
        /// the release of a short press
        bool Tap() {
            Track();
            return tap;
        }
        /// true once in a press, when it has lasted long enough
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
        bool used = true; ///< this press has already had its effect, or its start wasn't seen
    };

    // Bare pad buttons
    static bool Pressed(PadButton button);
    static bool Held(PadButton button);
    static bool Released(PadButton button);

    /// The pad's down arrow does two things: a tap scans the region, a long press switches the gravity boots.
    static bool ScanPadTap();
    static bool BootsPadHold();

    // Axes, −1 to 1
    /// The left stick also drives. While it steers, it doesn't work against a trigger or cruise control.
    static float Throttle(bool cruises = false);
    static float Steer();
    static float AirPitch();
    static float Wheel();     ///< notches of the mouse wheel; the pad's shoulder buttons are one notch each
    static int SuctionStep(); ///< −1, 0 or 1
    static Vec2 LeftStick();
    static Vec2 RightStick();

    /// The keyboard and mouse while they control the game; none while the pad is busy or text is being typed.
    /// For screens that read keys without a binding.
    static const Keyboard* PlayKeyboard();
    static const Mouse* PlayMouse();

    // Which device the player uses
    static bool UsingGamepad();
    /// Whether it is a real pad, whose buttons can be named: `UsingGamepad` is also true for the mobile
    /// edition's buttons on the screen.
    static bool PadInHand();
    static bool PadUsedThisFrame();
    static bool PadBusy(); ///< in use now: keyboard and mouse are ignored
    /// Changes whenever printed prompts must change: for another device, language or context of play.
    static int DeviceVersion();
    /// Raised when the pad in use is disconnected.
    static Event<>& ControllerDisconnected();

    /// Whether the keyboard writes into a text field; also true in the frame in which the field was closed.
    static bool Typing();
    static void SetTyping(bool on);
    /// What the player is doing, as far as bindings and prompts depend on it. Their walker reports it every
    /// frame.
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
    /// The picture for a printed name, for the device in use.
    static std::shared_ptr<Texture> GlyphForLabel(std::string_view label);
    static std::shared_ptr<Texture> Glyph(PadButton button);
    static std::shared_ptr<Texture> KeyIcon(std::string_view label);
    /// Key pictures keep their own width, pad pictures are square.
    static bool IsKeyIcon(const Texture* picture);

    // For screens that can be used with a pad
    static void ScrollIntoView(SceneObject& item);
    /// Moves a point of the screen with the left stick, within bounds.
    static Vec2 MovePointer(Vec2 position, Rect bounds);

    static void ResetState();
    static void WatchDevices();
};
