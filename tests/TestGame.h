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

/// The real game without window, sound and devices. It plays only while a test runs frames, sixty a second.
/// The scene starts once for all tests of a program; each finds the player standing at their spawn place with
/// nothing pressed. With `fresh` it is a world in which nothing was cleaned, earned or carried yet.
class TestGame {
public:
    explicit TestGame(bool fresh = false);
    /// The one that this program plays already.
    struct Running {};
    explicit TestGame(Running) {}
    ~TestGame();
    /// The engine and the services as at process start, without a scene: for tests that need no moon.
    static void StartFresh();

    VaelWorld& World() const;
    VaelWalker& Player() const;
    DVec3 Position() const { return Player().Object().ExactPosition(); }
    /// Metres of the player's feet above the bare ground under them.
    float FeetAboveGround() const;

    /// Loads the scene anew: another world, as after a return to the menu. Newcomers arrive beside a bunk in
    /// the collector; the player stands there only if asked for. Other scenes on the moon have a player, too.
    void Restart(bool indoors = false, std::string_view scene = "VaelPrototype");

    /// Puts a tool into the player's hand, with a container that takes more than a section's dust.
    void Equip(std::string_view tool);

    // Time
    void Frames(int count);
    void Seconds(double seconds) { Frames(int(seconds * 60 + 0.5)); }
    /// Until something holds; false when it doesn't within the time.
    template <class F> bool Until(F&& holds, double seconds = 10) {
        for (int left = int(seconds * 60); left > 0 && !holds(); left--) Frames(1);
        return holds();
    }

    /// The same for what workers do, as saving: they take no game time.
    template <class F> bool Await(F&& holds) {
        for (Stopwatch patience; !holds() && patience.Milliseconds() < 60'000;) Frames(1);
        return holds();
    }

    /// Until the player stands still on the ground.
    void Land();

    // The player's hands. What is held is held until it is let go.
    void Press(Key key) { Input::Tap(key), Frames(3); } // one frame in six has no physics step
    void Hold(Key key) { Input::SetKey(key, true); }
    void LetGo(Key key) { Input::SetKey(key, false); }
    /// Straight ahead until the player is there, as seen from above; false when something holds them up.
    bool WalkTo(Vec3 point);
    void Hold(Key key, double seconds) { Hold(key), Seconds(seconds), LetGo(key), Frames(1); }
    void Click(MouseButton button = MouseButton::Left) { Input::Click(button), Frames(2); }
    void MoveMouse(Vec2 counts) { Input::MoveMouse(Input::Mouse().position, counts), Frames(1); }
    /// Plugged in at its first use.
    void Pad(const GamepadState& state) { Input::SetGamepad(PadId(), state); }
    int PadId();
    void Touch(int finger, Vec2 pixel) { Input::SetTouch(finger, true, pixel); }
    void Lift(int finger, Vec2 pixel) { Input::SetTouch(finger, false, pixel); }

private:
    int pad = 0;
};
