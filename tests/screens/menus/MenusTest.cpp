#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Date.h"
#include "engine/core/Files.h"
#include "engine/core/Finally.h"
#include "engine/core/Preferences.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Window.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Text.h"
#include "screens/menus/AstronautScreen.h"
#include "screens/menus/CrewCodeScreen.h"
#include "screens/menus/StartScreen.h"
#include "screens/menus/settings/KeyGuideScreen.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/VaelSaveSlots.h"

#include <gtest/gtest.h>

namespace {

using Tab = VaelSettingsScreen::Tab;

/// The main menu as a player sees it, but without a window.
class MenusTest : public testing::Test {
protected:
    MenusTest() {
        TestGame::StartFresh();
        // The previous test may still be saving.
        Scenes::UnloadAll();
        VaelProgressStore::FinishAll();
        files::Delete(VaelSaveSlots::Folder());
        VaelSaveSlots::SetActive(1);
        Window::SetSize({1920, 1080});
        Input::Reset();
        Input::MoveMouse({1900, 20}, {0, 0});
        Scenes::LoadNow(VaelSession::MenuScene);
        Seconds(0.5);
    }
    ~MenusTest() override {
        Scenes::UnloadAll();
        Input::Reset();
        files::Delete(VaelSaveSlots::Folder());
    }

    void Run(int frames = 1) {
        for (int i = 0; i < frames; i++) Frame::Run(1 / 60.0);
    }
    void Seconds(double seconds) { Run(int(seconds * 60 + 0.5)); }
    void Tap(Key key) {
        Input::Tap(key);
        Run(15);
    }
    void Button(PadButton button) {
        if (!pad) pad = Input::AddGamepad("Test pad", "Xbox");
        Input::SetGamepad(pad, GamepadState().Press(button));
        Run();
        Input::SetGamepad(pad, {});
        Run(15);
    }

    /// The texts that can be read on the topmost screen.
    static std::vector<Text*> Texts() {
        std::vector<Text*> texts;
        for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false)) {
            if (text->Running() && !text->GetText().empty() && text->GetColour().a > 0) texts.push_back(text);
        }
        return texts;
    }
    static Text* Find(std::string_view words) {
        Text* found = nullptr; // pages are stacked: the last one is on top
        for (Text* text : Texts()) found = text->GetText() == words ? text : found;
        return found;
    }
    void Click(std::string_view words) {
        Text* text = Find(words);
        ASSERT_TRUE(text) << words;
        Element& element = text->GetElement();
        Vec2 place = element.ToScreen(element.Rect().Centre());
        Input::MoveMouse(place, Vec2(5));
        Run(2);
        Input::SetMouseButton(MouseButton::Left, true);
        Run();
        Input::SetMouseButton(MouseButton::Left, false);
        Run(15);
    }
    template <class T> static T* Top() { return dynamic_cast<T*>(Screen::Topmost()); }

    int pad = 0;
};

TEST_F(MenusTest, ANewPlayerStartsAShiftWithTwoPresses) {
    std::string loading;
    VaelSession::LoadingStarted().Add([&](std::string_view scene) { loading = scene; });
    VaelNewHire::Skip(2);
    Tap(Key::Enter);
    ASSERT_TRUE(Top<StartScreen>());
    Tap(Key::Down);
    Tap(Key::Down);
    Tap(Key::Up);
    Tap(Key::Enter);
    EXPECT_EQ(loading, VaelSession::GameScene);
    EXPECT_EQ(VaelSaveSlots::Active(), 2);
}

TEST_F(MenusTest, WhoeverMissesPlayAndClicksAgainDeletesNoWorld) {
    VaelSaveSlots::Record(1, {});
    Tap(Key::Enter);
    Element& play = Find("PLAY")->GetElement();
    Vec2 place = play.ToScreen(play.Rect().Centre());
    Click("DELETE");
    Input::MoveMouse(place, Vec2(5));
    Run(2);
    for (int click = 0; click < 2; click++) { // many people double-click everything
        Input::Click();
        Run(20);
    }
    EXPECT_TRUE(VaelSaveSlots::Used(1));
    Seconds(1);
    Click("DELETE");
    EXPECT_FALSE(VaelSaveSlots::Used(1));
}

TEST_F(MenusTest, OnlyACopiedCodeIsOffered) {
    auto offers = [&](const char* copied) {
        Platform::SetClipboard(copied);
        Screen::Topmost()->Object().GetOrAdd<CrewCodeScreen>().Open();
        Run(15);
        bool empty = Find("_ _ _ _ _ _");
        Screen::Topmost()->Close();
        Run(15);
        return !empty;
    };
    EXPECT_TRUE(offers("Join my Halvane crew! Code: 5MHMDM"));
    EXPECT_TRUE(offers(" 5mhmdm\n"));
    EXPECT_FALSE(offers("Tr0ub4dor&3")) << "a stream's viewers would read half a password";
    Platform::SetClipboard("");
}

TEST_F(MenusTest, APadJoinsWithTheCodeThatWasTyped) {
    Platform::SetClipboard("seeyou"); // offered as a code
    Screen::Topmost()->Object().GetOrAdd<CrewCodeScreen>().Open();
    Run(15);
    Platform::SetClipboard("");
    // A space presses JOIN, and must not change the code.
    Input::TypeText(" ");
    Run(15);
    EXPECT_TRUE(Find("S E E Y O U"));
    Input::TypeText("5MHMDM");
    Run(15);
    EXPECT_TRUE(Find("5 M H M D M"));
    ASSERT_TRUE(Find("JOIN") && EventSystem::Selected());
    EXPECT_TRUE(Find("JOIN")->Object().IsUnder(*EventSystem::Selected()));
}

TEST_F(MenusTest, AFingerWritesACode) {
    Application::Facts().edition = Edition::Mobile;
    Finally leave([] { Application::Facts().edition = Edition::Desktop; });
    Screen::Topmost()->Object().GetOrAdd<CrewCodeScreen>().Open();
    Run(15);
    for (const char* letter : {"V", "A", "←", "4"}) Click(letter);
    EXPECT_TRUE(Find("V 4 _ _ _ _"));
}

TEST_F(MenusTest, APadWritesACode) {
    Button(PadButton::Left);
    Screen::Topmost()->Object().GetOrAdd<CrewCodeScreen>().Open();
    Run(15);
    for (int i = 0; i < CrewCodeScreen::Length; i++) {
        ASSERT_TRUE(Top<CrewCodeScreen>()) << i;
        // Until a letter is chosen, this button does nothing.
        Button(PadButton::South);
        Button(PadButton::Up);
        Button(PadButton::West); // there is nothing to paste
        Button(PadButton::South);
    }
    EXPECT_FALSE(Top<CrewCodeScreen>());
    EXPECT_FALSE(Input::TypingCode()) << "chat wants whole texts";
}

// While the game still looks for a friend's crew, which may take seconds in a home network, the player starts
// a game of their own. Friends must be able to join it.
TEST_F(MenusTest, WhoStartsAGameNoLongerWaitsToJoinOne) {
    VaelOnline::GoOnline();
    Finally offline([] {
        VaelOnline::ResetState();
        VaelLobby::ResetState();
        Preferences::Delete("Halvane.StartPrivacy_Explicit");
    });
    Run(2);
    VaelLobby::Join("AAAAAA");
    Tap(Key::Enter);
    ASSERT_TRUE(Top<StartScreen>());
    Tap(Key::Q); // friends can join with a code
    Tap(Key::Enter);
    ASSERT_TRUE(VaelNewHire::Active());
    EXPECT_FALSE(VaelLobby::Busy()) << "joining now would get in the way of the contract";
    VaelNewHire::Dismiss();
    VaelNewHire::Skip(1);
    Run(60);
    Tap(Key::Enter);
    for (Stopwatch patience; !VaelSession::Loading() && patience.Milliseconds() < 10'000;) Run();
    EXPECT_TRUE(VaelLobby::IsHost());
}

TEST_F(MenusTest, QuickTapsCountThoughFramesAreLong) {
    auto slowly = [](Key key) {
        Input::Tap(key);
        Frame::Run(0.25);
    };
    // Opens the settings.
    slowly(Key::Down);
    slowly(Key::Enter);
    ASSERT_TRUE(Top<VaelSettingsScreen>());
    slowly(Key::E);
    slowly(Key::E);
    EXPECT_EQ(Top<VaelSettingsScreen>()->Current(), Tab::Graphics);
    slowly(Key::Escape);
    EXPECT_FALSE(Top<VaelSettingsScreen>());
}

TEST_F(MenusTest, AMessageAfterAQuestionHasOneAnswer) {
    Tap(Key::Escape);
    EXPECT_TRUE(Find("QUIT GAME"));
    Tap(Key::Escape);
    auto& menu = Screen::Topmost()->Object();
    menu.Get<VaelSimpleDialog>()->Show({.question = "Over", .cancel = "CLOSE"});
    Run(15);
    EXPECT_TRUE(Find("CLOSE"));
    EXPECT_EQ(std::ranges::count_if(Texts(), [](Text* text) { return text->GetText() == "QUIT GAME"; }), 1)
        << "only the menu's own row";

    auto& dialog = *menu.Get<VaelSimpleDialog>();
    dialog.Show({.question = "Sure?", .accept = "DELETE", .cancel = "KEEP", .yes = [&] {
                     dialog.Show({.question = "It can't be deleted", .cancel = "OK"});
                 }});
    Run(15);
    Click("DELETE");
    EXPECT_TRUE(dialog.IsOpen() && Find("OK")) << "what an answer says is heard";
}

TEST_F(MenusTest, AMouseThatRestsChoosesNoSlot) {
    VaelNewHire::Skip(1);
    // When the list of slots opens, the fifth one is under the pointer.
    Input::MoveMouse({750, 557}, {5, 5});
    Seconds(0.5);
    Tap(Key::Enter);
    Seconds(1);
    Tap(Key::Enter);
    EXPECT_TRUE(VaelSession::Loading());
    EXPECT_EQ(VaelSaveSlots::Active(), 1);
}

TEST_F(MenusTest, ADoubleClickOnStartGameChoosesNoSlot) {
    VaelNewHire::Skip(1);
    Click("START GAME");
    Input::SetMouseButton(MouseButton::Left, true); // the third slot is now under the pointer
    Run();
    Input::SetMouseButton(MouseButton::Left, false);
    Run(30);
    Click("PLAY");
    EXPECT_TRUE(VaelSession::Loading());
    EXPECT_EQ(VaelSaveSlots::Active(), 1);
}

TEST_F(MenusTest, ADoubleClickOnTheLookLeavesItOpen) {
    Click("YOUR ASTRONAUT");
    Input::Click(); // now hits the free space next to the band
    Run(30);
    EXPECT_TRUE(Top<AstronautScreen>());
    Input::Click();
    Run(30);
    EXPECT_FALSE(Top<AstronautScreen>()) << "a single click there leads back";
}

TEST_F(MenusTest, EnterPlaysTheSlotUnderAMouseThatMoved) {
    VaelNewHire::Skip(5);
    Tap(Key::Enter);
    Seconds(1);
    Input::MoveMouse({750, 557}, {5, 5});
    Run(2);
    Tap(Key::Enter);
    EXPECT_TRUE(VaelSession::Loading());
    EXPECT_EQ(VaelSaveSlots::Active(), 5);
}

TEST_F(MenusTest, WhoHasPlayedGoesOnWithOne) {
    VaelSaveSlots::Record(VaelSaveSlots::Active(), {.dollars = 1234.5, .regions = 3, .playSeconds = 3700});
    Scenes::LoadNow(VaelSession::MenuScene);
    Seconds(0.5);
    EXPECT_TRUE(Find(StartScreen::SlotLine(1)));
    Button(PadButton::South);
    Button(PadButton::South);
    EXPECT_TRUE(VaelSession::Loading());
}

TEST_F(MenusTest, SettingsWorkWithKeysPadAndMouseAlone) {
    VaelUserSettings& settings = VaelUserSettings::Current();
    // JOIN GAME can't be selected while the game is offline, so this opens the settings.
    Tap(Key::Down);
    Tap(Key::Enter);
    ASSERT_TRUE(Top<VaelSettingsScreen>());
    Tap(Key::Down);
    Tap(Key::Left);
    EXPECT_FLOAT_EQ(settings.musicVolume, 0.45f);
    Tap(Key::Escape);
    Tap(Key::Escape);
    EXPECT_TRUE(Top<VaelSimpleDialog>()) << "he is asked before he quits";
    Tap(Key::Enter);
    EXPECT_FALSE(Top<VaelSimpleDialog>());
    EXPECT_FALSE(Application::Quitting());

    Button(PadButton::South);
    ASSERT_TRUE(Top<VaelSettingsScreen>());
    Button(PadButton::RightShoulder);
    Button(PadButton::RightShoulder);
    EXPECT_EQ(Top<VaelSettingsScreen>()->Current(), Tab::Graphics);
    int preset = settings.graphicsPreset;
    Button(PadButton::Right);
    EXPECT_EQ(settings.graphicsPreset, preset + 1);
    Button(PadButton::East);
    EXPECT_FALSE(Top<VaelSettingsScreen>());

    Seconds(1); // until the mouse may take over from the gamepad
    Click("SETTINGS");
    Click("CONTROLS");
    Click("Show frame rate");
    EXPECT_TRUE(settings.showFps);
    Seconds(0.6);
    VaelUserSettings::ResetCache();
    EXPECT_TRUE(VaelUserSettings::Current().showFps) << "it is kept by itself";
    Click("BACK");
    EXPECT_TRUE(Find("QUIT GAME"));
}

TEST_F(MenusTest, AnUnusableWindowGoesBackByItself) {
    Tap(Key::Down);
    Tap(Key::Enter);
    auto* screen = Top<VaelSettingsScreen>();
    Tap(Key::E);
    for (int i = 0; i < 6; i++) Tap(Key::Down);
    EXPECT_TRUE(Find("APPLY DISPLAY")->Object().IsUnder(*EventSystem::Selected())) << "not the defaults";
    screen->ApplyDisplay(800, 600, 0);
    Run(15);
    EXPECT_EQ(Window::Size(), IVec2(800, 600));
    EXPECT_TRUE(Find("Keep this display mode?\nReverting in 15 seconds."));
    Seconds(15.2);
    EXPECT_EQ(Window::Size(), IVec2(1920, 1080));
    EXPECT_FALSE(Top<VaelSimpleDialog>());

    screen->ApplyDisplay(800, 600, 0);
    Run(15);
    Tap(Key::Right);
    Tap(Key::Enter);
    Seconds(16);
    EXPECT_EQ(Window::Size(), IVec2(800, 600));
    EXPECT_EQ(VaelUserSettings::Current().displayWidth, 800);
}

TEST_F(MenusTest, AWorldIsDeletedOnlyOnRequest) {
    VaelSaveSlots::Record(VaelSaveSlots::Active(), {.dollars = 5, .regions = 1, .playSeconds = 60});
    Tap(Key::Enter);
    Tap(Key::Delete);
    Tap(Key::Enter);
    EXPECT_TRUE(VaelSaveSlots::Used(1)) << "the first answer keeps it";
    Tap(Key::Delete);
    Tap(Key::Right);
    Tap(Key::Enter);
    EXPECT_FALSE(VaelSaveSlots::Used(1));
    EXPECT_TRUE(Top<StartScreen>());
}

bool Overlap(const Rect& a, const Rect& b) {
    constexpr float Touch = 1; // pixels by which two texts may overlap
    return a.x + Touch < b.Right() && b.x + Touch < a.Right() && a.y + Touch < b.Top() &&
           b.y + Touch < a.Top();
}

TEST_F(MenusTest, NoTextIsCutOrCoversAnotherInAnyLanguage) {
    VaelSaveSlots::Record(
        VaelSaveSlots::Active(),
        {.lastPlayedTicks = UtcTicks(), .dollars = 123456.5, .regions = 1234, .playSeconds = 360000});
    std::string key = Application::Facts().dataFolder + "/device.key";
    // With a damaged key, the main menu shows a long message.
    files::WriteText(key, "damaged");
    VaelOnline::GoOnline();
    Finally mended([&] {
        files::Delete(key);
        VaelOnline::ResetState();
    });
    SceneObject& menu = Screen::Topmost()->Object();
    auto check = [&](const char* page) {
        Run(20);
        std::vector<std::pair<std::string, Rect>> seen;
        for (Text* text : Texts()) {
            const Element& element = text->GetElement();
            if (&element.GetCanvas()->Root() != &Texts().back()->GetElement().GetCanvas()->Root()) continue;
            Rect box = element.Rect(), ink = text->Layout().ink;
            Vec2 low = element.ToScreen({box.x + ink.x, box.Top() + ink.y}),
                 high = element.ToScreen({box.x + ink.Right(), box.Top() + ink.Top()});
            Rect place{low.x, low.y, high.x - low.x, high.y - low.y};
            std::string where = std::string(VaelLoc::Code()) + ", " + page + ": " + text->GetText();
            EXPECT_FALSE(text->Layout().cut) << where;
            for (auto& [other, taken] : seen)
                EXPECT_FALSE(Overlap(place, taken)) << where << " and " << other;
            seen.emplace_back(text->GetText(), place);
        }
        EXPECT_GT(seen.size(), 3u) << page;
    };
    for (const VaelLoc::Language& language : VaelLoc::Languages) {
        VaelLoc::Choose(language.code);
        check("home");
        menu.GetOrAdd<StartScreen>().Open();
        check("start");
        Screen::Topmost()->Close();
        auto& settings = menu.GetOrAdd<VaelSettingsScreen>();
        settings.OpenAt(Tab::Audio);
        for (Tab tab : {Tab::Audio, Tab::Video, Tab::Graphics, Tab::Controls, Tab::Language}) {
            settings.ShowTab(tab);
            check("settings");
        }
        menu.GetOrAdd<KeyGuideScreen>().Open();
        check("keys");
        Screen::Topmost()->Close();
        Screen::Topmost()->Close();
    }
}

TEST(CrewCodeTest, OnlyWhatMayBeACodeIsTaken) {
    EXPECT_EQ(CrewCodeScreen::CleanCode("  ab-c 2é3x9 "), "ABC23X");
    EXPECT_EQ(CrewCodeScreen::CleanCode(""), "");
    EXPECT_EQ(CrewCodeScreen::FindCode("Join my Halvane crew! Code: 5MHMDM"), "5MHMDM");
    EXPECT_EQ(CrewCodeScreen::FindCode("加入我的 Halvane 小队！代码：5MHMDM"), "5MHMDM");
    EXPECT_EQ(CrewCodeScreen::FindCode("5mh-mdm"), "5MHMDM");
}

TEST(StartScreenTest, PlayTimeReadsLikeSpeech) {
    TestGame::StartFresh();
    EXPECT_EQ(StartScreen::PlayTime(59), "under a minute");
    EXPECT_EQ(StartScreen::PlayTime(3599), "59 min");
    EXPECT_EQ(StartScreen::PlayTime(61 * 60), "1 h 1 min");
}

} // namespace
