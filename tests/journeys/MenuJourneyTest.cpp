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
#include "world/economy/WorldMoney.h"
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
    static VaelWalker& Player() { return *FindFirst<VaelWalker>(); }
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
    ASSERT_TRUE(Player().Grounded());
    EXPECT_FALSE(Screen::TakesAll());

    Tap(Key::Escape);
    ASSERT_TRUE(Top<VaelPauseMenu>());
    EXPECT_TRUE(Screen::TakesAll());
    Tap(Key::Escape);
    EXPECT_FALSE(Screen::Topmost());
    EXPECT_FALSE(Screen::TakesHands()) << "the same press has no other effect";

    // He earns something, walks away, and saves.
    Player().world->money.GrantPurchasedMoney(PlayerId::Host(), 750);
    Input::SetKey(Key::W, true), Frames(200), Input::SetKey(Key::W, false), Frames(60);
    DVec3 place = Player().Object().ExactPosition();
    Tap(Key::Escape);
    Choose("SAVE GAME");
    auto* menu = Top<VaelPauseMenu>();
    EXPECT_TRUE(Until([&] { return !menu->Saving(); }));
    Frames(20);

    // He thinks better of it once, and then leaves.
    Choose("MAIN MENU");
    ASSERT_TRUE(Top<VaelSimpleDialog>());
    Tap(Key::Escape);
    ASSERT_TRUE(Top<VaelPauseMenu>());
    Choose("MAIN MENU");
    Tap(Key::Right), Tap(Key::Enter);
    ASSERT_TRUE(Until([&] { return VaelSession::InMenu() && !VaelSession::Covered(); }));
    Frames(30);
    EXPECT_FALSE(FindFirst<VaelWorld>());

    Tap(Key::Enter); // "continue" stands first
    ASSERT_TRUE(Until([&] { return Playing(); }));
    Frames(60);
    EXPECT_EQ(Player().world->money.Balance(), 750);
    EXPECT_LT(Distance(Player().Object().ExactPosition(), place), 1);

    // Closing the window saves, and then ends the game.
    Application::Quit();
    EXPECT_TRUE(Until([] { return Application::Quitting(); }));
}

} // namespace
