#include "play/player/prompts/Prompts.h"
#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/BoxCollider.h"

#include <gtest/gtest.h>

namespace {

/// Offers keys, and counts how often they are pressed.
class Offering final : public Interaction {
    COMPONENT(Offering, Interaction);

    void Offer(Prompts& prompts) override {
        offers++;
        if (prompts.Pressed(VaelInput::Interact, Object().Name())) presses++;
        if (fills && prompts.HeldFor(0.5f, VaelInput::Action, "Fill")) fillings++;
    }
    int offers = 0, presses = 0, fillings = 0;
    bool fills = false;
};

class PromptsTest : public testing::Test {
protected:
    PromptsTest() {
        game.Player().Face(game.Player().Heading(), 0);
        game.Frames(2);
    }
    ~PromptsTest() override {
        for (auto& thing : things) {
            if (thing) thing->DestroyNow();
        }
        game.Player().handsFilledBy = nullptr;
    }

    /// Puts a box in front of the player's eyes.
    Offering& Thing(const char* name, float metres) {
        const SceneObject& eyes = game.Player().viewCamera->Object();
        SceneObject& thing = SceneObject::Create(name);
        thing.SetPosition(eyes.ExactPosition() + DVec3(eyes.ForwardAxis() * metres));
        thing.Add<BoxCollider>(Vec3(0), Vec3(0.4f));
        things.push_back(thing);
        return thing.Add<Offering>();
    }
    std::string Cards() {
        std::string all;
        for (auto& card : game.Player().Object().Get<Prompts>()->Cards()) all += card.title + ";";
        return all;
    }

    TestGame game;
    std::vector<Ref<SceneObject>> things;
};

TEST_F(PromptsTest, TheNearestThingInReachIsOffered) {
    Offering &far = Thing("door", 2.5f), &near = Thing("lamp", 1.5f);
    game.Frames(2);
    EXPECT_EQ(Cards(), "lamp;");
    game.Press(Key::E);
    EXPECT_TRUE(near.presses == 1 && far.presses == 0);
    near.Object().DestroyNow();
    game.Frames(2);
    EXPECT_EQ(Cards(), "door;");
    far.reach = 1;
    game.Frames(2);
    EXPECT_EQ(Cards(), "");
}

TEST_F(PromptsTest, WhatFillsTheHandsComesFirst) {
    Offering& thing = Thing("car", 1.5f);
    Offering& mug = game.Player().Object().Add<Offering>();
    game.Frames(2);
    EXPECT_EQ(Cards(), "car;") << "one card to a key";
    game.Player().handsFilledBy = mug;
    game.Press(Key::E);
    EXPECT_TRUE(mug.presses == 1 && thing.presses == 0);
    mug.DestroyNow();
}

TEST_F(PromptsTest, NothingIsOfferedWhileAScreenHasTheHands) {
    Offering& thing = Thing("lamp", 1.5f);
    auto& menu = game.Player().Object().GetOrAdd<TestScreen>();
    menu.Open();
    game.Frames(2);
    thing.offers = 0;
    game.Press(Key::F);
    EXPECT_TRUE(thing.offers == 0 && Cards().empty());
    Input::SetKey(Key::E, true);
    game.Frames(5);
    EXPECT_FALSE(menu.IsOpen());
    EXPECT_EQ(thing.presses, 0) << "the press that closed the menu";
    Input::SetKey(Key::E, false);
    game.Frames(3);
    EXPECT_EQ(Cards(), "lamp;");
}

TEST_F(PromptsTest, AHeldKeyFillsItsCardOnceAPress) {
    Offering& thing = Thing("tray", 1.5f);
    thing.fills = true;
    game.Hold(Key::F, 0.3);
    EXPECT_EQ(thing.fillings, 0);
    game.Hold(Key::F, 2);
    EXPECT_EQ(thing.fillings, 1);
}

} // namespace
