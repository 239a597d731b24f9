#pragma once
#include "GameParts.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

/// A screen that takes all of the player's input.
class TestScreen final : public Screen {
    COMPONENT(TestScreen, Screen);
};

/// The real game without window, sound or devices. It only runs while a test plays frames, at 60 per second.
/// Tests share a running scene where they can; each finds the player standing at a station with nothing
/// pressed. With `fresh`, the world is one in which nothing has been cleaned, earned or carried yet.
class TestGame {
public:
    explicit TestGame(bool fresh = false);
    /// Makes a `TestGame` of the game that this program is already playing.
    struct Running {};
    explicit TestGame(Running) {}
    ~TestGame();
    /// Starts the engine if it isn't running yet, and resets the services, but loads no scene: for tests that
    /// need no moon.
    static void StartFresh();

    VaelWorld& World() const;
    VaelWalker& Player() const;
    DVec3 Position() const { return Player().Object().ExactPosition(); }
    /// How many metres the player's feet are above the ground or floor below them.
    float FeetAboveGround() const;

    /// Loads the scene again, as when the player comes back from the menu. With `indoors`, the world is new,
    /// and the player begins next to a bunk in the home station. `scene` may be any that has a moon and a
    /// player.
    void Restart(bool indoors = false, std::string_view scene = "VaelPrototype");

    /// Puts a tool into the player's hand, with room for 30 kg more in its container.
    void Equip(std::string_view tool);

    // Time
    void Frames(int count);
    void Seconds(double seconds) { Frames(int(seconds * 60 + 0.5)); }
    /// Plays frames until something holds. Returns false if it still doesn't after that many seconds of the
    /// game.
    template <class F> bool Until(F&& holds, double seconds = 10) {
        for (int left = int(seconds * 60); left > 0 && !holds(); left--) Frames(1);
        return holds();
    }

    /// Like `Until`, but for things that workers do, such as saving: waits for up to a minute of real time.
    template <class F> bool Await(F&& holds) {
        for (Stopwatch patience; !holds() && patience.Milliseconds() < 60'000;) Frames(1);
        return holds();
    }

    /// Waits until the player stands still on the ground. Returns false if they don't within ten seconds.
    bool ComesToRest();
    /// The same, but throws if they don't: for tests that can't go on otherwise.
    void Land();

    // The player's input. `Hold` without a time keeps the key down until `LetGo`.
    void Press(Key key) { // three frames, since one in six has no physics step
        Input::Tap(key);
        Frames(3);
    }
    void Hold(Key key) { Input::SetKey(key, true); }
    void LetGo(Key key) { Input::SetKey(key, false); }
    /// Walks straight towards a point, whatever its height. Returns false if the player doesn't come to rest
    /// there.
    bool WalkTo(Vec3 point);
    void Hold(Key key, double seconds) {
        Hold(key);
        Seconds(seconds);
        LetGo(key);
        Frames(1);
    }
    void Click(MouseButton button = MouseButton::Left) {
        Input::Click(button);
        Frames(2);
    }
    void MoveMouse(Vec2 counts) {
        Input::MoveMouse(Input::Mouse().position, counts);
        Frames(1);
    }
    /// The gamepad is plugged in when it is first used.
    void Pad(const GamepadState& state) { Input::SetGamepad(PadId(), state); }
    int PadId();
    void Touch(int finger, Vec2 pixel) { Input::SetTouch(finger, true, pixel); }
    void Lift(int finger, Vec2 pixel) { Input::SetTouch(finger, false, pixel); }

private:
    int pad = 0;
};
