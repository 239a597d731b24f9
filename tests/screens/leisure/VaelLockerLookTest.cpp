#include "TestGame.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "screens/leisure/VaelLockerLookUI.h"

#include <gtest/gtest.h>

TEST(VaelLockerLook, TabGoesRoundItsControls) {
    TestGame game;
    auto& screen = game.Player().Object().GetOrAdd<VaelLockerLookUI>();
    screen.Open();
    game.Seconds(0.5);
    std::vector<Selectable*> controls = screen.Object().AllInChildren<Selectable>(false);
    ASSERT_GT(controls.size(), 2u);
    auto selects = [&](const Selectable* control) {
        game.Press(Key::Tab);
        return EventSystem::Selected() == &control->Object();
    };
    EXPECT_TRUE(selects(controls[0]));
    EXPECT_TRUE(selects(controls[1]));
    game.Hold(Key::LeftShift);
    EXPECT_TRUE(selects(controls[0]));
    EXPECT_TRUE(selects(controls.back()));
    game.LetGo(Key::LeftShift);
    screen.Close();
}
