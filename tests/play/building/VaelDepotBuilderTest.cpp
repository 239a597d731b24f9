#include "play/building/tool/VaelDepotBuilder.h"
#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/building/tool/RecentBuilds.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/player/prompts/Prompts.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/vehicles/TestVehicle.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/PieceClearance.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/conveyors/BeltObstacles.h"
#include "rules/regions/VaelRegions.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/robots/RobotSite.h"
#include "world/vehicles/WorldVehicles.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;

/// A player with the building tool on a clean site.
class BuildingTool : public testing::Test {
protected:
    BuildingTool() {
        game.Equip("building_tool");
        world.money.SetTeamDollars(9000);
        game.Player().Teleport(game.Player().Where().Offset({0, 3, 90}));
        game.Land();
        here = game.Player().Where();
        for (float x = -36; x <= 36; x += 3) {
            for (float z = -36; z <= 36; z += 3)
                world.sections.Commit(world.sections.Regions()->Find(Vec3(Normalize(here.Offset({x, 0, z})))),
                                      true);
        }
        game.Seconds(1);
    }
    /// A place given in metres to the right of `here`, above the ground, and ahead of `here`.
    Vec3 At(float x, float height, float z) const {
        Vec3 way = Normalize(Vec3(here.Offset({x, 0, z})));
        return way * (world.ground.MeshGround(way) + height);
    }
    BeltId Lay(Vec3 from, Vec3 to) {
        std::vector<BeltId> made;
        Vec3 way = Normalize(to - from);
        BeltPlan plan{.start = from, .startDirection = way, .end = to, .endDirection = way};
        Answer built = world.belts.Build(me, std::array{plan}, Vec3(here.position), &made);
        EXPECT_TRUE(built) << built.Text();
        return made.empty() ? BeltId() : made[0];
    }
    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Seconds(0.5);
    }

    TestGame game{true};
    VaelWorld& world = game.World();
    VaelDepotBuilder& tool = *game.Player().Object().Get<VaelDepotBuilder>();
    const PlayerId me = game.Player().UpgradePlayer();
    MoonPlace here;
};

TEST_F(BuildingTool, CutsAMachineIntoABusyBeltButIntoNoOther) {
    BeltId belt = Lay(At(-7, 1, 7), At(7, 1, 7)), beside = Lay(At(-7, 1, 8.1f), At(7, 1, 8.1f));
    for (int i = 0; i < 12; i++) {
        std::ignore = world.belts.EmitCargo(belt, me, VaelCargo::Dust, 1);
        game.Seconds(1);
    }
    int load = world.belts.Traffic().Riders();
    ASSERT_GT(load, 8);
    ASSERT_TRUE(tool.Place(structure::Splitter));
    LookAt(At(0, 1, 7));
    EXPECT_FALSE(tool.Ready());
    EXPECT_THAT(tool.Hint(), HasSubstr("Blocked by Conveyor belt"));
    ASSERT_TRUE(world.belts.Remove(me, beside, Vec3(here.position)));
    game.Seconds(1);
    ASSERT_TRUE(tool.Ready()) << tool.Hint();
    game.Click();
    EXPECT_EQ(world.structures.Count(), 1);
    EXPECT_EQ(world.belts.Traffic().Riders(), load);
}

// Here, the drawn ground lies half a metre below the computed one.
TEST_F(BuildingTool, AMachineThatJoinsABeltStandsOnTheGround) {
    Lay(At(-5, 0.85f, 7), At(2, 0.85f, 7));
    ASSERT_TRUE(tool.Place(structure::Packager));
    LookAt(At(-5, 0.85f, 7));
    EXPECT_THAT(tool.Hint(), HasSubstr("Snapped"));
    Vec3 place = tool.Planned()->position;
    EXPECT_NEAR(Length(place), world.ground.MeshGround(Normalize(place)), 0.05f);
    tool.Close();
}

TEST_F(BuildingTool, SaysWhatGoesWithAGarage) {
    StructureId id;
    auto plan = world.structures.Plan({.kind = structure::Garage, .aim = At(0, 0, 14)});
    ASSERT_TRUE(plan && world.structures.Build(me, *plan, Vec3(here.position), &id));
    ASSERT_TRUE(tool.TakeDown());
    EXPECT_TRUE(tool.Crosshair());
    ASSERT_TRUE(game.Until([&] { return VaelGarage::Find(id) != nullptr; }));
    LookAt(world.structures.Base().Find(id)->Placed().ToWorld({4, 2, 0})); // a point in its hall
    EXPECT_THAT(tool.Hint(), HasSubstr("REMOVE GARAGE"));
    EXPECT_THAT(tool.Hint(), Not(HasSubstr("VEHICLES")));
    ASSERT_TRUE(world.vehicles.TryBuyVehicle(me, id, VaelPrototypeCatalog::RideOnSweeper));
    game.Seconds(0.5);
    EXPECT_THAT(tool.Hint(), HasSubstr("BACK (ITS VEHICLES TOO)"));
    tool.Close();
}

TEST_F(BuildingTool, ADoubleClickRemovesTheBeltButNotTheGarageBehindIt) {
    StructureId id;
    auto plan = world.structures.Plan({.kind = structure::Garage, .aim = At(0, 0, 14)});
    ASSERT_TRUE(plan && world.structures.Build(me, *plan, Vec3(here.position), &id));
    ASSERT_TRUE(game.Until([&] { return VaelGarage::Find(id) != nullptr; }));
    ASSERT_TRUE(world.vehicles.TryBuyVehicle(me, id, VaelPrototypeCatalog::RideOnSweeper));
    Vec3 eyes = game.Player().viewCamera->Object().Position();
    Vec3 way = Normalize(world.structures.Base().Find(id)->Placed().ToWorld({4, 2, 0}) - eyes);
    Vec3 between = eyes + way * 4.0f, side = Normalize(Cross(eyes, way)) * 3.0f;
    Lay(between - side, between + side);
    ASSERT_TRUE(tool.TakeDown());
    LookAt(between);
    game.Click();
    game.Frames(4);
    EXPECT_EQ(world.belts.Count(), 0);
    EXPECT_THAT(tool.Hint(), HasSubstr("REMOVE GARAGE"));
    game.Click();
    EXPECT_TRUE(world.structures.Find(id));
    game.Seconds(0.5);
    game.Click();
    EXPECT_FALSE(world.structures.Find(id));
    tool.Close();
}

TEST_F(BuildingTool, OffersBeltsOnlyToWhatUsesThem) {
    world.money.SetTeamDollars(100'000);
    for (auto [kind, x] : {std::pair(structure::RobotDock, -8.0f), {structure::BigSweeperDock, 8.0f}}) {
        ASSERT_TRUE(tool.Place(kind));
        LookAt(At(x, 0, 8));
        game.Click();
        EXPECT_EQ(RecentBuilds::All()[0], kind) << tool.Hint();
        EXPECT_EQ(tool.IsOpen(), kind == structure::RobotDock);
    }
}

TEST_F(BuildingTool, GoesOnWithTheCatwalkOnWhichThePlayerStands) {
    for (int kind : {structure::Catwalk, structure::CatwalkStairs}) {
        StructureId id;
        auto plan = world.structures.Plan({.kind = kind, .aim = At(0, 0, 8), .free = true, .lift = 3.25f});
        ASSERT_TRUE(plan && world.structures.Build(me, *plan, Vec3(here.position), &id)) << plan->hint;
        ASSERT_TRUE(game.Until([&] { return world.structures.Base().Find(id) != nullptr; }));
        const BuiltPiece piece = *world.structures.Base().Find(id);
        Vec3 end = piece.Placed().ToWorld(piece.module->ports[1]), out = piece.rotation * Forward;
        float before = kind == structure::Catwalk ? 0.1f : 1.8f; // on the stairs, a metre below their end
        game.Player().Teleport(DVec3(end - out * before + Normalize(end) * 1.2f));
        game.Land();
        ASSERT_TRUE(tool.Place(structure::Catwalk));
        LookAt(end + out * 1.0f);
        EXPECT_TRUE(tool.Ready()) << tool.Hint();
        EXPECT_THAT(tool.Hint(), HasSubstr("Joins the"));
        tool.Close();
        ASSERT_TRUE(world.structures.Remove(me, id, Vec3(here.position)));
    }
}

TEST_F(BuildingTool, HidesNoMachineBelowACatwalk) {
    auto first =
        world.structures.Plan({.kind = structure::Catwalk, .aim = At(0, 0, 8), .free = true, .lift = 3.25f});
    ASSERT_TRUE(first && world.structures.Build(me, *first, Vec3(here.position)));
    auto on = [&](float height, float z) { return first->Placed().ToWorld({0, height, z}); };
    auto next = world.structures.Plan({.kind = structure::Catwalk, .aim = on(0, 3)});
    ASSERT_TRUE(next && next->snapped && world.structures.Build(me, *next, Vec3(here.position)));
    game.Player().Teleport(DVec3(on(1.2f, 0)));
    game.Land();
    ASSERT_TRUE(tool.Place(structure::SolarPost));
    for (float ahead : {1, 4}) { // on the catwalk where the player stands, and on the next one
        LookAt(on(0, ahead));
        EXPECT_FALSE(tool.Ready()) << ahead << " " << tool.Hint();
    }
    tool.Close();
}

TEST_F(BuildingTool, EachNotchTurnsTheRampBesideADeck) {
    StructureId id;
    auto plan = world.structures.Plan({.kind = structure::Foundation, .aim = At(0, 0, 14)});
    ASSERT_TRUE(plan && world.structures.Build(me, *plan, Vec3(here.position), &id));
    Vec3 beside = plan->Placed().ToWorld({8, 0, 0});
    for (float notch : {1.0f, -1.0f}) {
        ASSERT_TRUE(tool.Place(structure::Foundation) && tool.Place(structure::Ramp));
        LookAt(beside);
        for (int i = 0; i < 3; i++) {
            Vec3 before = tool.Planned()->rotation * Forward;
            Input::Scroll({0, notch});
            game.Seconds(0.5);
            EXPECT_LT(Dot(tool.Planned()->rotation * Forward, before), 0.1f) << notch << ", " << i;
        }
    }
    tool.Close();
}

TEST_F(BuildingTool, EachNotchTurnsTheMachineBesideAnother) {
    auto plan = world.structures.Plan({.kind = structure::SolarTwin, .aim = At(0, 0, 8)});
    ASSERT_TRUE(plan && world.structures.Build(me, *plan, Vec3(here.position)));
    ASSERT_TRUE(tool.Place(structure::SolarTwin));
    LookAt(plan->Placed().ToWorld({0, 1, 0}));
    for (int i = 0; i < 3; i++) {
        Quat before = tool.Planned()->rotation;
        Input::Scroll({0, 1});
        game.Seconds(0.5);
        EXPECT_GT(Angle(tool.Planned()->rotation, before), 80) << tool.Hint();
    }
    ASSERT_TRUE(tool.Place(structure::SolarTwin));
    game.Seconds(0.5);
    EXPECT_LT(Angle(tool.Planned()->rotation, plan->rotation), 5) << "the next one of a row";
    tool.Close();
}

TEST_F(BuildingTool, BuildsNothingForWhoLooksAtTheSky) {
    for (int kind : {structure::CatwalkStairs, structure::Packager, structure::Foundation}) {
        ASSERT_TRUE(tool.Place(kind));
        LookAt(At(-8, 0, 8));
        EXPECT_TRUE(tool.Ready()) << tool.Hint();
        LookAt(At(-8, 12, 8));
        EXPECT_FALSE(tool.Ready()) << tool.Hint();
    }
}

TEST_F(BuildingTool, GoesOnWithAHighFoundationFromBelowAndAbove) {
    auto plan = world.structures.Plan({.kind = structure::Foundation, .aim = At(0, 0, 12)});
    ASSERT_TRUE(plan);
    plan->position += plan->rotation * Up * 3.0f;
    ASSERT_TRUE(world.structures.Build(me, *plan, plan->position));
    ASSERT_TRUE(tool.Place(structure::Foundation));
    Vec3 beside = plan->Placed().ToWorld({8, 0.5f, 0});
    LookAt(Normalize(beside) * world.ground.MeshGround(Normalize(beside)));
    EXPECT_TRUE(tool.Ready()) << tool.Hint();
    EXPECT_THAT(tool.Hint(), HasSubstr("HEIGHT 3.")) << "it comes above the player's eyes";

    game.Player().Teleport(DVec3(plan->Placed().ToWorld({0, 1.7f, 0})));
    game.Land();
    LookAt(beside); // beyond this point, no ground is within reach
    EXPECT_TRUE(tool.Ready()) << tool.Hint();
    EXPECT_THAT(tool.Hint(), Not(HasSubstr("HEIGHT")));
    game.Click();
    EXPECT_EQ(world.structures.Count(), 2);
}

TEST_F(BuildingTool, BuildsNothingIntoThePlayerButLiftsThemOntoFoundations) {
    for (int kind : {structure::Packager, structure::Garage}) {
        LookAt(At(-0.6f, 0, 0)); // no boulder lies there
        ASSERT_TRUE(tool.Place(kind));
        game.Seconds(0.5);
        EXPECT_TRUE(tool.Ready()) << "it stands before them: " << tool.Hint();
    }
    ASSERT_TRUE(tool.Place(structure::Foundation));
    LookAt(At(0, 0, 0.6f));
    ASSERT_TRUE(tool.Ready()) << tool.Hint();
    game.Click();
    game.Seconds(1);
    EXPECT_EQ(world.structures.Count(), 1);
    EXPECT_GT(Length(game.Player().Where().position), Length(here.position) + 0.1);
    tool.Close();

    here = game.Player().Where();
    BeltPlan through{.start = At(-3, 1, 0), .end = At(3, 1, 0)};
    through.startDirection = through.endDirection = Normalize(through.end - through.start);
    EXPECT_THAT(world.belts.CheckBelt(through, Vec3(here.position)).answer.Text(), HasSubstr("player"));
}

TEST_F(BuildingTool, WhatStoodOnARemovedFoundationGetsLegsDownToTheGround) {
    auto deck = world.structures.Plan({.kind = structure::Foundation, .aim = At(0, 0, 12)});
    ASSERT_TRUE(deck);
    deck->position += deck->rotation * Up * 3.0f;
    StructureId below, splitter;
    ASSERT_TRUE(world.structures.Build(me, *deck, deck->position, &below));
    auto on = [&](float x, float height, float z) { return deck->Placed().ToWorld({x, height + 0.5f, z}); };
    auto machine = world.structures.Plan({.kind = structure::Splitter, .aim = on(0, 0, -1), .target = below});
    ASSERT_TRUE(machine && world.structures.Build(me, *machine, deck->position, &splitter));
    BeltId belt = Lay(on(-2, 0.85f, 2), on(2, 0.85f, 2));
    game.Seconds(1);
    ASSERT_TRUE(world.structures.Remove(me, below, deck->position));
    game.Seconds(1);

    SceneObject* view = world.Object().Get<VaelDepotConstruction>()->ViewOf(splitter);
    ASSERT_TRUE(view);
    EXPECT_TRUE(view->FindDeep(BuildCatalogue::Find(structure::Splitter)->raisedModel)->ActiveSelf());
    RayHit leg;
    ASSERT_TRUE(RayCast(DVec3(on(-4, -2.5f, 2)), deck->rotation * Right, 4, leg));
    EXPECT_EQ(BeltMark::Of(leg.collider->Object()), belt);
}

TEST_F(BuildingTool, KeepsAGarageInThePictureAndInReach) {
    const VaelDepotBuildDefinition& garage = *BuildCatalogue::Find(structure::Garage);
    ASSERT_TRUE(tool.Place(structure::Garage));
    for (Vec3 aim : {Vec3(0, 0, 5), Vec3(5, 0, 5), Vec3(5, 0, 0), Vec3(0, 0, -5), Vec3(0, 0, -14)}) {
        LookAt(At(aim.x, 0, aim.z));
        Vec3 player(game.Position()), there = tool.Planned()->Placed().ToLocal(player);
        Vec2 beside = glm::abs(Vec2(there.x, there.z)) - garage.halfFootprint;
        EXPECT_GT(std::max(beside.x, beside.y), 4) << aim.x << " " << aim.z;
        EXPECT_TRUE(WorldStructures::InReach(*tool.Planned(), player)) << aim.x << " " << aim.z;
    }
    LookAt(At(30, 2, 0)); // towards the horizon
    EXPECT_TRUE(tool.Ready()) << tool.Hint();
    tool.Close();
}

TEST_F(BuildingTool, FoundationsHighAboveTheGroundStandOnPiers) {
    auto plan = world.structures.Plan({.kind = structure::Foundation, .aim = At(0, 0, 12)});
    ASSERT_TRUE(plan);
    plan->position += plan->rotation * Up * 3.0f;
    ASSERT_TRUE(world.structures.Build(me, *plan, plan->position));
    game.Seconds(1);
    Vec3 between = plan->position + plan->rotation * Vec3(0, -1.5f, 3.2f);
    RayHit pier;
    ASSERT_TRUE(RayCast(DVec3(between), plan->rotation * Right, 5, pier));
    EXPECT_NEAR(pier.distance, 2.6f, 0.1f);

    for (bool inPier : {false, true}) { // belts and machines fit between the piers
        Vec3 at = plan->position + plan->rotation * Vec3(inPier ? 3.3f : 0, -2.5f, 3.3f);
        StructurePlan machine{.kind = structure::Splitter, .position = at, .rotation = plan->rotation};
        EXPECT_EQ(bool(ClearOfBase(world.structures.Base(), machine)), !inPier);
        EXPECT_EQ(StandsIn(world.structures.Base().pieces[0], at, Vec3(1), plan->rotation), inPier);
    }
    RobotSite robots(world, 0.5f, 0.3f); // robots fit between the piers, too
    GroundPlane map(MoonPlace(DVec3(plan->position)), Length(plan->position));
    robots.Cover(map, 12);
    EXPECT_TRUE(robots.Taken(map.Flat(plan->position + plan->rotation * Vec3(3.3f, 0, 3.3f)), 0.1f));
    EXPECT_FALSE(robots.Taken(map.Flat(plan->position), 0.1f));

    auto free =
        world.structures.Plan({.kind = structure::Foundation, .aim = At(14, 0, 3), .free = true, .lift = 3});
    ASSERT_TRUE(free);
    EXPECT_EQ(
        world.structures.Raised(
            {.kind = free->kind, .position = free->position, .placedPose = true, .rotation = free->rotation}),
        0);
}

TEST_F(BuildingTool, StacksNothingOnWhatAFriendHasJustPutThere) {
    ASSERT_TRUE(tool.Place(structure::Foundation));
    LookAt(At(0, 0, 7));
    ASSERT_TRUE(tool.Ready()) << tool.Hint();
    ASSERT_TRUE(world.structures.Build(me, *tool.Planned(), Vec3(here.position)));
    game.Seconds(0.3); // too soon for the player to have noticed the new foundation
    game.Click();
    EXPECT_EQ(world.structures.Count(), 1);
    game.Seconds(0.3);
    game.Click();
    EXPECT_EQ(world.structures.Count(), 2) << "the player saw that it would be stacked: " << tool.Hint();
}

TEST_F(BuildingTool, NamesABoulderThatIsInTheWay) {
    auto* rocks = world.Object().Get<VaelSurfaceScatter>();
    ASSERT_TRUE(rocks && game.Await([&] { return rocks->Idle() && rocks->BoulderColliders() > 0; }));
    std::vector<MeshCollider*> boulders = rocks->Object().AllInChildren<MeshCollider>();
    std::erase_if(boulders, [&](auto* one) { return !rocks->IsBoulder(one->Object()); });
    ASSERT_FALSE(boulders.empty());
    auto away = [&](const MeshCollider* one) {
        return Distance(one->Object().ExactPosition(), here.position);
    };
    DVec3 boulder = std::ranges::min(boulders, {}, away)->Object().ExactPosition();
    game.Player().Teleport(MoonPlace(boulder, here.ahead).Offset({0, 3, -5}));
    game.Land();
    ASSERT_TRUE(tool.Place(structure::Packager));
    LookAt(Vec3(boulder));
    EXPECT_EQ(tool.Hint(), "Blocked by Boulder");
}

TEST_F(BuildingTool, RemembersBeltsAmongTheLatest) {
    RecentBuilds::Note(structure::Packager);
    ASSERT_TRUE(tool.LayBelts());
    for (float x : {-3.0f, 3.0f}) {
        LookAt(At(x, 0, 6));
        game.Click();
    }
    ASSERT_EQ(world.belts.Count(), 1) << tool.Hint();
    EXPECT_EQ(RecentBuilds::All()[0], structure::Belt);
}

} // namespace

TEST_F(BuildingTool, WhoeverComesBackIntoAMachineStepsOutOfIt) {
    for (int kind : {structure::PressureChamber, structure::StonePress}) {
        StructureId id;
        auto plan =
            world.structures.Plan({.kind = kind, .aim = At(kind == structure::StonePress ? 6 : -6, 0, 8)});
        ASSERT_TRUE(plan && world.structures.Build(me, *plan, Vec3(here.position), &id));
        const BuiltPiece& machine = *world.structures.Base().Find(id);
        // Loading a world puts players back where they were, even if a crewmate has built a machine there
        // since.
        game.Player().Place(DVec3(machine.Placed().ToWorld({0, 1, 0})), here.ahead, 0);
        game.Seconds(4);
        DVec3 before = game.Position();
        game.Player().Face(ProjectOnPlane(Vec3(before) - machine.position, here.up), 0);
        game.Hold(Key::W, 1);
        EXPECT_GT(Distance(game.Position(), before), 2) << kind;
        game.Player().Teleport(here.position);
        game.Land();
    }
}

TEST_F(BuildingTool, SharesAPadButtonWithCapsules) {
    Vec3 place = At(0, 0, 2.5f);
    world.capsules.MakeCapsule(
        {.owner = me, .kilograms = 1, .capacity = 1, .position = place, .up = Normalize(place)});
    LookAt(At(0, 0.4f, 2.5f));
    auto press = [&](PadButton button) {
        game.Pad(GamepadState().Press(button));
        game.Frames(2);
        game.Pad({});
        game.Seconds(0.5);
    };
    auto pressX = [&] { press(PadButton::West); };
    auto& hands = *game.Player().Object().Get<VaelDustCanisterInteraction>();
    auto& cards = game.Player().Object().Get<Prompts>()->Cards();
    pressX();
    EXPECT_TRUE(tool.IsOpen() && !hands.IsCarrying()) << "the button removes";
    pressX();
    ASSERT_FALSE(cards.empty());
    for (const Prompts::Card& card : cards)
        EXPECT_FALSE(card.ready && card.key == &VaelInput::Action) << card.title;
    press(PadButton::North);
    ASSERT_TRUE(hands.IsCarrying());
    pressX();
    EXPECT_FALSE(tool.IsOpen() || hands.IsCarrying()) << "full hands don't build";
    // Makes the keyboard the device in use. Otherwise, the end of this test would unplug the pad in use, and
    // the next test's game would pause.
    game.Press(Key::LeftShift);
}

TEST_F(BuildingTool, LetsPadsDriveAndStaysIdleWhenTheyGetOut) {
    TestVehicle sweeper(game, VaelPrototypeCatalog::LunarSweeper, {0, 0.3f, 5});
    game.Seconds(1);
    LookAt(At(0, 1, 5));
    auto press = [&](PadButton button) {
        game.Pad(GamepadState().Press(button));
        game.Frames(2);
        game.Pad({});
        game.Seconds(0.5);
    };
    press(PadButton::North);
    ASSERT_TRUE(game.Player().Mounted());
    press(PadButton::West); // on foot, the same button removes things
    EXPECT_FALSE(game.Player().Mounted() || tool.IsOpen());
    game.Press(Key::LeftShift); // makes the keyboard the device in use, as in the test above
}

TEST(BuildingToolIndoors, BuildsNoGarageBehindTheWall) {
    TestGame game(true);
    game.Restart(true);
    game.Equip("building_tool");
    game.World().money.SetTeamDollars(9000);
    auto& tool = *game.Player().Object().Get<VaelDepotBuilder>();
    ASSERT_TRUE(tool.Place(structure::Garage));
    MoonPlace here = game.Player().Where();
    for (int turn = 0; turn < 360; turn += 20) {
        here.Turn(20);
        game.Player().LookAt(here.Offset({0, 0, 5}));
        game.Seconds(0.4);
        EXPECT_FALSE(tool.Ready()) << turn;
    }
    tool.Close();
}
