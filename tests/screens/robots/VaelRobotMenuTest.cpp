#include "screens/robots/VaelRobotMenu.h"
#include "Readable.h"
#include "RobotGame.h"
#include "play/building/tool/RemovalTool.h"

namespace {

struct RobotMenuGame : RobotGame {
    RobotMenuGame() : RobotGame(300) {
        MoonPlace before = Player().Where();
        before = before.MovedTo(before.Offset({0.9f, 0, 3.4f}));
        Player().Place(DVec3(GroundAt(before.position)) + DVec3(before.up) * 1.1, before.ahead, 0);
        Land();
        Vec3 there = World().structures.Find(dock)->position;
        Player().LookAt(DVec3(there + before.up * 0.9f + before.ahead * 0.8f)); // at the dock's dust store
        Frames(3);
    }
    VaelRobotMenu* Menu() const { return Player().Object().Get<VaelRobotMenu>(); }
    bool Says(std::string_view text) const {
        auto texts = readable::TextsOf(*Player().Object().FindDeep("VaelRobotMenu"));
        return std::ranges::any_of(texts, [&](auto* one) { return one->GetText() == text; });
    }
};

} // namespace

TEST(VaelRobotMenu, ThePlayerSwitchesTheirRobotAtItsDock) {
    RobotMenuGame game;
    game.Press(Key::E);
    ASSERT_TRUE(game.Menu() && game.Menu()->IsOpen());
    ASSERT_TRUE(game.Reaches(RobotStatus::State::Cleaning, 30));
    game.Seconds(1);
    EXPECT_TRUE(game.Says("CLEANING"));
    EXPECT_TRUE(game.Says("ROBOT VACUUM DOCK"));
    game.Press(Key::Enter);
    EXPECT_FALSE(game.World().robots.RobotOn(game.dock));
    game.Seconds(1);
    EXPECT_TRUE(game.Says("HEADING HOME"));
    game.Press(Key::KeypadEnter);
    EXPECT_TRUE(game.World().robots.RobotOn(game.dock));
    game.Press(Key::E);
    EXPECT_FALSE(game.Menu()->IsOpen());
}

TEST(VaelRobotMenu, ClosesWithItsDock) {
    RobotMenuGame game;
    game.Press(Key::E);
    ASSERT_TRUE(game.Menu() && game.Menu()->IsOpen());
    game.Remove(game.dock);
    game.Frames(3);
    EXPECT_FALSE(game.Menu()->IsOpen());
}

// Players can use a robot in place of its dock, wherever it is: E opens the dock's screen, and the building
// tool removes both.
TEST(VaelRobotMenu, ARobotStandsForItsDock) {
    RobotMenuGame game;
    ASSERT_TRUE(game.Reaches(RobotStatus::State::Cleaning, 60));
    game.Seconds(15);
    const RobotDrive& drive = game.Work().Drive();
    MoonPlace behind(drive.ExactPosition(), drive.Heading());
    behind = behind.MovedTo(behind.Offset({0, 0, -1.6f}));
    game.Player().Place(DVec3(game.GroundAt(behind.position)) + DVec3(behind.up) * 1.05, behind.ahead, 0);
    game.Frames(10);
    game.Player().LookAt(game.Robot().Object().ExactPosition() + DVec3(behind.up) * 0.15);
    game.Frames(2);
    EXPECT_EQ(RemovalTool::LookAt(game.Player()).structure, game.dock);
    game.Press(Key::E);
    ASSERT_TRUE(game.Menu() && game.Menu()->IsOpen());
    EXPECT_EQ(game.Menu()->dock, game.dock);
    game.Menu()->Close();
}
