#include "TestGame.h"
#include "engine/core/Finally.h"
#include "engine/ui/Text.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"

#include <gtest/gtest.h>

TEST(VaelPauseMenu, ThePadsMenuButtonClosesWhatIsOpenAndElseOpensIt) {
    TestGame game{true};
    auto press = [&] {
        game.Pad(GamepadState().Press(engine::PadButton::Start));
        game.Frames(5);
        game.Pad({});
        game.Seconds(0.5);
    };
    press();
    EXPECT_TRUE(VaelPauseMenu::AnyOpen());
    press();
    EXPECT_FALSE(Screen::Topmost());
    game.Player().Object().GetOrAdd<VaelHowToPlay>().Open();
    game.Frames(5);
    press();
    EXPECT_FALSE(Screen::Topmost());
}

TEST(VaelPauseMenu, PlayersWhoBeganAloneCanLetFriendsIn) {
    TestGame game{true};
    VaelOnline::GoOnline();
    Finally offline([] {
        VaelOnline::ResetState();
        VaelLobby::ResetState();
    });
    ASSERT_TRUE(game.Await(VaelOnline::Initialized));
    game.Press(Key::Escape);
    game.Seconds(0.5);
    for (int row = 0; row < 3; row++) game.Press(Key::Down);
    game.Press(Key::Enter);
    EXPECT_TRUE(game.Await(VaelLobby::InLobby)) << VaelLobby::Status();
    EXPECT_TRUE(VaelLobby::ShiftStarted()) << "friends would wait in the menu";
    Screen::Topmost()->Close();
}

TEST(VaelPauseMenu, ADoubleClickOnSettingsOnlyOpensThem) {
    TestGame game{true};
    auto& settings = game.Player().Object().GetOrAdd<VaelSettingsScreen>();
    settings.OpenAt(VaelSettingsScreen::Tab::Language); // a language would be under the pointer
    settings.Close();
    game.Seconds(0.5);
    game.Press(Key::Escape);
    game.Seconds(0.5);
    for (Text* text : Screen::Topmost()->Object().AllInChildren<Text>(false)) {
        if (text->GetText() != "SETTINGS") continue;
        engine::Rect line = text->GetElement().Rect(); // the word is at its left end
        Input::MoveMouse(text->GetElement().ToScreen({line.x + 60, line.Centre().y}), Vec2(5));
    }
    game.Frames(2);
    game.Click();
    game.Seconds(0.1);
    game.Click();
    game.Seconds(0.1);
    EXPECT_EQ(Screen::Topmost(), &settings);
    EXPECT_EQ(settings.Current(), VaelSettingsScreen::Tab::Audio);
    settings.Close();
    Screen::Topmost()->Close();
}
