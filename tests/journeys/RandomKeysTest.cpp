// The player presses random keys in front of things that can be used. Afterwards they must be able to close
// what has opened, get up or out, and walk on.
#include "journeys/RandomDeeds.h"
#include "play/player/prompts/Interaction.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {

class Fidget {
public:
    explicit Fidget(unsigned seed) : deeds(game, seed), random(seed) {
        deeds.FinishSite();
        for (int i = 0; i < 20; i++) deeds.Act();
    }

    void GoToAnything() {
        deeds.eyes.GetFree();
        std::vector<Interaction*> things = FindAll<Interaction>();
        std::erase_if(things,
                      [](Interaction* one) { return one->Object().InParents<VaelWalker>() != nullptr; });
        const SceneObject& thing = things[size_t(Any(int(things.size())))]->Object();
        did = thing.Name() + ":";
        MoonPlace place(thing.ExactPosition(), player.Heading());
        player.Teleport(place.Offset({Within(-1.5f, 1.5f), 0.8f, Within(-1.5f, 1.5f)}));
        game.Seconds(3); // lets the player slide out of whatever they are in
        player.LookAt(place.position);
    }

    /// Presses random keys, but not the one for the pause menu, from which the player would leave the game.
    void PressKeys(int times) {
        for (int i = 0; i < times; i++) {
            Key key = Any(3) ? Key(Any(int(Key::F5)) + 1) : Key(int(Key::Enter) + Any(14));
            auto button = MouseButton(Any(3));
            bool click = Any(8) == 0;
            did += click ? Format(" mouse {}", int(button)) : Format(" {}", int(key));
            click ? Input::SetMouseButton(button, true) : Input::SetKey(key, true);
            game.Frames(Any(3) ? 3 : Any(80) + 1);
            if (Any(6)) click ? Input::SetMouseButton(button, false) : Input::SetKey(key, false);
            Input::Scroll({0, float(Any(3) - 1)});
            game.MoveMouse({Within(-80, 80), Within(-40, 40)});
            game.Frames(Any(4) ? 2 : Any(60));
        }
        Input::ReleaseAll();
    }
    void PressPad(int times) {
        for (int i = 0; i < times; i++) {
            auto button = engine::PadButton(Any(int(engine::PadButton::Count)));
            if (button == engine::PadButton::Start) continue;
            did += Format(" pad {}", int(button));
            GamepadState state{.leftStick = {Within(-0.7f, 0.7f), Within(-0.7f, 0.7f)},
                               .leftTrigger = float(button == engine::PadButton::LeftTrigger),
                               .rightTrigger = float(button == engine::PadButton::RightTrigger)};
            game.Pad(state.Press(button));
            game.Frames(Any(3) ? 3 : Any(80) + 1);
            game.Pad({});
            game.Frames(Any(4) ? 2 : Any(60));
        }
        for (int i = 0; i < 9 && Screen::Topmost(); i++) {
            game.Pad(GamepadState().Press(engine::PadButton::East));
            game.Frames(3);
            game.Pad({});
            game.Seconds(0.5);
        }
        EXPECT_FALSE(Screen::Topmost()) << "no pad closes it; " << did;
        game.Seconds(0.5); // until keys count again after the gamepad
    }

    void GoOn() {
        SCOPED_TRACE(did);
        deeds.eyes.GetFree();
        EXPECT_TRUE(game.Until([&] { return player.Grounded() && player.MayReach(); }, 20));
        EXPECT_TRUE(Cursor::Locked() && !VaelInput::Typing() && Time::Scale() == 1);
        deeds.eyes.Look();
    }

private:
    int Any(int count) { return int(random() % unsigned(count)); }
    float Within(float low, float high) { return std::uniform_real_distribution(low, high)(random); }

    TestGame game{true};
    VaelWalker& player = game.Player();
    RandomDeeds deeds;
    std::mt19937 random;
    std::string did;
};

void Play(int rounds, unsigned seed) {
    Fidget fidget(seed);
    for (int round = 0; round < rounds && !testing::Test::HasFailure(); round++) {
        fidget.GoToAnything();
        round % 3 == 2 ? fidget.PressPad(20) : fidget.PressKeys(20);
        fidget.GoOn();
    }
}

} // namespace

TEST(RandomKeys, WhateverIsPressedThePlayerCanGoOn) { Play(9, 4); }

// Run by hand, with VAEL_PLAY_ROUNDS and VAEL_PLAY_SEED:
// test-journeys --gtest_also_run_disabled_tests --gtest_filter='RandomKeys.DISABLED*'
TEST(RandomKeys, DISABLED_ForLong) {
    const char *rounds = std::getenv("VAEL_PLAY_ROUNDS"), *seed = std::getenv("VAEL_PLAY_SEED");
    Play(rounds ? std::atoi(rounds) : 200, seed ? unsigned(std::atoi(seed)) : 1);
}
