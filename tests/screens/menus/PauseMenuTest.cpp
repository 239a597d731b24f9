#include "TestGame.h"
#include "screens/menus/VaelPauseMenu.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"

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
