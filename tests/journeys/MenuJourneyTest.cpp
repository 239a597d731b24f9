#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/ui/Button.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Text.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/VaelStudioIntro.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "world/save/VaelSaveSlots.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

/// A player before the main menu, with a keyboard and nothing else.
class MenuJourneyTest : public testing::Test {
protected:
    MenuJourneyTest() {
        TestGame::StartFresh();
        Scenes::UnloadAll();
        files::Delete(VaelSaveSlots::Folder());
        VaelSaveSlots::SetActive(1);
        Input::Reset();
        VaelStudioIntro::Play(VaelSession::MenuScene);
        Until([] { return !VaelSession::Covered(); });
        Frames(30);
    }
    ~MenuJourneyTest() override {
        Scenes::UnloadAll();
        VaelLoc::Choose("");
        Application::Reset();
        ResetServices();
    }

    void Frames(int count) {
        for (int i = 0; i < count; i++) Frame::Run(1 / 60.0), AfterFirstScene();
    }
    void Tap(Key key) { Input::Tap(key), Frames(15); }
    /// Loading waits for workers, which take no game time.
    template <class F> bool Until(F&& holds, double seconds = 60) {
        for (Stopwatch patience; !holds(); usleep(500)) {
            if (patience.Milliseconds() > 1000 * seconds) return false;
            Frames(1);
        }
        return true;
    }
    /// Chooses a line of the topmost menu by its words.
    void Choose(const char* english) {
        std::string_view words = VaelLoc::T(english);
        for (int i = 0; i < 8; i++) Tap(Key::Up);
        for (int i = 0; i < 10; i++) {
            SceneObject* selected = EventSystem::Selected();
            Text* text = selected ? selected->InChildren<Text>() : nullptr;
            if (text && text->GetText() == words) return Tap(Key::Enter);
            Tap(Key::Down);
        }
        FAIL() << "There is no " << words;
    }
    bool Playing() { return VaelSession::InGame() && !VaelSession::Covered(); }
    template <class T> static T* Top() { return dynamic_cast<T*>(Screen::Topmost()); }
};

TEST_F(MenuJourneyTest, AnEveningFromTheFirstPressToTheLast) {
    Choose("SETTINGS");
    Top<VaelSettingsScreen>()->ShowTab(VaelSettingsScreen::Tab::Language);
    Frames(2);
    for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false)) {
        if (text->GetText() == "Deutsch") text->Object().InParents<Button>()->Select();
    }
    Tap(Key::Enter);
    EXPECT_EQ(VaelLoc::Code(), "german");
    Tap(Key::Escape);
    EXPECT_FALSE(Top<VaelSettingsScreen>());

    Choose("START GAME"), Tap(Key::Enter);
    ASSERT_TRUE(Until([&] { return Playing(); }));
    Frames(2);
    auto* walker = FindFirst<VaelWalker>();
    ASSERT_TRUE(walker && walker->Grounded());
    EXPECT_FALSE(Screen::TakesAll());

    Tap(Key::Escape);
    ASSERT_TRUE(Top<VaelPauseMenu>());
    EXPECT_TRUE(Screen::TakesAll());
    Tap(Key::Escape);
    EXPECT_FALSE(Screen::Topmost());
    EXPECT_FALSE(Screen::TakesHands()) << "the same press has no other effect";

    // The window is closed, and he thinks better of it: the world is saved first in any case.
    Tap(Key::Escape);
    Choose("MAIN MENU");
    ASSERT_TRUE(Top<VaelSimpleDialog>());
    Tap(Key::Escape);
    ASSERT_TRUE(Top<VaelPauseMenu>());
    Choose("MAIN MENU");
    Tap(Key::Right), Tap(Key::Enter);
    ASSERT_TRUE(Until([&] { return VaelSession::InMenu() && !VaelSession::Covered(); }));
    EXPECT_FALSE(FindFirst<VaelWorld>());

    Frames(30);
    Application::Quit();
    EXPECT_TRUE(Application::Quitting()) << "in the menu there is nothing to save";
}

} // namespace
