#include "play/crew/VaelRemotePlayer.h"
#include "TestGame.h"
#include "engine/core/Time.h"
#include "play/player/body/VaelPlayerVisual.h"

#include <gtest/gtest.h>

// A crewmate's computer sends the tool in their hand even while it is still loading the world.
TEST(VaelRemotePlayer, ComesWithTheToolInTheirHand) {
    TestGame game;
    auto& crewmate = VaelRemotePlayer::Spawn(game.World(), 77);
    CrewPose pose;
    pose.position = Vec3(game.Position());
    pose.tool = "household_broom";
    crewmate.Receive(pose, Time::Unscaled());
    EXPECT_FALSE(crewmate.Object().ActiveSelf());
    pose.sections = 0;
    crewmate.Receive(pose, Time::Unscaled());
    const ToolPtr& tool = crewmate.Object().Get<VaelPlayerVisual>()->state.tool;
    EXPECT_EQ(tool ? tool->toolId : "", pose.tool);
    crewmate.Object().Destroy();
}
