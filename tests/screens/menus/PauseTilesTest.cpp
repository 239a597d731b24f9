#include "TestGame.h"
#include "engine/platform/Window.h"
#include "engine/ui/Text.h"
#include "screens/TestTheme.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldScores.h"

#include <gtest/gtest.h>

namespace {

/// The running game with a theme that gives the pause menu tiles.
class PauseTilesTest : public testing::Test {
protected:
    PauseTilesTest() {
        VaelUiTheme theme;
        theme.pauseTiles = true;
        UseTheme(theme);
        Window::SetSize({1920, 1080});
        game.Restart();
        game.Seconds(0.5);
    }
    ~PauseTilesTest() override {
        while (Screen* top = Screen::Topmost()) top->Close();
        UseTheme({});
        game.Restart();
    }

    void Tap(Key key) {
        Input::Tap(key);
        game.Frames(15);
    }
    static Text* Find(std::string_view words) {
        for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false))
            if (text->Running() && text->GetText() == words) return text;
        return nullptr;
    }
    static Vec2 Place(std::string_view words) {
        Text* text = Find(words);
        if (!text) throw std::runtime_error("There is no " + std::string(words));
        return text->GetElement().ToScreen(text->GetElement().Rect().Centre());
    }
    template <class T> static bool OnTop() { return dynamic_cast<T*>(Screen::Topmost()); }

    TestGame game{true};
};

TEST_F(PauseTilesTest, PointerAndKeysPressThem) {
    Tap(Key::Escape);
    ASSERT_TRUE(OnTop<VaelPauseMenu>());
    game.Seconds(0.5);
    EXPECT_FALSE(Find("Invite friends to your crew")) << "he is offline";
    EXPECT_EQ(Place("SAVE GAME") - Place("SETTINGS"), Vec2(422, 0)) << "no gap is left";

    // Points at an empty part of the tile.
    Input::MoveMouse(Place("SETTINGS") + Vec2(120, 60), Vec2(5));
    game.Frames(2);
    game.Click();
    game.Frames(15);
    ASSERT_TRUE(OnTop<VaelSettingsScreen>());
    Tap(Key::Escape);
    ASSERT_TRUE(OnTop<VaelPauseMenu>());

    // The tiles that leave the game are in the next row.
    Tap(Key::Down);
    Tap(Key::Enter);
    EXPECT_TRUE(OnTop<VaelSimpleDialog>());
    Tap(Key::Escape);
    Tap(Key::Escape);
    EXPECT_FALSE(Screen::Topmost());
}

TEST_F(PauseTilesTest, SumUpTheShift) {
    game.World().money.SetTeamDollars(Decimal("1250.509"));
    game.World().scores.AddKilograms(game.Player().UpgradePlayer(), 1234.56);
    Tap(Key::Escape);
    EXPECT_TRUE(Find("$1,250.50")) << "never more than there is";
    EXPECT_TRUE(Find("1,234.6 kg"));
    // The length of the shift includes the time for loading, which differs.
    EXPECT_TRUE(Find("0m") || Find("1m") || Find("2m"));
}

} // namespace
