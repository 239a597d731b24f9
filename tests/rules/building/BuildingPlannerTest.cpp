#include "rules/building/BuildingPlanner.h"
#include "rules/building/FreePlanner.h"
#include "rules/building/PieceClearance.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/building/WallJoints.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr float Radius = 2000;

/// A base that is built piece by piece, as players do it. Foundations are side by side at the north pole.
struct TestBase : BuiltBase {
    StructureId Add(StructurePlan plan) {
        if (!plan.module) plan.module = BuildCatalogue::Find(plan.kind)->module;
        StructureId id(int(pieces.size()) + 1);
        pieces.push_back({id, plan.kind, plan.support, plan.position, plan.rotation, plan.module});
        return id;
    }
    StructureId AddFoundation(float x, float z) {
        return Add(
            {.kind = structure::Foundation, .position = {x, Radius, z}, .hint = {}, .module = nullptr});
    }
    StructurePlan Plan(int kind, Vec3 aim, StructureId target) const {
        return BuildingPlanner(*this).Plan(kind, Vec3(0, Radius, 0) + aim, target);
    }
    Answer Check(const StructurePlan& plan) const { return BuildingPlanner(*this).Check(plan); }
    StructureId Build(int kind, Vec3 aim, StructureId target) {
        StructurePlan plan = Plan(kind, aim, target);
        EXPECT_TRUE(Check(plan)) << kind << ": " << plan.hint;
        return Add(plan);
    }
};

} // namespace

TEST(BuildingPlanner, WallsFillAnEdgeAndFaceInwards) {
    TestBase base;
    StructureId deck = base.AddFoundation(0, 0);
    struct Row {
        int kind;
        Vec3 aim, place;
        float span;
    };
    for (const Row& row :
         std::initializer_list<Row>{{structure::Wall, {0.5f, 1, -3}, {0, 0.5f, -4}, 7.52f},
                                    {structure::HalfWall, {3, 1, -3.9f}, {1.88f, 0.5f, -4}, 3.76f},
                                    {structure::ThirdWall, {-3.9f, 1, 0.2f}, {-4, 0.5f, 0}, 2.5067f}}) {
        StructurePlan plan = base.Plan(row.kind, row.aim, deck);
        ASSERT_TRUE(plan.module) << plan.hint;
        EXPECT_LT(Distance(plan.position, Vec3(0, Radius, 0) + row.place), 0.001f);
        EXPECT_NEAR(plan.module->spanLength, row.span, 0.001f);
        Vec3 in = plan.rotation * Forward;
        EXPECT_LT(Dot(in, Vec3(row.place.x, 0, row.place.z)), -1);
        EXPECT_TRUE(base.Check(plan));
    }
    EXPECT_FALSE(base.Plan(structure::Wall, {0, 0, -4}, {}).module); // aims at no deck
    StructurePlan moved = base.Plan(structure::Wall, {0, 1, -4}, deck);
    moved.position.x += 0.02f;
    EXPECT_FALSE(base.Check(moved));
}

TEST(BuildingPlanner, ASharedWallBelongsToTheFirstDeckAndClosesBoth) {
    TestBase base;
    StructureId first = base.AddFoundation(0, 0), second = base.AddFoundation(8, 0);
    StructureId shared = base.Build(structure::Wall, {4.1f, 1, 0}, second);
    EXPECT_EQ(base.Find(shared)->support, first);
    for (Vec3 aim : {Vec3(-4, 1, 0), Vec3(0, 1, -4)}) base.Build(structure::Wall, aim, first);
    BuildingPlanner planner(base);
    EXPECT_FALSE(planner.CompleteWallRing(first)); // one side is open
    StructurePlan roof = base.Plan(structure::Roof, {0, 1, 0}, first);
    EXPECT_FALSE(base.Check(roof));
    base.Build(structure::DoorWall, {0, 1, 4}, first);
    EXPECT_TRUE(base.Check(base.Plan(structure::Roof, {0, 1, 0}, first)));
    EXPECT_FALSE(planner.CompleteWallRing(second));
    for (Vec3 aim : {Vec3(12, 1, 0), Vec3(8, 1, -4)}) base.Build(structure::Wall, aim, second);
    for (float x : {6.0f, 10.0f}) base.Build(structure::HalfWall, {x, 1, 4}, second);
    EXPECT_TRUE(planner.CompleteWallRing(second));
}

TEST(BuildingPlanner, NoWallStandsInFrontOfAnotherOnALevel) {
    TestBase base;
    StructureId deck = base.AddFoundation(0, 0);
    base.Build(structure::DoorWall, {4, 1, 0}, deck);
    StructureId landing = base.Build(structure::Landing, {4, 1, 0}, deck);
    EXPECT_FALSE(ClearOfBase(base, base.Plan(structure::Wall, {4.1f, 1, 0}, landing)));
}

TEST(BuildingPlanner, HousesStandSideBySideOnASlope) {
    TestBase base;
    for (Vec3 place : {Vec3(0, 0, 0), Vec3(8, 0, 8), Vec3(8, 1, 0)}) {
        StructureId deck = base.Add({.kind = structure::Foundation,
                                     .position = Vec3(0, Radius, 0) + place,
                                     .hint = {},
                                     .module = nullptr});
        auto build = [&](int kind, Vec3 aim) {
            Answer clear = ClearOfBase(base, base.Plan(kind, place + aim, deck));
            EXPECT_TRUE(clear) << clear.Text();
            base.Build(kind, place + aim, deck);
        };
        for (Vec3 side : {Vec3(4, 1, 0), Vec3(0, 1, 4), Vec3(-4, 1, 0), Vec3(0, 1, -4)})
            build(structure::Wall, side);
        build(structure::Roof, {0, 1, 0});
    }
}

TEST(BuildingPlanner, OnASlopeNoWallStandsInFrontOfADoor) {
    using namespace structure;
    for (auto [first, second] : {std::pair{DoorWall, Wall}, {Wall, DoorWall}, {DoorWall, DoorWall}}) {
        TestBase base;
        base.Build(first, {4, 1, 0}, base.AddFoundation(0, 0));
        StructureId high =
            base.Add({.kind = Foundation, .position = {8, Radius + 0.5f, 0}, .hint = {}, .module = nullptr});
        EXPECT_FALSE(ClearOfBase(base, base.Plan(second, {4, 1.5f, 0}, high))) << first << " " << second;
    }
    TestBase base;
    StructureId low = base.AddFoundation(0, 0);
    base.Build(HalfDoorWall, {4, 1, 2}, low);
    base.Build(HalfWall, {4, 1, -2}, low);
    StructureId high =
        base.Add({.kind = Foundation, .position = {8, Radius + 0.5f, 0}, .hint = {}, .module = nullptr});
    EXPECT_FALSE(ClearOfBase(base, base.Plan(Wall, {4, 1.5f, 0}, high))) << "half of it is a door";
}

TEST(BuildingPlanner, ARoofThatRestsOnNothingStaysOutOfHouses) {
    TestBase base;
    StructureId deck = base.AddFoundation(0, 0);
    for (Vec3 side : {Vec3(4, 1, 0), Vec3(0, 1, 4), Vec3(-4, 1, 0), Vec3(0, 1, -4)})
        base.Build(structure::Wall, side, deck);
    StructurePlan roof{.kind = structure::Roof, .position = {5.6f, Radius + 3.2f, 5.6f}, .hint = {}};
    roof.module = BuildCatalogue::Find(structure::Roof)->module;
    EXPECT_FALSE(ClearOfBase(base, roof));
}

TEST(BuildingPlanner, WhoAimsAtASharedWallMeansTheRoofOfTheirRoom) {
    TestBase base;
    StructureId first = base.AddFoundation(0, 0), second = base.AddFoundation(8, 0);
    StructureId shared = base.Build(structure::Wall, {4, 1, 0}, second);
    auto meant = [&](float x) { return base.Plan(structure::Roof, {x, 3, 0}, shared).support; };
    for (Vec3 aim : {Vec3(12, 1, 0), Vec3(8, 1, -4), Vec3(8, 1, 4)}) base.Build(structure::Wall, aim, second);
    EXPECT_EQ(meant(4.1f), second);
    EXPECT_EQ(meant(3.9f), second) << "the first one has no walls of its own yet";
    base.Build(structure::Roof, {8, 1, 0}, second);
    EXPECT_EQ(meant(4.1f), second) << "not the neighbour's, which they don't see";
    EXPECT_EQ(meant(3.9f), first);
}

TEST(BuildingPlanner, FloorsStandAStoreyApartWithStairsBetween) {
    TestBase base;
    StructureId deck = base.AddFoundation(0, 0);
    auto closeUp = [&](StructureId on, float height) {
        for (Vec3 aim : {Vec3(4, height, 0), Vec3(-4, height, 0), Vec3(0, height, 4), Vec3(0, height, -4)})
            base.Build(structure::Wall, aim, on);
    };
    closeUp(deck, 1);
    StructureId floor = base.Build(structure::StairwellFloor, {0, 1, 0}, deck);
    EXPECT_NEAR(base.Find(floor)->position.y, Radius + 3.5f, 0.001f);
    EXPECT_EQ(base.Find(floor)->module->occupiedCenters.size(), 8u);
    EXPECT_GT(base.Find(floor)->module->polygon[2].x, 4); // the moon is round, so upper floors are wider

    StructurePlan stairs = base.Plan(structure::InteriorStairs, {0, 4, 0}, floor);
    EXPECT_TRUE(base.Check(stairs));
    EXPECT_NEAR(stairs.position.y, Radius + 0.5f, 0.001f);
    // A player who stands below may also aim at the lower deck.
    EXPECT_EQ(base.Plan(structure::InteriorStairs, {0, 1, 0}, deck).support, floor);
    EXPECT_FALSE(base.Plan(structure::InteriorStairs, {8, 1, 0}, base.AddFoundation(8, 0)).module);

    closeUp(floor, 5);
    StructureId above = base.Build(structure::StairwellFloor, {0, 5, 0}, floor);
    // These stairs would stand on the hole in the floor below.
    EXPECT_FALSE(base.Check(base.Plan(structure::InteriorStairs, {0, 8, 0}, above)));
    StructurePlan landing = base.Plan(structure::Landing, {0.3f, 4, -4.4f}, floor);
    EXPECT_TRUE(base.Check(landing));
    EXPECT_LT(Distance(landing.position, {0, Radius + 3.5f, -5}), 0.01f);
    EXPECT_GT((landing.rotation * Forward).z, 0.99f); // faces the building
}

TEST(FreePlanner, PiecesLineUpWithOthers) {
    TestBase base;
    Vec3 ground(0, Radius, 0);
    StructureId wall = base.Add(FreePlanner::Place(structure::Wall, ground, Quat(1, 0, 0, 0), 0));
    FreePlanner planner(base);

    StructurePlan next = planner.Snap(structure::Wall, ground + Vec3(4.2f, 0, 0.5f), {}, 0);
    EXPECT_LT(Distance(next.position, ground + Vec3(7.52f, 0, 0)), 0.02f);
    // Here the player aims too far from the wall's end.
    EXPECT_FALSE(planner.Snap(structure::Wall, ground + Vec3(6, 0, 0), {}, 0).snapped);
    StructurePlan half = planner.Snap(structure::HalfWall, ground + Vec3(1.1f, 3, 0), wall, 0);
    EXPECT_LT(Distance(half.position, ground + Vec3(1, 3, 0)), 0.01f); // on the wall's top, in 0.25 m steps
    StructurePlan catwalk = planner.Snap(structure::Catwalk, ground + Vec3(0.1f, 1, -0.15f), wall, 0);
    // The catwalk stands beside the wall, with its bottom at the same height.
    EXPECT_LT(Distance(catwalk.position, ground + Vec3(0, 0.25f, -2.15f)), 0.01f);
    EXPECT_TRUE(planner.OnSide(wall, ground + Vec3(0, 1, -0.15f)));
    EXPECT_FALSE(planner.OnSide(wall, ground + Vec3(0, 3, 0)));

    base.Add(next);
    EXPECT_GT(Distance(FreePlanner(base).Snap(structure::Wall, ground + Vec3(4.2f, 0, 0), {}, 0).position,
                       next.position),
              1);
}

TEST(WallJoints, ComeWhereWallsMeet) {
    TestBase base;
    StructureId first = base.AddFoundation(0, 0), second = base.AddFoundation(8, 0);
    base.Build(structure::Wall, {0, 1, -4}, first);
    EXPECT_TRUE(FindWallJoints(base).empty()); // the wall meets no other
    StructureId shared = base.Build(structure::Wall, {4, 1, 0}, first);
    std::vector<WallJoint> joints = FindWallJoints(base);
    ASSERT_EQ(joints.size(), 1u);
    EXPECT_EQ(joints[0].plan.kind, structure::WallCorner);
    EXPECT_NEAR(joints[0].plan.module->cornerAngle, 90, 0.01f);
    EXPECT_LT(Distance(joints[0].plan.position, {4, Radius + 0.5f, -4}), 0.001f);

    // With the wall that the player is placing, three walls meet in one joint, which belongs to both decks.
    StructurePlan pending = base.Plan(structure::Wall, {8, 1, -4}, second);
    joints = FindWallJoints(base, second, &pending);
    ASSERT_EQ(joints.size(), 1u);
    EXPECT_EQ(joints[0].plan.kind, structure::WallThreeWay);
    EXPECT_EQ(joints[0].walls, (std::vector{StructureId(shared.value - 1), shared, StructureId()}));
    EXPECT_EQ(joints[0].supports.size(), 2u);
    // One of its walls lies along its x axis, as in the joint's model.
    const auto& rays = joints[0].plan.module->junctionRays;
    EXPECT_TRUE(std::any_of(rays.begin(), rays.end(), [](Vec2 ray) { return ray.x > 0.999f; }));
    EXPECT_TRUE(std::none_of(rays.begin(), rays.end(), [](Vec2 ray) { return ray.x < -0.9f; }))
        << "the model has nothing there, and one would see through";
}

TEST(WallJoints, NeedRoomOfTheirOwn) {
    TestBase base;
    StructureId deck = base.AddFoundation(0, 0);
    StructurePlan wall = base.Plan(structure::Wall, {4, 1, 0}, deck);
    base.Add({.kind = structure::LowCatwalkSupport, .position = {3.7f, Radius + 0.5f, -4}, .hint = {}});
    EXPECT_TRUE(ClearOfBase(base, wall)) << "it ends before that";
    base.Build(structure::Wall, {0, 1, -4}, deck);
    EXPECT_FALSE(ClearOfBase(base, wall)) << "now a post would come between the two";
}
