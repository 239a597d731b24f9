#include "engine/input/Input.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

class InputTest : public testing::Test {
protected:
    void SetUp() override { Input::Reset(); }
};

// Describes a key in each of the next frames: "phr" if it is pressed, held and released, with "-" for what it
// isn't.
std::string Story(Key key, int frames) {
    std::string story;
    for (int i = 0; i < frames; i++) {
        Input::Read();
        const ButtonState& state = Input::Keyboard()[key];
        story += state.Pressed() ? 'p' : '-';
        story += state.Held() ? 'h' : '-';
        story += state.Released() ? 'r' : '-';
        story += ' ';
    }
    return story;
}

TEST_F(InputTest, APressIsSeenOnceHoweverShortItWas) {
    Input::SetKey(Key::E, true);
    EXPECT_EQ(Story(Key::E, 2), "ph- -h- ");
    Input::SetKey(Key::E, false);
    EXPECT_EQ(Story(Key::E, 2), "--r --- ");

    Input::Tap(Key::E);
    EXPECT_EQ(Story(Key::E, 3), "ph- --r --- ");

    Input::SetKey(Key::E, true);
    Input::Read();
    Input::SetKey(Key::E, false);
    Input::SetKey(Key::E, true);
    EXPECT_EQ(Story(Key::E, 2), "phr -h- ");
}

TEST_F(InputTest, APressLastsAsLongAsItDidHoweverLongAFrameTakes) {
    Input::SetAge(0.2);
    Input::SetKey(Key::E, true);
    Input::SetKey(Key::Q, true);
    Input::SetAge(0.15);
    Input::SetKey(Key::E, false);
    Input::Read();
    EXPECT_TRUE(Input::Keyboard().Held(Key::E));
    EXPECT_NEAR(Input::Keyboard()[Key::E].Seconds(), 0.05, 1e-6);
    EXPECT_NEAR(Input::Keyboard()[Key::Q].Seconds(), 0.2, 1e-6);
    Input::Read();
    EXPECT_NEAR(Input::Keyboard()[Key::E].Seconds(), 0.05, 1e-6) << "when it is let go";
}

TEST_F(InputTest, LosingTheFocusLetsGoOfEverything) {
    int pad = Input::AddGamepad("Pad");
    Input::SetKey(Key::W, true);
    Input::SetMouseButton(MouseButton::Left, true);
    Input::SetTouch(7, true, {10, 10});
    Input::SetGamepad(pad, GamepadState{.leftStick = {1, 0}, .rightTrigger = 1}.Press(PadButton::South));
    Input::Read();
    Input::ReleaseAll();
    Input::Read();
    EXPECT_TRUE(Input::Keyboard().Released(Key::W));
    EXPECT_TRUE(Input::Mouse().left.Released());
    EXPECT_TRUE(Input::Touchscreen()->primary.contact.Released());
    EXPECT_TRUE((*Input::Gamepad())[PadButton::South].Released());
    EXPECT_TRUE((*Input::Gamepad())[PadButton::RightTrigger].Released());
    EXPECT_EQ(Input::Gamepad()->leftStick, Vec2(0));
}

TEST_F(InputTest, MouseMovementAddsUpWithinAFrameOnly) {
    Input::MoveMouse({100, 50}, {3, 1});
    Input::MoveMouse({104, 51}, {4, 1});
    Input::Scroll({0, 1});
    Input::Read();
    EXPECT_EQ(Input::Mouse().position, Vec2(104, 51));
    EXPECT_EQ(Input::Mouse().movement, Vec2(7, 2));
    EXPECT_EQ(Input::Mouse().scroll, Vec2(0, 1));
    Input::Read();
    EXPECT_EQ(Input::Mouse().position, Vec2(104, 51));
    EXPECT_EQ(Input::Mouse().movement, Vec2(0));
    EXPECT_EQ(Input::Mouse().scroll, Vec2(0));
}

TEST_F(InputTest, ThePadThatIsUsedIsTheCurrentOne) {
    EXPECT_EQ(Input::Gamepad(), nullptr);
    int first = Input::AddGamepad("First"), second = Input::AddGamepad("Second");
    EXPECT_EQ(Input::Gamepad()->id, first);
    Input::SetGamepad(second, {.leftStick = {0.1f, 0}}); // the stick trembles at rest
    EXPECT_EQ(Input::Gamepad()->id, first);
    Input::SetGamepad(second, GamepadState{}.Press(PadButton::Up));
    EXPECT_EQ(Input::Gamepad()->id, second);
    Input::MakeCurrent(first);
    EXPECT_EQ(Input::Gamepad()->id, first);
    Input::RemoveGamepad(first);
    EXPECT_EQ(Input::Gamepad()->id, second);
    Input::RemoveGamepad(second);
    EXPECT_EQ(Input::Gamepad(), nullptr);
    Input::SetGamepad(second, {}); // a late report of a pad that is gone
}

TEST_F(InputTest, TriggersReadAsButtonsWithoutFlutter) {
    int pad = Input::AddGamepad("Pad");
    auto heldAt = [&](float value) {
        Input::SetGamepad(pad, {.rightTrigger = value});
        Input::Read();
        return (*Input::Gamepad())[PadButton::RightTrigger].Held();
    };
    EXPECT_FALSE(heldAt(0.45f));
    EXPECT_TRUE(heldAt(0.55f));
    EXPECT_TRUE(heldAt(0.45f));
    EXPECT_FALSE(heldAt(0.3f));
}

TEST_F(InputTest, ARemovedPadIsStillThereDuringTheNotice) {
    std::vector<std::pair<std::string, DeviceChange>> seen;
    Input::GamepadChanged().Add([&](const Gamepad& pad, DeviceChange change) {
        EXPECT_EQ(Input::Gamepad(), &pad);
        seen.emplace_back(pad.name, change);
    });
    Input::RemoveGamepad(Input::AddGamepad("Pad"));
    EXPECT_EQ(seen, (std::vector<std::pair<std::string, DeviceChange>>{{"Pad", DeviceChange::Added},
                                                                       {"Pad", DeviceChange::Removed}}));
}

TEST_F(InputTest, ControlsOnTheScreenFeedTheirPadRightBeforeTheFrameReadsIt) {
    int pad = Input::AddGamepad("Touch Gamepad");
    Input::BeforeRead().Add([=] { Input::SetGamepad(pad, GamepadState{}.Press(PadButton::South)); });
    Input::Read();
    EXPECT_TRUE((*Input::Gamepad())[PadButton::South].Pressed());
}

TEST_F(InputTest, FingersKeepTheirNumberAndThePrimaryOneIsNotReplaced) {
    EXPECT_EQ(Input::Touchscreen(), nullptr);
    Input::SetTouch(0, true, {10, 20});
    Input::Read();
    const Touchscreen& screen = *Input::Touchscreen();
    int primary = screen.primary.id;
    EXPECT_GT(primary, 0);
    EXPECT_TRUE(screen.primary.contact.Pressed());

    Input::SetTouch(1, true, {300, 20});
    Input::SetTouch(0, true, {15, 20});
    Input::Read();
    ASSERT_EQ(screen.touches.size(), 2u);
    EXPECT_EQ(screen.primary.id, primary);
    EXPECT_EQ(screen.primary.movement, Vec2(5, 0));
    EXPECT_EQ(screen.primary.start, Vec2(10, 20));

    Input::SetTouch(0, false, {15, 25});
    Input::Read();
    EXPECT_TRUE(screen.primary.contact.Released());
    Input::Read();
    ASSERT_EQ(screen.touches.size(), 1u);
    EXPECT_FALSE(screen.primary.contact.Held());
    EXPECT_EQ(screen.primary.position, Vec2(15, 25));

    Input::SetTouch(0, true, {50, 50}); // the device uses the number of a lifted finger again
    Input::Read();
    EXPECT_TRUE(screen.primary.contact.Pressed());
    EXPECT_GT(screen.primary.id, primary);
    EXPECT_EQ(screen.primary.start, Vec2(50, 50));
}

TEST_F(InputTest, TypedTextArrivesInOrderAsCharacters) {
    std::u32string typed;
    Input::Typed().Add([&](char32_t character) { typed += character; });
    Input::TypeText("aß€");
    Input::TypeCharacter(U'\b');
    Input::TypeText("😀");
    EXPECT_TRUE(typed.empty());
    Input::Read();
    Input::Read();
    EXPECT_EQ(typed, U"aß€\b😀");
}

} // namespace
} // namespace engine
