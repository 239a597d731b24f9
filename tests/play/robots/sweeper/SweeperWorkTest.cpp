#include "play/robots/sweeper/SweeperWork.h"
#include "RobotGame.h"
#include "engine/core/Time.h"
#include "play/robots/sweeper/VaelLaunches.h"
#include "play/robots/sweeper/VaelOrveltRig.h"
#include "rules/regions/VaelRegions.h"
#include "world/capsules/WorldCatchers.h"
#include "world/capsules/WorldDeposits.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"

namespace {

/// The game with a big sweeper that belongs to the player, on open ground.
struct SweeperGame : RobotGame {
    explicit SweeperGame(float away, bool fresh = false) : RobotGame(away, structure::BigSweeperDock, fresh) {
        token = World().strokes.Collected.Add([this](const ToolStroke& stroke, double kilograms) {
            if (stroke.shape.robot == dock) taken += kilograms;
        });
        MoonPlace aside = Beside(-16); // out of the sweeper's way
        Player().Place(DVec3(GroundAt(aside.position)) + DVec3(aside.up) * 1.2, aside.ahead, 0);
    }
    ~SweeperGame() { World().strokes.Collected.Remove(token); }

    /// A place this many metres to the right of the dock.
    MoonPlace Beside(float metres) const {
        const VaelDepotSnapshot& from = *World().structures.Find(dock);
        MoonPlace place(DVec3(from.position), World().structures.PoseOf(from).rotation * Forward);
        return place.MovedTo(place.Offset({metres, 0, 0}));
    }
    double Sold() const { return World().deposits.StoredStationKilograms(); }

    double taken = 0;
    EventToken token;
};

} // namespace

TEST(SweeperWork, ItCleansAndShootsItsDustHome) {
    SweeperGame game(300);
    StructureId catcher = game.Build(structure::CapsuleCatcher, game.Beside(40));
    double before = game.Sold();
    ASSERT_TRUE(game.Reaches(RobotGame::State::Cleaning, 90)) << game.Status().Text();
    ASSERT_TRUE(game.Reaches(RobotGame::State::Launching, 700)) << game.Status().Text() << " " << game.Held();
    ASSERT_TRUE(game.Until([&] { return FindFirst<VaelLaunches>()->Count() == 1; }, 20));
    ASSERT_TRUE(game.Until([&] { return game.Sold() > before; }, 60));
    EXPECT_NEAR(game.Held() + game.Sold() - before, game.taken, 1e-5) << "no gram is lost";
    EXPECT_TRUE(game.Reaches(RobotGame::State::Cleaning, 60)) << "it goes on where it was";
    EXPECT_EQ(game.Work().Recoveries(), 0);
    game.Remove(catcher);
}

TEST(SweeperWork, WithoutACatcherItWaitsAtHomeWithAFullBin) {
    SweeperGame game(300);
    game.World().storages.Add(StorageId::Robot(game.dock), 59.5);
    ASSERT_TRUE(game.Until([&] { return game.Status().Doing() == RobotStatus::Activity::NoCatcher; }, 200));
    StructureId catcher = game.Build(structure::CapsuleCatcher, game.Beside(40));
    ASSERT_TRUE(game.Until([&] { return game.Held() < 0.6; }, 60)) << "it shoots all of it";
    EXPECT_TRUE(game.Reaches(RobotGame::State::Cleaning, 90));
    game.Remove(catcher);
}

// The sweeper's map covers only a few hexes. To go farther, it plans its route one stretch at a time.
TEST(SweeperWork, ItGoesFarForDustAndComesHome) {
    // A fresh world isn't shared with other tests, whose robots need dust in the sections that are finished
    // here.
    SweeperGame game(300, true);
    WorldSections& sections = game.World().sections;
    Vec3 dock = game.World().structures.Find(game.dock)->position;
    const VaelRegions& regions = *sections.Regions();
    for (int hex = 0; hex < regions.Count(); hex++) {
        if (Distance(regions.Centers()[size_t(hex)], Normalize(dock)) * Length(dock) < 90)
            sections.Commit(hex, true);
    }
    ASSERT_TRUE(game.Reaches(RobotGame::State::Cleaning, 200)) << game.Status().Text();
    EXPECT_GT(game.Work().Drive().Away(dock), 70);
    game.World().storages.Add(StorageId::Robot(game.dock), 59.5);
    ASSERT_TRUE(game.Reaches(RobotGame::State::Entering, 300)) << game.Status().Text();
    ASSERT_TRUE(game.Until([&] { return game.Status().Doing() == RobotStatus::Activity::NoCatcher; }, 60));
    EXPECT_EQ(game.Work().Recoveries(), 0);
    EXPECT_LT(game.Work().Drive().Away(dock), 0.1f);
}

TEST(SweeperWork, WhoStandsOnAPadMovesWithIt) {
    SweeperGame game(300, true); // a fresh world: where other tests have swept, lanes are too short for this
    ASSERT_TRUE(game.Reaches(RobotGame::State::Cleaning, 90)) << game.Status().Text();
    game.Seconds(3);
    const auto& rig = *game.Robot().Object().Get<VaelOrveltRig>();
    const SceneObject& pad = *rig.pads[1];
    const RobotDrive& drive = game.Work().Drive();
    game.Player().Place(DVec3(pad.PointToWorld({0, rig.padHeight + 1.05f, -0.15f})), drive.Heading(), 0);
    ASSERT_TRUE(game.Until([&] { return game.Player().Grounded(); }, 3));
    game.Seconds(0.3);
    auto place = [&] { return pad.PointToLocal(Vec3(game.Position())); };
    Vec3 on = place(), from = drive.Position();
    EXPECT_NEAR(on.y, rig.padHeight + 1, 0.1f);
    float slipped = 0;
    bool drives = game.Until(
        [&] {
            slipped = std::max(slipped, Distance(place(), on));
            return Distance(from, drive.Position()) > 8;
        },
        30);
    EXPECT_TRUE(drives) << "it waits for its own rider: " << game.Status().Text() << " "
                        << Distance(from, drive.Position());
    EXPECT_LT(slipped, 0.25f);
    EXPECT_TRUE(game.Player().Grounded());

    game.Remove(game.dock);
    game.Seconds(3);
    EXPECT_TRUE(game.Player().Grounded()) << "its dock and it are taken down below the player";
    EXPECT_LT(Distance(Vec3(game.Position()), game.GroundAt(game.Position())), 1.3f);
}
