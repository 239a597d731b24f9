#include "play/robots/VaelRobots.h"
#include "RobotGame.h"
#include "engine/core/Time.h"
#include "rules/regions/VaelRegions.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/crew/VaelCrew.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/vehicles/WorldVehicles.h"

using State = RobotStatus::State;

namespace {

/// Reads a protected member of `RobotWork`: where the lane begins that the robot is heading for.
struct LaneStart : RobotWork {
    static Vec2 OnMap(const RobotWork& work) { return (work.*&LaneStart::lane).from; }
    static Vec3 Of(const RobotWork& work) { return (work.*&LaneStart::PointAt)(OnMap(work)); }
};

} // namespace

TEST(VaelRobots, OneCleansBringsItsDustHomeAndGoesOn) {
    RobotGame game(400);
    double taken = 0;
    EventToken token = game.World().strokes.Collected.Add([&](const ToolStroke& stroke, double kilograms) {
        if (stroke.shape.robot == game.dock) taken += kilograms;
    });
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    ASSERT_TRUE(game.Reaches(State::Returning, 900));
    EXPECT_EQ(game.Status().reason, RobotStatus::Reason::BinFull);
    ASSERT_TRUE(game.Reaches(State::Unloading, 120));
    ASSERT_TRUE(game.Reaches(State::Leaving, 10));
    EXPECT_GT(game.World().storages.Kilograms(StorageId::RobotDock(game.dock)), 14);
    EXPECT_NEAR(game.Held(), taken, 1e-5) << "no gram is lost";
    EXPECT_EQ(game.Work().Recoveries(), 0);
    EXPECT_TRUE(game.Reaches(State::Cleaning, 120));
    game.World().strokes.Collected.Remove(token);
}

TEST(VaelRobots, SwitchedOffItComesHomeAndStays) {
    RobotGame game(300);
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    game.Seconds(5);
    WorldRobots& robots = game.World().robots;
    EXPECT_TRUE(robots.SetRobotOn(PlayerId::Host(), game.dock, false));
    game.Frames(2);
    EXPECT_EQ(game.Status().reason, RobotStatus::Reason::SwitchedOff);
    ASSERT_TRUE(game.Reaches(State::Turning, 60));
    auto& wheels = game.Robot().wheels;
    Quat left = wheels[0]->LocalRotation(), right = wheels[1]->LocalRotation();
    game.Frames(6);
    EXPECT_LT((Inverse(left) * wheels[0]->LocalRotation()).x *
                  (Inverse(right) * wheels[1]->LocalRotation()).x,
              -0.01f)
        << "on the spot its wheels roll opposite ways";
    ASSERT_TRUE(game.Until([&] { return game.Status().Doing() == RobotStatus::Activity::Off; }, 60));
    game.Seconds(5);
    EXPECT_TRUE(game.Status().Home());
    EXPECT_TRUE(robots.SetRobotOn(PlayerId::Host(), game.dock, true));
    game.Robots().Wake(game.dock);
    EXPECT_TRUE(game.Reaches(State::Leaving, 1));
}

TEST(VaelRobots, ARemovedDockTakesItsRobotWithIt) {
    RobotGame game(300);
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    Ref<SceneObject> robot(game.Robot().Object());
    game.Remove(game.dock);
    EXPECT_FALSE(game.Robots().Find(game.dock));
    EXPECT_TRUE(game.Until([&] { return !robot; }, 10)) << "it dissolves";
    EXPECT_FALSE(game.World().robots.Find(game.dock));
}

// If something or somebody is in a robot's way, the robot goes round it and then cleans the rest of its
// lanes.
TEST(VaelRobots, OneGoesRoundWhatStandsInItsLanes) {
    RobotGame game(300);
    // A pole is built 4 m ahead of the robot, and the player stands 3 m ahead and 3 m to the right of the
    // robot.
    const RobotDrive& drive = game.Work().Drive();
    Vec3 dock = game.World().structures.Find(game.dock)->position;
    ASSERT_TRUE(game.Until(
        [&] {
            bool drives = game.Status().state == State::Cleaning && drive.Speed() > 0.8f;
            return drives && Distance(drive.Position() + drive.Heading() * 4.0f, dock) > 8;
        },
        300));
    MoonPlace ahead(drive.ExactPosition(), drive.Heading());
    StructureId pole = game.Build(structure::SolarPost, ahead.MovedTo(ahead.Offset({0, 0, 4})));
    MoonPlace beside = ahead.MovedTo(ahead.Offset({3, 0, 3}));
    game.Player().Place(DVec3(game.GroundAt(beside.position)) + DVec3(beside.up) * 1.1, beside.ahead, 0);
    int row = game.Status().row;
    float nearest = 1e9f;
    bool goesOn = game.Until(
        [&] {
            nearest = std::min(nearest, drive.Away(game.World().structures.Find(pole)->position));
            return game.Status().row > row + 5;
        },
        400);
    EXPECT_TRUE(goesOn) << game.Status().Text();
    EXPECT_GT(nearest, 0.65f) << "it drove through the pole";
    EXPECT_EQ(game.Work().Recoveries(), 0);
    EXPECT_LT(Distance(Vec3(game.Position()), Vec3(beside.position)), 3) << "it pushed the player away";
    game.Remove(pole);
}

TEST(VaelRobots, ABigSweeperComesOutThoughSomethingStandsBeforeItsDock) {
    RobotGame game(300, structure::BigSweeperDock);
    const VaelDepotSnapshot& dock = *game.World().structures.Find(game.dock);
    MoonPlace place(DVec3(dock.position), game.World().structures.PoseOf(dock).rotation * Forward);
    game.Player().Teleport(place.Offset({20, 2, -10}));
    StructureId post = game.Build(structure::SolarPost, place.MovedTo(place.Offset({0, 0, 5})));
    auto away = [&] { return game.Work().Drive().Away(Vec3(place.position)) > 8; };
    EXPECT_TRUE(game.Until(away, 90)) << game.Status().Text();
    game.Remove(post);
}

// Belts usually lead away from a dock. The robot must know where it would hit one, even if that is only
// because the ground beside the belt is higher than the ground below it.
TEST(VaelRobots, OneKnowsWhereBeltsStandInItsWay) {
    RobotGame game(300);
    game.LayBelts(12);
    game.Seconds(1);
    constexpr float Wide = 0.43f, High = 0.1f; // half the size, in metres, of a box that fits into the robot
    VaelRobotDustMap& map = game.Work().Map();
    MoonPlace dock(DVec3(game.World().structures.Find(game.dock)->position), game.Work().Drive().Heading());
    int met = 0;
    for (float x = -20; x <= 20; x += 0.3f) {
        for (float ahead = 10; ahead <= 14; ahead += 0.3f) {
            Vec3 ground = game.GroundAt(dock.Offset({x, 0, ahead})), up = Normalize(ground);
            auto stands = [&](const Collider& collider) {
                return !collider.AttachedBody() && !game.World().ground.IsTerrainCollider(collider);
            };
            if (!Overlaps(QueryShape::Box(DVec3(ground + up * 0.18f), {Wide, High, Wide}, dock.Rotation()),
                          {}, stands))
                continue;
            met++;
            EXPECT_TRUE(map.Site().Taken(map.Plane().Flat(ground), 0.62f)) << x << " " << ahead;
        }
    }
    EXPECT_GT(met, 20);
}

// A long line of belts mustn't cut off the dust behind it, not even for the taller kind of robot.
TEST(VaelRobots, OneFindsItsWayUnderBelts) {
    RobotGame game(700, structure::RobotDockMk2); // where the ground is nearly level
    game.LayBelts(12);
    game.Seconds(1);
    const RobotSite& site = game.Work().Map().Site();
    auto taken = [&](Vec2 at) { return site.Taken(at, game.Robot().Radius()); };
    for (float x : {-20.0f, 0.0f, 20.0f}) EXPECT_FALSE(RobotWays().Find({x, 6}, {x, 18}, taken).empty()) << x;
}

// On a hillside, a robot must see from above and from below that it fits under a line of belts, but not
// through the supports.
TEST(VaelRobots, OneLooksForObstaclesAlongTheSlope) {
    RobotGame game(300);
    game.LayBelts(12);
    game.Seconds(1);
    const RobotHome& dock = game.Robot().Home();
    MoonPlace place(DVec3(dock.position), dock.Ahead());
    for (float side : {-1.0f, 1.0f}) {
        int free = 0;
        for (float x = 0; x < 6; x += 0.5f) {
            Vec3 normal, up = MoonPlace::UpAt(place.Offset({x, 0, 12 + 3 * side}));
            Vec3 here = game.World().ground.Bedrock(up, normal),
                 ahead = ProjectOnPlane(-side * place.ahead, up); // robots always steer level
            Quat tilted = Look(ProjectOnPlane(ahead, normal), normal);
            RobotHome start{dock.id, dock.owner, dock.spec, here, tilted};
            RobotDrive drive(game.World(), game.Robot(), start, game.Work().Map().Site());
            drive.Sense({}, true);
            free += !drive.Blocked(ahead, 3);
        }
        EXPECT_GT(free, 4) << side;
        EXPECT_LT(free, 12) << side;
    }
}

// Whatever is built near a dock, its robot looks at all belts there again. That must be quick.
TEST(VaelRobots, OneDoesntMeasureOldBeltsAgain) {
    RobotGame game(700, structure::RobotDockMk2, true); // in a new world, where no belts were measured yet
    VaelRobotDustMap& map = game.Work().Map();
    auto milliseconds = [&] {
        Stopwatch watch;
        map.Built();
        return watch.Milliseconds();
    };
    for (float ahead : {10.0f, 13.0f, 16.0f, 19.0f}) game.LayBelts(ahead);
    double first = milliseconds(), later = first;
    for (int i = 0; i < 5; i++) later = std::min(later, milliseconds());
    EXPECT_LT(later, first / 3);
}

// If somebody stands where a robot's next lane begins, the robot leaves that part of the lane for later.
TEST(VaelRobots, OneDoesntWaitForWhoeverStandsWhereItsLaneBegins) {
    RobotGame game(300);
    const RobotWork& work = game.Work();
    for (int lane = 0; lane < 3; lane++) {
        ASSERT_TRUE(game.Reaches(State::Cleaning, 300));
        ASSERT_TRUE(game.Reaches(State::Travel, 300));
        game.Player().Place(DVec3(LaneStart::Of(work)) + DVec3(game.Player().Up()) * 1.1,
                            game.Player().Heading(), 0);
        Vec2 start = LaneStart::OnMap(work);
        game.Seconds(0.5);
        EXPECT_EQ(LaneStart::OnMap(work), start) << "they may only walk by";
        double driven = Time::Now(), waited = 0, crept = 0;
        ASSERT_TRUE(game.Until(
            [&] {
                if (work.Drive().Speed() < 0.5f) crept += double(Time::Delta());
                if (work.Drive().Speed() > 0.05f) driven = Time::Now();
                waited = std::max(waited, Time::Now() - driven);
                return game.Status().state != State::Travel;
            },
            60));
        EXPECT_LT(waited, 3);
        EXPECT_LT(crept, 5) << "on its way round them";
    }
}

TEST(VaelRobots, OneGoesRoundAParkedVehicle) {
    RobotGame game(300);
    const RobotDrive& drive = game.Work().Drive();
    MoonPlace aside = game.Player().Where();
    StructureId garage = game.Build(structure::Garage, aside.MovedTo(aside.Offset({45, 0, 0})));
    ASSERT_TRUE(
        game.World().vehicles.TryBuyVehicle(PlayerId::Host(), garage, VaelPrototypeCatalog::RideOnSweeper));
    StorageId id = StorageId::Vehicle(garage, VaelPrototypeCatalog::RideOnSweeper, PlayerId::Host());
    ASSERT_TRUE(
        game.Until([&] { return game.Status().state == State::Cleaning && drive.Speed() > 0.8f; }, 300));
    MoonPlace ahead(drive.ExactPosition(), drive.Heading());
    ahead = ahead.MovedTo(ahead.Offset({0, 0, 5}));
    game.World().vehicles.holders.BringOut(id, game.GroundAt(ahead.position) + ahead.up * 0.1f,
                                           ahead.Rotation());
    game.Seconds(2);
    auto place = [&] { return game.World().vehicles.Find(id)->position; };
    Vec3 parked = place();
    int row = game.Status().row;
    EXPECT_TRUE(game.Until([&] { return game.Status().row > row + 5; }, 400)) << game.Status().Text();
    EXPECT_LT(Distance(place(), parked), 0.3f) << "it pushed the vehicle away";
    game.Remove(garage);
}

TEST(VaelRobots, WhoStandsOnOneRidesAlong) {
    RobotGame game(300);
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    const RobotDrive& drive = game.Work().Drive();
    game.Player().Place(drive.ExactPosition() + DVec3(drive.Up()) * 1.35, drive.Heading(), 0);
    game.Until([&] { return game.Player().Grounded(); }, 3);
    game.Seconds(0.3);
    auto place = [&] { return game.Robot().Object().PointToLocal(Vec3(game.Position())); };
    Vec3 on = place(), from = drive.Position();
    float farthest = 0;
    game.Until(
        [&] {
            farthest = std::max(farthest, Distance(from, drive.Position()));
            return farthest > 6;
        },
        30);
    EXPECT_GT(farthest, 6) << "it waits for its own rider";
    EXPECT_LT(Distance(place(), on), 0.25f);
    EXPECT_TRUE(game.Player().Grounded());
    game.Remove(game.dock);
    game.Seconds(3);
    EXPECT_TRUE(game.Player().Grounded()) << "its dock and it are taken down below the player";
}

TEST(VaelRobots, AfterALoadItStandsInItsDockWithAllItsDust) {
    RobotGame game(300);
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    ASSERT_TRUE(game.Until([&] { return game.Held() > 0.3; }, 300));
    game.World().strokes.CompletePending();
    double held = game.Held();
    game.Restart(); // saves the world and loads it again
    EXPECT_GE(game.Held(), held - 1e-6);
    game.Player().Teleport(DVec3(game.World().structures.Find(game.dock)->position) * 1.01);
    ASSERT_TRUE(game.Until([&] { return game.Robots().Find(game.dock) != nullptr; }));
    EXPECT_TRUE(game.Until(
        [&] { return game.World().storages.Kilograms(StorageId::RobotDock(game.dock)) > held - 0.01; }, 30))
        << "it unloads first";
}

enum class Round { Nothing, House, HouseOnNewFloor, FreeWalls };
/// Roughly how many metres from the player's start a dock is built on a foundation, and what is built round
/// the dock.
struct RobotOnAFloor : testing::TestWithParam<std::pair<float, Round>> {};

// The robot drives over the floor's edge, cleans, and comes back. The floor is half a metre above the ground
// at one of the two distances, and ends nearly 4 m above a hillside at the other. In a house, the robot uses
// the door. Freely placed walls have none, so it drives through them. The floor under one house was removed
// and laid again.
TEST_P(RobotOnAFloor, ComesHomeByItself) {
    auto [metres, round] = GetParam();
    bool house = round == Round::House || round == Round::HouseOnNewFloor;
    TestGame game;
    MoonPlace there(game.Position(), Forward);
    there = there.MovedTo(there.Offset({0, 0, metres}));
    Vec3 normal;
    game.Player().Teleport(DVec3(game.World().ground.Bedrock(there.up, normal)) + DVec3(there.up) * 1.2);
    game.Land();
    VaelWorld& world = game.World();
    world.money.SetTeamDollars(10'000);
    MoonPlace spot = there.MovedTo(there.Offset({0, 0, 8}));
    for (float x = -6; x <= 6; x += 3) {
        for (float z = -6; z <= 6; z += 3)
            world.sections.Commit(world.sections.Regions()->Find(Vec3(Normalize(spot.Offset({x, 0, z})))),
                                  true);
    }
    std::vector<StructureId> built;
    auto build = [&](int kind, Vec3 aim, bool free = false, float turn = 0) {
        auto plan = world.structures.Plan({.kind = kind,
                                           .aim = aim,
                                           .yaw = turn,
                                           .target = built.empty() ? StructureId() : built[0],
                                           .free = free});
        Answer answer =
            plan ? world.structures.Build(PlayerId::Host(), *plan, plan->position, &built.emplace_back())
                 : Answer::No("no plan");
        ASSERT_TRUE(answer) << answer.Text();
    };
    build(structure::Foundation, Vec3(spot.position));
    PlacedPiece floor = world.structures.Base().Find(built[0])->Placed();
    if (house) {
        build(structure::DoorWall, floor.ToWorld({0, 0.5f, 3.8f}));
        for (Vec3 side : {Vec3(3.8f, 0.5f, 0), Vec3(0, 0.5f, -3.8f), Vec3(-3.8f, 0.5f, 0)})
            build(structure::Wall, floor.ToWorld(side));
    }
    for (float turn = 0; turn < 360 && round == Round::FreeWalls; turn += 90)
        build(structure::Wall, floor.ToWorld(AxisTurn(Up, turn) * Vec3(0, 0.5f, 3.8f)), true, turn);
    build(structure::RobotDock, floor.ToWorld({0, 0.5f, 0}));
    ASSERT_TRUE(world.structures.Find(built.back())->support);
    if (round == Round::HouseOnNewFloor) {
        EXPECT_TRUE(world.structures.Remove(PlayerId::Host(), built[0], floor.position));
        build(structure::Foundation, Vec3(spot.position));
        built[0] = built.back();
        built.pop_back();
    }
    auto& robots = *FindFirst<VaelRobots>();
    ASSERT_TRUE(game.Until([&] { return robots.Find(built.back()) != nullptr; }));
    RobotWork& work = *robots.Find(built.back())->Work();
    float lowest = 1;
    bool throughWall = false;
    ASSERT_TRUE(game.Until(
        [&] {
            Vec3 at = floor.ToLocal(work.Drive().Position());
            float out = std::max(std::abs(at.x), std::abs(at.z));
            if (out < 3) lowest = std::min(lowest, at.y);
            throughWall |= house && out > 3.7f && out < 3.9f && (std::abs(at.x) > 0.5f || at.z < 0);
            return work.Status().state == State::Cleaning;
        },
        120))
        << work.Status().Text();
    EXPECT_GT(lowest, 0.45f) << "it sank into the floor";
    EXPECT_FALSE(throughWall);
    game.Seconds(20);
    EXPECT_TRUE(world.robots.SetRobotOn(PlayerId::Host(), built.back(), false));
    ASSERT_TRUE(game.Until([&] { return work.Status().state == State::Entering; }, 120));
    ASSERT_TRUE(game.Until([&] { return work.Status().Home(); }, 30));
    EXPECT_EQ(work.Recoveries(), 0);
    for (; !built.empty(); built.pop_back())
        EXPECT_TRUE(world.structures.Remove(PlayerId::Host(), built.back(),
                                            world.structures.Find(built.back())->position));
}
INSTANTIATE_TEST_SUITE_P(VaelRobots, RobotOnAFloor,
                         testing::Values(std::pair(600.0f, Round::Nothing), std::pair(460.0f, Round::Nothing),
                                         std::pair(600.0f, Round::House), std::pair(460.0f, Round::House),
                                         std::pair(600.0f, Round::HouseOnNewFloor),
                                         std::pair(460.0f, Round::FreeWalls)));

// The host reports five times per second where the robot was, over a connection with some delay.
TEST(VaelRobots, AGuestRidesOnTheHostsRobot) {
    RobotGame game(300);
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    std::vector<WorldRobots::Pose> told;
    for (int i = 0; i < 100; i++) {
        game.Frames(12);
        told.push_back(game.World().robots.Find(game.dock)->pose);
    }
    VaelCrew::Join("", 101);
    double begun = Time::Now();
    size_t next = 0;
    auto play = [&](double until) {
        for (double now = 0; now < until; now = Time::Now() - begun) {
            double late = 0.03 * double(next % 4);
            if (next < told.size() && now >= told[next].at - told[0].at + late)
                game.World().robots.Moved(told[next++]);
            game.Frames(1);
        }
    };
    play(2);
    const SceneObject& robot = game.Robot().Object();
    game.Player().Place(robot.ExactPosition() + DVec3(game.Player().Up()) * 1.35, robot.ForwardAxis(), 0);
    play(3);
    Vec3 on = robot.PointToLocal(Vec3(game.Position()));
    play(19);
    EXPECT_LT(Distance(robot.Position(), told.back().position), 1.5f);
    EXPECT_LT(Distance(robot.PointToLocal(Vec3(game.Position())), on), 0.4f);
    EXPECT_TRUE(game.Player().Grounded());
    VaelCrew::Leave();
}

// Guests get the robot's pose five times per second. In between, it must go on backwards, as it does for the
// host.
TEST(VaelRobots, GuestsSeeOneBackEvenlyIntoItsDock) {
    RobotGame game(300);
    ASSERT_TRUE(game.Reaches(State::Cleaning, 60));
    EXPECT_TRUE(game.World().robots.SetRobotOn(PlayerId::Host(), game.dock, false));
    ASSERT_TRUE(game.Reaches(State::Entering, 120));
    std::vector<WorldRobots::Pose> told;
    while (game.Status().state == State::Entering) {
        game.Frames(12);
        told.push_back(game.World().robots.Find(game.dock)->pose);
    }
    ASSERT_GT(told.size(), 4u);
    VaelCrew::Join("", 101);
    const SceneObject& robot = game.Robot().Object();
    float forth = 0; // metres that it moves out of the dock again in one frame
    for (size_t i = 0; i < told.size(); i++) {
        game.World().robots.Moved(told[i]);
        for (int frame = 0; frame < 12; frame++) {
            Vec3 before = robot.Position();
            game.Frames(1);
            if (i > 1) forth = std::max(forth, Dot(robot.Position() - before, robot.ForwardAxis()));
        }
    }
    VaelCrew::Leave();
    EXPECT_LT(forth, 0.001f);
}
