#include "tools/belt/VaelToolbelt.h"
#include "TestGame.h"
#include "tools/hand/VaelBrush.h"

#include <gtest/gtest.h>

TEST(VaelToolbelt, WarmingUpEndsWithTheSelectedToolInHand) {
    TestGame game;
    auto& belt = *game.Player().Object().Get<VaelToolbelt>();
    belt.WarmTools();
    EXPECT_TRUE(belt.WarmingTools());
    EXPECT_TRUE(game.Until([&] { return !belt.WarmingTools(); }, 1));
    EXPECT_EQ(game.Player().Object().Get<VaelBrush>()->EquippedDefinition(), belt.SelectedTool());
}
