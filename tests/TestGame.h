#pragma once
#include "GameParts.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

/// Any screen that takes all of the player's input.
class TestScreen final : public Screen {
    COMPONENT(TestScreen, Screen);
};

/// The real game without window, sound or devices. It only runs while a test plays frames, sixty a second.
/// The scene starts once for all tests of a program; each test finds the player at their spawn point with
/// nothing pressed. With `fresh`, the world is one in which nothing has been cleaned, earned or carried yet.
class TestGame {
public:
    explicit TestGame(bool fresh = false);
    /// Stands for the game that this program is already playing.
    struct Running {};
    explicit TestGame(Running) {}
    ~TestGame();
    /// Starts the engine and the services as at process start, without a scene: for tests that need no moon.
    static void StartFresh();

    VaelWorld& World() const;
    VaelWalker& Player() const;
    DVec3 Position() const { return Player().Object().ExactPosition(); }
    /// How many metres the player's feet are above the bare ground.
    float FeetAboveGround() const;

    /// Loads the scene again: another world, as after a return to the menu. Newcomers arrive next to a bunk
    /// in the collector; the player only stays there with `indoors`. Other scenes on the moon also have a
    /// player.
    void Restart(bool indoors = false, std::string_view scene = "VaelPrototype");

    /// Gives the player a tool, with a container that holds more than a section's dust.
    void Equip(std::string_view tool);

    // Time
    void Frames(int count);
    void Seconds(double seconds) { Frames(int(seconds * 60 + 0.5)); }
    /// Plays frames until something holds; returns false if it doesn't within the time.
    template <class F> bool Until(F&& holds, double seconds = 10) {
        for (int left = int(seconds * 60); left > 0 && !holds(); left--) Frames(1);
        return holds();
    }

    /// The same for things that workers do, such as saving: they take no game time.
    template <class F> bool Await(F&& holds) {
        for (Stopwatch patience; !holds() && patience.Milliseconds() < 60'000;) Frames(1);
        return holds();
    }

    /// Waits until the player stands still on the ground.
    void Land();

    // The player's hands. A key that is held stays down until it is released.
    void Press(Key key) { // one frame in six has no physics step
        Input::Tap(key);
        Frames(3);
    }
    void Hold(Key key) { Input::SetKey(key, true); }
    void LetGo(Key key) { Input::SetKey(key, false); }
    /// Walks straight ahead until the player is there, as seen from above; returns false if something holds
    /// them up.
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
