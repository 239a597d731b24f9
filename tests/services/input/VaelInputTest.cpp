#include "services/input/VaelInput.h"
#include "GameParts.h"
#include "content/Content.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "services/input/InputPrompts.h"
#include "services/text/VaelLoc.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

using Pad = VaelInput::PadButton;

/// Starts each test with input devices that nobody touches. `Run` plays frames of 1/100 s.
class VaelInputTest : public testing::Test {
protected:
    VaelInputTest() {
        Scenes::UnloadAll(); // a player left over from another test would also read the buttons
        Frame::SetOrder(GameFrameOrder());
        Input::Start();
        Input::Reset();
        VaelInput::ResetState();
        VaelInput::WatchDevices();
        Run(0.5f);
    }
    ~VaelInputTest() override {
        VaelLoc::ResetState();
        VaelLoc::Choose("english");
        Input::Reset();
        VaelInput::WatchDevices();
    }

    void Run(float seconds) {
        for (int i = 0; i < int(seconds * 100 + 0.5f); i++) Frame::Run(0.01);
    }
    void Frames(int count) { Run(float(count) / 100); }
    void Set(const GamepadState& state, int frames = 1) {
        Input::SetGamepad(pad, state);
        Frames(frames);
    }
    /// Presses a key, and returns whether the game switches to the keyboard.
    bool KeyTakesOver() {
        Input::Tap(Key::K);
        Frames(1);
        return !VaelInput::UsingGamepad();
    }

    int pad = 0;
};

} // namespace

TEST_F(VaelInputTest, ThePadTakesOverAtOnceAndTheKeyboardOnceThePadIsQuiet) {
    EXPECT_FALSE(VaelInput::UsingGamepad());
    pad = Input::AddGamepad("Pad");
    Frames(1);
    EXPECT_FALSE(VaelInput::UsingGamepad()) << "it is only plugged in";

    int version = VaelInput::DeviceVersion();
    Set({.leftStick = {0, 0.6f}});
    EXPECT_TRUE(VaelInput::UsingGamepad() && VaelInput::PadUsedThisFrame());
    EXPECT_EQ(VaelInput::DeviceVersion(), version + 1);
    Set({.leftStick = {0, 0.7f}});
    EXPECT_FALSE(VaelInput::PadUsedThisFrame()) << "it is held, not moved";

    EXPECT_FALSE(KeyTakesOver());
    EXPECT_EQ(VaelInput::PlayKeyboard(), nullptr) << "it is silent meanwhile";
    Set({.leftStick = {0.2f, 0}, .rightTrigger = 0.1f}); // what a pad lying on a table may report
    Run(0.2f);
    EXPECT_FALSE(KeyTakesOver());
    Run(0.2f);
    EXPECT_TRUE(KeyTakesOver());
    EXPECT_EQ(VaelInput::DeviceVersion(), version + 2);
}

TEST_F(VaelInputTest, AWornPadBesideTheKeyboardDoesNothing) {
    pad = Input::AddGamepad("Pad");
    Set({.rightStick = {0.2f, 0}, .rightTrigger = 0.15f});
    Run(11);
    EXPECT_EQ(VaelInput::RightStick(), Vec2(0));
    EXPECT_EQ(VaelInput::Throttle(), 0);
    Set({.rightStick = {0.3f, 0}});
    EXPECT_EQ(VaelInput::RightStick(), Vec2(0.3f, 0)) << "now somebody aims with it";
    Set({.rightStick = {0.2f, 0}});
    EXPECT_EQ(VaelInput::RightStick(), Vec2(0.2f, 0));
}

TEST_F(VaelInputTest, AFineWheelsNotchCountsOnce) {
    auto turn = [](int parts, float notches) {
        float sum = 0;
        for (int i = 0; i < parts; i++) {
            Input::Scroll({0, notches / float(parts)});
            Frame::Run(0.004);
            sum += VaelInput::Wheel();
        }
        return sum;
    };
    for (int parts : {1, 8, 15}) {
        EXPECT_EQ(turn(parts, 1), 1) << parts;
        EXPECT_EQ(turn(parts, -1), -1) << parts;
    }
    EXPECT_EQ(turn(7, 7 / 8.0f), 1) << "it comes to rest early";
    EXPECT_EQ(turn(9, 9 / 8.0f), 1);
    EXPECT_EQ(turn(3, 0.5f), 0);
    Frames(60); // after this pause, the half notch left over no longer counts
    for (float notch : {1.0f, -1.0f, 1.0f}) EXPECT_EQ(turn(1, notch), notch);
}

TEST_F(VaelInputTest, BindingsAnswerForKeyMouseAndPad) {
    pad = Input::AddGamepad("Pad");
    Input::SetKey(Key::RightShift, true);
    Frames(1);
    EXPECT_TRUE(VaelInput::Boost.Pressed() && VaelInput::Boost.Held());
    Input::SetKey(Key::RightShift, false);
    Frames(1);
    EXPECT_TRUE(VaelInput::Boost.Released() && !VaelInput::Boost.Held());
    Input::Click(MouseButton::Right);
    Frames(1);
    EXPECT_TRUE(VaelInput::Secondary.Pressed() && !VaelInput::Use.Pressed());

    Set(GamepadState().Press(PadButton::West));
    EXPECT_TRUE(VaelInput::Action.Pressed() && VaelInput::Remove.Pressed());
    VaelInput::SetBuildToolInHand(true);
    EXPECT_FALSE(VaelInput::Action.Held()) << "the button belongs to the build tool";
    EXPECT_TRUE(VaelInput::Remove.Held());
}

TEST_F(VaelInputTest, TypingSilencesPlayUntilTheNextFrame) {
    VaelInput::SetTyping(true);
    Input::SetKey(Key::E, true);
    Frames(1);
    EXPECT_FALSE(VaelInput::Interact.Pressed());
    Input::Tap(Key::Enter);
    Frames(1);
    VaelInput::SetTyping(false); // as a text field does when Enter is pressed
    EXPECT_EQ(VaelInput::PlayKeyboard(), nullptr);
    Frames(1);
    EXPECT_TRUE(VaelInput::Interact.Held());
}

TEST_F(VaelInputTest, OnePadButtonTapsAndHolds) {
    pad = Input::AddGamepad("Pad");
    auto press = [&](float seconds, bool watched) {
        int taps = 0, holds = 0;
        auto run = [&](float length, bool asks) {
            for (int i = 0; i < int(length * 100 + 0.5f); i++) {
                Frames(1);
                if (!asks) continue;
                taps += VaelInput::ScanPadTap();
                holds += VaelInput::BootsPadHold();
            }
        };
        run(0.1f, watched);
        Input::SetGamepad(pad, GamepadState().Press(PadButton::Down));
        run(0.1f, watched);
        run(seconds - 0.1f, true);
        Input::SetGamepad(pad, {});
        run(0.1f, true);
        return std::pair(taps, holds);
    };
    EXPECT_EQ(press(0.3f, true), std::pair(1, 0));
    EXPECT_EQ(press(1.2f, true), std::pair(0, 1));
    EXPECT_EQ(press(0.3f, false), std::pair(0, 0)) << "it began while a screen was open";
    EXPECT_EQ(press(1.2f, false), std::pair(0, 0));
}

TEST_F(VaelInputTest, PromptsFollowDeviceAndLanguage) {
    EXPECT_EQ(VaelInput::Use.Label(), "LMB");
    int version = VaelInput::DeviceVersion();
    VaelLoc::Choose("german");
    Frames(1);
    EXPECT_EQ(VaelInput::DeviceVersion(), version + 1);

    int lost = 0;
    VaelInput::ControllerDisconnected().Add([&] { lost++; });
    struct Case {
        const char *layout, *jump, *view, *map;
    };
    for (auto [layout, jump, view, map] : {Case{"Xbox", "A", "VIEW", "↑"},
                                           {"DualSense", "CROSS", "CREATE", "↑"},
                                           {"DualShock 4", "CROSS", "SHARE", "↑"},
                                           {"Switch Pro", "B", "-", "↑"}}) {
        pad = Input::AddGamepad("Pad", layout);
        Set(GamepadState().Press(PadButton::South));
        EXPECT_EQ(VaelInput::Jump.Label(), jump);
        EXPECT_EQ(VaelInput::Scoreboard.Label(), view);
        EXPECT_EQ(VaelInput::Map.ShortLabel(), map);
        EXPECT_EQ(VaelInput::HowToPlay.Label(), "H") << "there is no button for it";
        Input::RemoveGamepad(pad);
        Frames(1);
    }
    EXPECT_EQ(lost, 4);
    EXPECT_EQ(VaelInput::CycleView.Label(), "C");
}

TEST_F(VaelInputTest, ATranslatedKeyFindsItsPicture) {
    RegisterContent();
    auto folder = std::filesystem::temp_directory_path() / ("vael-test-keys-" + std::to_string(getpid()));
    auto assets = std::exchange(Application::Facts().assetFolder, folder);
    std::filesystem::create_directories(folder / "Localization");
    files::WriteText((folder / "Localization/polish.po").string(), "msgid \"SPACE\"\nmsgstr \"spacja\"\n");
    VaelLoc::ResetState(); // an earlier test may have loaded the real Polish texts
    VaelLoc::Choose("polish");
    EXPECT_EQ(VaelInput::Jump.Label(), "spacja");
    EXPECT_EQ(VaelInput::GlyphForLabel("spacja"), VaelInput::GlyphForLabel("SPACE"));
    EXPECT_TRUE(VaelInput::GlyphForLabel("spacja"));
    Application::Facts().assetFolder = assets;
    std::filesystem::remove_all(folder);
}

TEST_F(VaelInputTest, EveryControlHasAPictureOnEveryDevice) {
    RegisterContent();
    const VaelInput::Binding* bindings[] = {
        &VaelInput::Interact, &VaelInput::Action,     &VaelInput::Capsule, &VaelInput::RotationLock,
        &VaelInput::Use,      &VaelInput::Secondary,  &VaelInput::Jump,    &VaelInput::Map,
        &VaelInput::Scan,     &VaelInput::Scoreboard, &VaelInput::Home,    &VaelInput::CycleView,
        &VaelInput::Pause,    &VaelInput::Back,       &VaelInput::Boost,   &VaelInput::HelmetLamp,
        &VaelInput::Cruise,   &VaelInput::Work};
    for (const char* layout : {"", "Xbox", "DualSense", "DualShock", "Switch"}) {
        if (*layout) {
            pad = Input::AddGamepad("Pad", layout);
            Set(GamepadState().Press(PadButton::South));
        }
        for (const VaelInput::Binding* binding : bindings) {
            auto picture = VaelInput::GlyphForLabel(binding->Label());
            ASSERT_TRUE(picture) << layout << " " << binding->Label();
            EXPECT_EQ(VaelInput::IsKeyIcon(picture.get()), !*layout);
            EXPECT_EQ(picture, VaelInput::GlyphForLabel(binding->ShortLabel()));
        }
        if (*layout) Input::RemoveGamepad(pad);
    }
}

TEST(InputPrompts, KeysHaveNamedPictures) {
    struct Case {
        const char *key, *picture;
    };
    for (auto [key, picture] : {Case{"LMB", "MouseLeft"},
                                {"SPACE", "Space"},
                                {"DELETE", "Del"},
                                {"Q", "Q"},
                                {"7", "7"},
                                {"F12", "F12"},
                                {"F13", ""},
                                {"FX", ""},
                                {"?", ""},
                                {"", ""}})
        EXPECT_EQ(KeyIconName(key), picture) << key;
}
