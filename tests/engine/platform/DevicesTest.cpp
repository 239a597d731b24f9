#include "engine/platform/Devices.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

// Opens a real but hidden window, and sends events through SDL's queue.
class DevicesTest : public testing::Test {
protected:
    void SetUp() override {
        Input::Reset();
        Application::Reset();
        if (!Window::Open({.title = "Test", .width = 640, .height = 480, .hidden = true}))
            GTEST_SKIP() << "no OpenGL here";
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // a hidden window never has the focus
        Devices::Start();
        Frame();
    }
    void TearDown() override {
        Devices::Stop();
        Window::Close();
    }
    void Frame() {
        Devices::Pump();
        Input::Read();
    }
    void Send(SDL_Event event) { SDL_PushEvent(&event); }
    void SendKey(Uint32 type, SDL_Scancode code, bool repeat = false) {
        SDL_Event event{.key = {.type = type, .repeat = repeat, .keysym = {.scancode = code}}};
        Send(event);
    }
    /// False for the SDL 2 that runs on top of SDL 3: it crashes when a program sends text events to itself.
    bool CanSendText() {
        SDL_version version;
        SDL_GetVersion(&version);
        return version.patch < 50;
    }
};

TEST_F(DevicesTest, KeysKeepTheirNames) {
    const std::pair<SDL_Scancode, Key> cases[] = {
        {SDL_SCANCODE_A, Key::A},          {SDL_SCANCODE_Z, Key::Z},
        {SDL_SCANCODE_1, Key::Digit1},     {SDL_SCANCODE_9, Key::Digit9},
        {SDL_SCANCODE_0, Key::Digit0},     {SDL_SCANCODE_F12, Key::F12},
        {SDL_SCANCODE_KP_1, Key::Keypad1}, {SDL_SCANCODE_KP_9, Key::Keypad9},
        {SDL_SCANCODE_SYSREQ, Key::Other},
    };
    for (auto [code, key] : cases) SendKey(SDL_KEYDOWN, code);
    Frame();
    for (auto [code, key] : cases) EXPECT_TRUE(Input::Keyboard().Pressed(key)) << code;
}

TEST_F(DevicesTest, TheFrenchMIsAnM) {
    Send({.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_SEMICOLON, .sym = SDLK_m}}});
    Frame();
    EXPECT_TRUE(Input::Keyboard().Pressed(Key::M));
}

TEST_F(DevicesTest, BackspaceRepeatsAsTextButNotAsAKey) {
    std::u32string typed;
    Input::Typed().Add([&](char32_t character) { typed += character; });
    Frame(); // with a listener for `Typed`, the system's text input starts
    EXPECT_TRUE(SDL_IsTextInputActive());
    SendKey(SDL_KEYDOWN, SDL_SCANCODE_BACKSPACE);
    Frame();
    EXPECT_TRUE(Input::Keyboard().Pressed(Key::Backspace));
    SendKey(SDL_KEYDOWN, SDL_SCANCODE_BACKSPACE, true);
    Frame();
    EXPECT_FALSE(Input::Keyboard().Pressed(Key::Backspace));
    EXPECT_EQ(typed, U"\b\b");
    Input::Typed().Clear();
    Frame();
    EXPECT_FALSE(SDL_IsTextInputActive());
}

TEST_F(DevicesTest, WhatIsComposedIsWhole) {
    if (!CanSendText()) GTEST_SKIP();
    Input::Typed().Add([](char32_t) {});
    Frame();
    Send({.edit = {.type = SDL_TEXTEDITING, .text = "に", .start = 1}}); // `start` is the cursor's position
    Send({.edit = {.type = SDL_TEXTEDITING, .text = "にほ", .start = 2}});
    Frame();
    EXPECT_EQ(Input::Composed(), "にほ");
    Send({.editExt = {.type = SDL_TEXTEDITING_EXT, .text = SDL_strdup("にほんごをかくことができます")}});
    Frame();
    EXPECT_EQ(Input::Composed(), "にほんごをかくことができます");
}

// Some input methods don't say that a key was released meanwhile. Whoever was walking when they began to
// write would then walk on by themselves.
TEST_F(DevicesTest, NoKeyStaysHeldAfterAnInputMethod) {
    if (!CanSendText()) GTEST_SKIP();
    auto heldAfterTyping = [&](const SDL_Event& text) {
        SendKey(SDL_KEYDOWN, SDL_SCANCODE_W);
        Input::Typed().Add([](char32_t) {});
        Frame();
        Send(text);
        Frame();
        Input::Typed().Clear();
        Frame();
        return Input::Keyboard().Held(Key::W);
    };
    EXPECT_TRUE(heldAfterTyping({.text = {.type = SDL_TEXTINPUT, .text = "n"}}));
    EXPECT_FALSE(heldAfterTyping({.edit = {.type = SDL_TEXTEDITING, .text = "你"}}));
    for (SDL_Scancode code : {SDL_SCANCODE_W, SDL_SCANCODE_RETURN}) SendKey(SDL_KEYDOWN, code, true);
    Frame();
    EXPECT_TRUE(Input::Keyboard().Pressed(Key::W)) << "SDL missed the release, but this press is new";
    EXPECT_FALSE(Input::Keyboard().Pressed(Key::Enter))
        << "held since the line was sent, it began another one";
}

TEST_F(DevicesTest, CodesAreTypedOnEveryKeyboard) {
    std::u32string typed;
    Input::Typed().Add([&](char32_t character) { typed += character; });
    Input::SetTypingCode(true);
    for (const char* language : {"vi-VN", "ja-JP"}) {
        Application::Facts().systemLanguage = language;
        Frame();
        EXPECT_FALSE(SDL_IsTextInputActive()) << "an input method would take the keys: " << language;
    }
    const std::pair<SDL_Scancode, SDL_Keycode> keys[] = {
        {SDL_SCANCODE_A, 0x444}, // ф on a Russian keyboard
        {SDL_SCANCODE_Q, 'a'},
        {SDL_SCANCODE_R, 0x131}, // ı on a Turkish one
        {SDL_SCANCODE_2, 0xe9},  // é on a French one
        {SDL_SCANCODE_KP_7, SDLK_KP_7},
        {SDL_SCANCODE_KP_ENTER, SDLK_KP_ENTER},
        {SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE},
    };
    for (auto [code, printed] : keys)
        Send({.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = code, .sym = printed}}});
    Frame();
    EXPECT_EQ(typed, U"Aai27\b");
}

TEST_F(DevicesTest, CodesAreTypedAsTheLayoutHasItNow) {
    if (!CanSendText()) GTEST_SKIP();
    std::u32string typed;
    Input::Typed().Add([&](char32_t character) { typed += character; });
    Input::SetTypingCode(true);
    Application::Facts().systemLanguage = "en";
    Frame();
    Send({.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_Y, .sym = 'y'}}});
    Send({.text = {.type = SDL_TEXTINPUT, .text = "z"}}); // the player has switched to a German layout
    Send({.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_A, .sym = 'a'}}});
    Send({.text = {.type = SDL_TEXTINPUT, .text = "ф"}});
    Send({.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_BACKSPACE, .sym = '\b'}}});
    Send({.text = {.type = SDL_TEXTINPUT, .text = "年"}}); // comes from an input method, without a key
    Frame();
    EXPECT_EQ(typed, U"za\b");
}

TEST_F(DevicesTest, TheMousePointsFromTheLowerLeftCorner) {
    Send({.motion = {.type = SDL_MOUSEMOTION, .x = 100, .y = 80, .xrel = 5, .yrel = -2}});
    Frame();
    EXPECT_EQ(Input::Mouse().position, Vec2(100, 400));
    EXPECT_EQ(Input::Mouse().movement, Vec2(5, 2));
}

TEST_F(DevicesTest, LeavingTheWindowReleasesKeysAndIsAnnounced) {
    SendKey(SDL_KEYDOWN, SDL_SCANCODE_W);
    Frame();
    Send({.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}});
    Frame();
    EXPECT_FALSE(Application::Focused());
    EXPECT_FALSE(Input::Keyboard().Held(Key::W));
    Send({.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_GAINED}});
    Frame();
    EXPECT_TRUE(Application::Focused());
}

TEST_F(DevicesTest, ClosingTheWindowAsksFirst) {
    bool mayQuit = false;
    Application::AddQuitHandler([&] { return mayQuit; });
    Send({.type = SDL_QUIT});
    Frame();
    EXPECT_FALSE(Application::Quitting());
    mayQuit = true;
    Send({.type = SDL_QUIT});
    Frame();
    EXPECT_TRUE(Application::Quitting());
}

TEST_F(DevicesTest, APadPluggedInPlaysAndPulledOutLetsGo) {
    int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                          SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    Frame();
    ASSERT_NE(Input::Gamepad(), nullptr);
    SDL_Joystick* stick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));

    SDL_JoystickSetVirtualButton(stick, SDL_CONTROLLER_BUTTON_A, 1);
    SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_LEFTY, -32768); // pushed forwards
    SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_RIGHTX, 2000);  // doesn't quite rest in the middle
    Frame();
    const Gamepad& pad = *Input::Gamepad();
    EXPECT_TRUE(pad[PadButton::South].Pressed());
    EXPECT_EQ(pad.leftStick, Vec2(0, 1));
    EXPECT_EQ(pad.rightStick, Vec2(0));

    int removals = 0;
    Input::GamepadChanged().Add(
        [&](const Gamepad&, DeviceChange change) { removals += change == DeviceChange::Removed; });
    SDL_JoystickDetachVirtual(index);
    Frame();
    EXPECT_EQ(removals, 1);
    EXPECT_EQ(Input::Gamepad(), nullptr);
}

TEST_F(DevicesTest, TheRightStickOfAnUnknownPadIsNoPairOfHeldTriggers) {
    // What SDL guesses for such pads, up to version 2.26 and since then, and the button of the right trigger
    const std::pair<const char*, Uint16> guesses[] = {
        {"back:b10,rightshoulder:b7,leftx:a0,lefty:a1,lefttrigger:a2,righttrigger:a3,", 9},
        {"back:b8,rightshoulder:b5,leftx:a0,lefty:a1,rightx:a2,righty:a3,lefttrigger:a2,righttrigger:a3,", 7},
    };
    static int index;
    static constexpr auto joystick = [] {
        return SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));
    };
    for (auto [guess, rightTrigger] : guesses) {
        SDL_VirtualJoystickDesc unknown{.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION,
                                        .naxes = 6,
                                        .nbuttons = 12,
                                        .vendor_id = 1,
                                        .product_id = rightTrigger};
        unknown.Update = [](void*) { // the last two axes are triggers, which rest at their ends
            for (int axis : {4, 5}) {
                if (SDL_JoystickGetAxis(joystick(), axis) == 0)
                    SDL_JoystickSetVirtualAxis(joystick(), axis, -32768);
            }
        };
        index = SDL_JoystickAttachVirtualEx(&unknown);
        ASSERT_GE(index, 0) << SDL_GetError();
        char guid[33];
        SDL_JoystickGetGUIDString(SDL_JoystickGetDeviceGUID(index), guid, sizeof guid);
        SDL_JoystickDetachVirtual(index);
        SDL_GameControllerAddMapping((std::string(guid) + ",Unknown,a:b0," + guess).c_str());
        index = SDL_JoystickAttachVirtualEx(&unknown);
        Frame();
        const Gamepad* pad = Input::Gamepad();
        ASSERT_NE(pad, nullptr);
        SDL_JoystickSetVirtualAxis(joystick(), 2, 1000); // doesn't quite rest in the middle
        Frame();
        EXPECT_EQ(pad->leftTrigger, 0);
        SDL_JoystickSetVirtualAxis(joystick(), 2, 32767);
        SDL_JoystickSetVirtualButton(joystick(), rightTrigger, 1);
        Frame();
        EXPECT_EQ(pad->leftTrigger, 0);
        EXPECT_EQ(pad->rightStick, Vec2(1, 0));
        EXPECT_EQ(pad->rightTrigger, 1);
        SDL_JoystickSetVirtualAxis(joystick(), 5, 32767);
        Frame();
        EXPECT_EQ(pad->leftTrigger, 1);
        SDL_JoystickDetachVirtual(index);
        Frame();
    }
}

TEST_F(DevicesTest, TheSystemsCursorFollows) {
    Cursor::Set({CursorLock::Locked, false});
    Frame();
    EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_DISABLE);
    Cursor::Set({});
    Frame();
    EXPECT_EQ(SDL_ShowCursor(SDL_QUERY), SDL_ENABLE);
    Frame();
    EXPECT_EQ(Input::Mouse().movement, Vec2(0)); // releasing the mouse must not count as movement
}

TEST(Platform, AnswersWithoutAWindow) {
    Platform::SetClipboard("ABC234");
    EXPECT_EQ(Platform::Clipboard(), "ABC234");
    LogCapture log;
    EXPECT_TRUE(Platform::OpenAddress("https://example.org/a?b=c"));
    EXPECT_FALSE(Platform::OpenAddress("file:///etc/passwd"));
    EXPECT_FALSE(Platform::OpenAddress("-option"));
    EXPECT_TRUE(log.Contains("https://example.org/a?b=c"));
}

TEST(Platform, KnowsTheMachine) {
    ApplicationFacts before = Application::Facts();
    char program[] = "vael", option[] = "-vaelbench", value[] = "folder";
    char* arguments[] = {program, option, value};
    Platform::FillFacts(3, arguments);
    EXPECT_EQ(*Application::Argument("-vaelbench"), "folder");
    EXPECT_GE(Application::Facts().processorCount, 1);
    EXPECT_GT(Application::Facts().systemMemoryMegabytes, 100);
    EXPECT_FALSE(Application::Facts().systemLanguage.empty());
    Application::Facts() = before;
}

} // namespace
} // namespace engine
