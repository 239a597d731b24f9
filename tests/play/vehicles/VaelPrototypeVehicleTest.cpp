#include "content/kit/Shapes.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/vehicles/TestVehicle.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "world/capsules/WorldCapsules.h"
#include "world/economy/WorldUpgrades.h"
#include "world/player/WorldPlaces.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

constexpr int Rows[] = {VaelPrototypeCatalog::PushSweeper, VaelPrototypeCatalog::RideOnSweeper,
                        VaelPrototypeCatalog::CrewTransport, VaelPrototypeCatalog::LunarSweeper,
                        VaelPrototypeCatalog::MegaVacuumRover};

class AnyVehicle : public testing::TestWithParam<int> {
protected:
    TestGame game;
    TestVehicle vehicle{game, GetParam()};

    /// Puts `thing` in front of the vehicle, drives towards it, and returns whether the vehicle gets to
    /// `point`, a place on the thing that is `ahead` metres away at first. `above` is the thing's height
    /// above the ground.
    bool GetsOnto(SceneObject& thing, Vec3 point, float ahead, float above = 0) {
        MoonPlace here(vehicle.Position(), vehicle->Object().ForwardAxis());
        MoonPlace there = here.MovedTo(here.Offset({-point.x, 0, ahead - point.z}));
        there.position = DVec3(there.up) * double(game.World().ground.MeshGround(there.up) + above);
        thing.SetPose(there.position, there.Rotation());
        game.Seconds(1);
        vehicle.Drive(1, 0, 0);
        auto arrived = [&] { return thing.PointToLocal(vehicle->Object().Position()).z > point.z; };
        bool gets = game.Until(arrived, 8);
        thing.DestroyNow();
        return gets;
    }
};

TEST_P(AnyVehicle, SettlesDrivesTurnsAndStops) {
    game.Seconds(4);
    EXPECT_NEAR(vehicle.Height(), 0, 0.4f) << "it stands on its wheels";
    EXPECT_LT(vehicle->Speed(), 0.02f);
    EXPECT_TRUE(vehicle->Object().Get<Body>()->Asleep()) << "and costs nothing";

    vehicle.Drive(1, 0, 3);
    EXPECT_GT(vehicle->ForwardSpeed(), 0.8f * vehicle->TopSpeed());
    Vec3 ahead = vehicle->Object().ForwardAxis();
    vehicle.Drive(0.5f, 1, 1);
    EXPECT_GT(SignedAngle(ahead, vehicle->Object().ForwardAxis(), MoonPlace::UpAt(vehicle.Position())), 20)
        << "to the right";
    vehicle->Steer({});
    game.Seconds(1.5);
    EXPECT_LT(vehicle->Speed(), 0.1f);
    EXPECT_LT(vehicle.Tilt(), 30);
}

// It is put down where it stood each time its world is loaded.
TEST_P(AnyVehicle, DoesNotHopWhereItIsPutDown) {
    game.Seconds(4);
    DVec3 stood = vehicle.Position();
    vehicle->PutAt(stood, vehicle->Object().Rotation());
    vehicle->Object().Get<Body>()->Wake();
    EXPECT_FALSE(game.Until([&] { return Distance(vehicle.Position(), stood) > 0.02; }, 1));
}

TEST_P(AnyVehicle, ComesDownWhenTheDeckUnderItIsRemoved) {
    SceneObject& deck = SceneObject::Create("Deck");
    MoonPlace here(vehicle.Position(), vehicle->Object().ForwardAxis());
    deck.SetPose(here.Offset({0, 1, 0}), here.Rotation());
    deck.Add<BoxCollider>(Vec3(0), Vec3(8, 0.4f, 8));
    vehicle->PutAt(here.Offset({0, 1.5f, 0}), here.Rotation());
    game.Seconds(6);
    EXPECT_GT(vehicle.Height(), 1);
    EXPECT_TRUE(vehicle->Object().Get<Body>()->Asleep());
    deck.DestroyNow();
    game.Seconds(4);
    EXPECT_NEAR(vehicle.Height(), 0, 0.4f);
}

// Nothing levels a vehicle in the air.
TEST_P(AnyVehicle, LandsOnItsWheelsBehindARamp) {
    MoonPlace here(vehicle.Position(), vehicle->Object().ForwardAxis());
    MoonPlace there = here.MovedTo(here.Offset({0, 0, 20}));
    there.position = DVec3(there.up) * double(game.World().ground.MeshGround(there.up));
    SceneObject& ramp = SceneObject::Create("Ramp");
    ramp.SetPose(there.Offset({0, 1.6f, 0}), there.Rotation() * AxisTurn(Right, -20));
    ramp.Add<BoxCollider>(Vec3(0), Vec3(7, 0.4f, 12));
    game.Seconds(1);
    vehicle.Drive(1, 0, 0.1, true);
    EXPECT_TRUE(game.Until([&] { return vehicle->InAir(); }, 20));
    EXPECT_TRUE(game.Until([&] { return vehicle->Grounded(); }, 12));
    vehicle.Drive(0, 0, 1.5);
    EXPECT_LT(vehicle.Tilt(), 30);
    EXPECT_FALSE(vehicle->Overturned());
    ramp.DestroyNow();
}

// The kerb is 12 cm high. On uneven ground, the edge of a garage's pad can be as high.
TEST_P(AnyVehicle, GetsOverAKerb) {
    SceneObject& kerb = SceneObject::Create("Kerb");
    kerb.Add<BoxCollider>(Vec3(0, 0, 4), Vec3(6, 0.24f, 8));
    EXPECT_TRUE(GetsOnto(kerb, {0, 0, 2}, 8));
}

// Where the ground is lower than a garage, ramps lead up to its pad.
TEST_P(AnyVehicle, GetsOntoAGaragesPad) {
    SceneObject& garage = Resources::Load<Template>("Vael/Machines/Garage")->Create();
    EXPECT_TRUE(GetsOnto(garage, {-4.8f, 0, 0}, 13, 0.4f));
}

TEST(VaelPrototypeVehicle, FlipsByKeysPressedInTheAir) {
    TestGame game;
    struct {
        float onGround, inAir;
        bool flips;
    } cases[] = {{1, 1, false}, {1, -1, true}, {0, 1, true}};
    for (auto [onGround, inAir, flips] : cases) {
        TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper);
        game.Seconds(1);
        rideOn->Steer(VehicleControls{.airPitch = onGround});
        game.Seconds(0.5);
        rideOn->Object().Get<Body>()->AddVelocity(MoonPlace::UpAt(rideOn.Position()) * 4.0f);
        game.Seconds(0.1);
        rideOn->Steer(VehicleControls{.airPitch = inAir});
        game.Seconds(1.2);
        EXPECT_EQ(rideOn.Tilt() > 40, flips) << onGround << " " << inAir << " " << rideOn.Tilt();
        Vec3 spin = rideOn->Object().Get<Body>()->Spin();
        rideOn->Steer(VehicleControls{});
        game.Seconds(0.3);
        EXPECT_LT(Distance(rideOn->Object().Get<Body>()->Spin(), spin), 0.1f) << "let go of, it turns on";
    }
}

TEST(VaelPrototypeVehicle, RunsOverWhoStandsInItsWay) {
    TestGame game;
    for (float throttle : {0.12f, 1.0f}) { // shares of 7.2 m/s; below 1.2 m/s it only pushes people
        TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper, {0, 0.3f, -10});
        game.Seconds(1);
        MoonPlace place(rideOn.Position(), rideOn->Object().ForwardAxis());
        game.Player().Place(place.Offset({0, 1.2f, 4.5f}), place.ahead, 0);
        game.Land();
        rideOn.Drive(throttle, 0, 2);
        EXPECT_EQ(game.Player().Knocked(), throttle == 1);
    }
    EXPECT_TRUE(game.Until([&] { return !game.Player().Knocked(); }, 15));
}

TEST(VaelPrototypeVehicle, TakesPassengersAlong) {
    TestGame game;
    TestVehicle van(game, VaelPrototypeCatalog::CrewTransport, {0, 0.3f, -5});
    VaelWalker& player = game.Player();
    game.Seconds(1);
    ASSERT_TRUE(van->Board(player));
    EXPECT_TRUE(player.Passenger());
    van.Drive(1, 0, 3);
    EXPECT_LT(Distance(game.Position(), van.Position()), 4);
    van->Steer({});
    game.Seconds(2);
    auto noted = game.World().places.TryGetPlayerPlace(player.UpgradePlayer());
    ASSERT_TRUE(noted);
    EXPECT_LT(Distance(noted->place.position, van.Position()), 5) << "who leaves comes back beside it";
    game.Press(Key::F);
    EXPECT_FALSE(player.Mounted());
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.15f);
}

TEST(VaelPrototypeVehicle, PassengersGetOutBesideTheirSeat) {
    TestGame game;
    TestVehicle van(game, VaelPrototypeCatalog::CrewTransport, {0, 0.3f, -8});
    game.Seconds(1);
    MoonPlace here(van.Position(), van->Object().ForwardAxis());
    // Some of these places are next to a wheel.
    for (Vec3 beside : {Vec3(2.7f, 1, 1.9f), Vec3(-2.7f, 1, 0.9f), Vec3(2.7f, 1, -1.6f)}) {
        game.Player().Place(here.Offset(beside), here.ahead, 0);
        game.Land();
        DVec3 stood = game.Position();
        ASSERT_TRUE(van->Board(game.Player()));
        game.Seconds(0.5);
        game.Press(Key::F);
        game.Land();
        EXPECT_LT(Distance(game.Position(), stood), 2);
    }
}

// Until they stand, players who have just got out hang in the air as in a gap.
TEST(VaelPrototypeVehicle, WhoeverGetsInAndOutQuicklyStaysBesideIt) {
    TestGame game;
    TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper, {0, 0.3f, -8});
    game.Seconds(1);
    for (int times = 0; times < 20; times++) {
        ASSERT_TRUE(rideOn->Enter(game.Player())) << times;
        game.Frames(9);
        game.Press(Key::F);
        game.Frames(5);
    }
    EXPECT_LT(Distance(game.Position(), rideOn.Position()), 4);
}

TEST(VaelPrototypeVehicle, NobodyGetsOutThroughAWall) {
    TestGame game;
    for (bool drives : {true, false}) {
        TestVehicle van(game, VaelPrototypeCatalog::CrewTransport, {0, 0.3f, -8});
        game.Seconds(1);
        MoonPlace here(van.Position(), van->Object().ForwardAxis());
        game.Player().Place(here.Offset({2.7f, 1, 0.9f}), here.ahead, 0);
        ASSERT_TRUE(drives ? van->Enter(game.Player()) : van->Board(game.Player()));
        game.Seconds(0.5);
        SceneObject& wall = SceneObject::Create("Wall"); // hollow and thick, like a station's
        wall.SetPose(here.Offset({2.8f, 0, 0}), here.Rotation());
        wall.Add<MeshCollider>(CollisionShape::Triangles(Plain({-1, -3, -6}, {1, 3, 6})));
        game.Press(Key::F);
        EXPECT_FALSE(game.Player().Mounted());
        EXPECT_LT(Dot(Vec3(game.Position() - here.position), here.Right()), 1.8f);
        wall.DestroyNow();
    }
}

INSTANTIATE_TEST_SUITE_P(, AnyVehicle, testing::ValuesIn(Rows));

TEST(VaelPrototypeVehicle, SweepsItsLaneIntoItsHopper) {
    TestGame game(true);
    TestVehicle sweeper(game, VaelPrototypeCatalog::RideOnSweeper);
    game.Seconds(1);
    sweeper.Drive(1, 0, 5, false, true);
    game.Seconds(0.5);
    double collected = sweeper->DustKilograms();
    EXPECT_GT(collected, 0);
    // Dust that doesn't fit stays on the ground.
    WorldStorages& storages = game.World().storages;
    storages.Add(sweeper->Storage(), 1e6);
    EXPECT_TRUE(sweeper->DustFull());
    sweeper.Drive(1, 0, 0.5, false, true);
    EXPECT_FALSE(sweeper->Cleaning());
    EXPECT_LE(sweeper->DustKilograms(), sweeper->DustCapacityKg());
}

TEST(VaelPrototypeVehicle, BacksOutFromUnderWhatItWasDrivenBelow) {
    TestGame game;
    for (float slope : {6.0f, 14.0f}) {
        TestVehicle van(game, VaelPrototypeCatalog::CrewTransport);
        game.Seconds(1);
        float height = VehicleStand::BoxOf(*van->Object().Get<Body>()).high.y;
        MoonPlace here(van.Position(), van->Object().ForwardAxis());
        MoonPlace there = here.MovedTo(here.Offset({0, 0, 20}));
        there.position = DVec3(there.up) * double(game.World().ground.MeshGround(there.up));
        SceneObject& deck = SceneObject::Create("Deck");
        deck.SetPose(there.Offset({0, height + 0.2f, 0}), there.Rotation() * AxisTurn(Right, slope));
        deck.Add<BoxCollider>(Vec3(0), Vec3(7, 0.4f, 12));
        van.Drive(1, 0, 6, true);
        EXPECT_LT(van->Speed(), 0.5f) << "it is stuck";
        DVec3 stuck = van.Position();
        van.Drive(-1, 0, 3);
        EXPECT_GT(Distance(van.Position(), stuck), 3) << slope;
        deck.DestroyNow();
    }
}

TEST(VaelPrototypeVehicle, IsntTurnedOverByWhoPushesItAgainstADoor) {
    TestGame game;
    TestVehicle sweeper(game, VaelPrototypeCatalog::PushSweeper);
    game.Seconds(1);
    MoonPlace here(sweeper.Position(), sweeper->Object().ForwardAxis());
    MoonPlace there = here.MovedTo(here.Offset({0, 0, 6}));
    there.position = DVec3(there.up) * double(game.World().ground.MeshGround(there.up));
    SceneObject &porch = SceneObject::Create("Porch"), &door = SceneObject::Create("Door");
    porch.SetPose(there.position, there.Rotation() * AxisTurn(Right, -12));
    porch.Add<BoxCollider>(Vec3(0), Vec3(3, 0.4f, 3));
    door.SetPose(there.Offset({0, 1.5f, 1.2f}), there.Rotation());
    door.Add<BoxCollider>(Vec3(0), Vec3(4, 4, 0.2f));
    sweeper.Drive(1, 0, 8);
    EXPECT_LT(sweeper->Speed(), 0.5f);
    EXPECT_LT(sweeper.Tilt(), 35);
    porch.DestroyNow();
    door.DestroyNow();
}

TEST(VaelPrototypeVehicle, ComesDownAlsoWhenItsDriverHasJumpedOutFarBelow) {
    TestGame game;
    TestVehicle lunar(game, VaelPrototypeCatalog::LunarSweeper);
    game.Seconds(1);
    lunar->PutAt(MoonPlace(lunar.Position()).Offset({0, 80, 0}), lunar->Object().Rotation());
    lunar.Drive(0, 0, 0.5);
    lunar->Steer({});
    game.Seconds(12);
    EXPECT_LT(lunar.Height(), 1);
}

TEST(VaelPrototypeVehicle, ComesBackOntoItsWheels) {
    TestGame game;
    TestVehicle lunar(game, VaelPrototypeCatalog::LunarSweeper, {0, 2.5f, -12});
    lunar->Object().SetRotation(lunar->Object().Rotation() * AxisTurn(Forward, 180));
    ASSERT_TRUE(game.Until([&] { return lunar->Overturned(); }, 15));
    Body& body = *lunar->Object().Get<Body>();
    for (int frame = 0; frame < 60; frame++) {
        Vec3 up = MoonPlace::UpAt(lunar.Position()),
             ahead = ProjectOnPlane(lunar->Object().ForwardAxis(), up);
        body.SetVelocity(ahead * 4.0f - up * 0.5f);
        game.Frames(1);
    }
    EXPECT_TRUE(lunar->Overturned()) << "also while it slides down a slope";
    EXPECT_FALSE(lunar->Enter(game.Player()));
    lunar->FlipUpright();
    EXPECT_TRUE(lunar->Flipping());
    game.Seconds(3);
    EXPECT_FALSE(lunar->Overturned());
    EXPECT_LT(lunar.Tilt(), 25);
    EXPECT_NEAR(lunar.Height(), 0, 0.6f);
}

TEST(VaelPrototypeVehicle, PushesAsideWhoeverTurnsItBackOntoItsWheels) {
    TestGame game;
    for (float turn : {0.0f, 90.0f}) {
        TestVehicle lunar(game, VaelPrototypeCatalog::LunarSweeper, {0, 2.5f, -14});
        lunar->Object().SetRotation(lunar->Object().Rotation() * AxisTurn(Forward, 180));
        ASSERT_TRUE(game.Until([&] { return lunar->Overturned(); }, 15));
        MoonPlace there(lunar.Position(), lunar->Object().ForwardAxis());
        there.Turn(turn);
        game.Player().Teleport(there.Offset({0, 1.5f, turn == 0 ? 3.4f : 2.2f}));
        game.Land();
        lunar->FlipUpright();
        game.Seconds(4);
        EXPECT_FALSE(lunar->Overturned());
        EXPECT_LT(Distance(game.Position(), lunar.Position()), 7) << "thrown off";
        Vec3 middle = lunar->Object().PointToLocal(game.Player().Object().Position());
        EXPECT_FALSE(VehicleStand::BoxOf(*lunar->Object().Get<Body>()).Contains(middle)) << "shut in";
        game.Player().Teleport(there.Offset({0, 2, 20}));
        game.Land();
    }
}

TEST(VaelPrototypeVehicle, IsDrivenByKeys) {
    TestGame game;
    TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper, {0, 0.3f, -5});
    VaelWalker& player = game.Player();
    game.Seconds(1);
    ASSERT_TRUE(rideOn->Enter(player));
    EXPECT_TRUE(player.Mounted());
    DVec3 start = rideOn.Position();
    game.Hold(Key::W, 2);
    EXPECT_GT(Distance(rideOn.Position(), start), 5);
    game.Press(Key::F);
    EXPECT_FALSE(player.Mounted()) << "the same press doesn't let him in again";
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.15f);
    game.Seconds(1);
    EXPECT_LT(rideOn->Speed(), 0.1f) << "without a driver it stops";
}

TEST(VaelPrototypeVehicle, APushSweeperIsTakenByItsBow) {
    TestGame game;
    TestVehicle sweeper(game, VaelPrototypeCatalog::PushSweeper);
    game.Seconds(1);
    const SceneObject& object = sweeper->Object();
    game.Player().Teleport(DVec3(object.PointToWorld({0, 1, -1.8f})));
    game.Land();
    game.Player().LookAt(DVec3(object.Get<VaelAuthoredVehicleView>()->rightGrip->Position()));
    game.Frames(4);
    game.Press(Key::F);
    EXPECT_TRUE(sweeper->IsDriven());
}

TEST(VaelPrototypeVehicle, CruiseControlHoldsThePaceAlsoWhileItSweeps) {
    TestGame game;
    for (bool sweeps : {false, true}) {
        TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper, {0, 0.3f, -5});
        rideOn->factors.cruise = true;
        rideOn->factors.suction = 2;
        game.Seconds(1);
        ASSERT_TRUE(rideOn->Enter(game.Player()));
        game.Frames(5);
        if (sweeps) {
            game.Click();
            for (int i = 0; i < 4; i++) { // sweeps as widely as it can, which slows it
                Input::Scroll({0, 1});
                game.Frames(2);
            }
        }
        game.Hold(Key::W);
        game.Seconds(3);
        float pace = rideOn->ForwardSpeed();
        EXPECT_EQ(rideOn->Cleaning(), sweeps);
        game.Press(Key::C);
        game.LetGo(Key::W);
        game.Seconds(2);
        EXPECT_NEAR(rideOn->ForwardSpeed(), pace, 0.07f * pace) << sweeps;
        game.Pad({.leftStick = {0.9f, -0.4f}});
        game.Seconds(0.5);
        EXPECT_TRUE(rideOn->CruiseOn()) << "no thumb steers quite sideways";
        game.Pad({});
        game.Seconds(0.5);
        game.Hold(Key::S, 0.2);
        EXPECT_FALSE(rideOn->CruiseOn()) << "braking ends it";
        game.Press(Key::F);
        game.Land();
    }
}

TEST(VaelPrototypeVehicle, ItsPadButtonsDoNothingElse) {
    TestGame game(true);
    game.World().upgrades.SetTreeLevels(game.Player().UpgradePlayer(), {{"gear.boots", 1}});
    TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper, {0, 0.3f, -5});
    VaelWalker& player = game.Player();
    game.Seconds(1);
    ASSERT_TRUE(player.OwnsGravityBoots());
    ASSERT_TRUE(rideOn->Enter(player));
    game.Pad({});
    game.Frames(5);
    bool boots = player.GravityBootsOn(), lamp = player.Object().Get<VaelHelmetLamp>()->on;
    for (PadButton button : {PadButton::Up, PadButton::Down}) {
        for (double seconds : {0.05, 1.0}) { // on foot, a tap and a long press have different meanings
            bool lights = rideOn->LightsOn();
            game.Pad(GamepadState().Press(button));
            game.Seconds(seconds);
            game.Pad({});
            game.Seconds(0.2);
            EXPECT_EQ(rideOn->LightsOn(), lights != (button == PadButton::Up));
            EXPECT_TRUE(player.Mounted() && !player.Survey() && !player.Overview());
            EXPECT_EQ(player.GravityBootsOn(), boots);
            EXPECT_EQ(player.Object().Get<VaelHelmetLamp>()->on, lamp);
        }
    }
    game.Seconds(1);
    game.Press(Key::M);
    EXPECT_TRUE(player.Survey()) << "the map's key is free";
    player.CloseMapView();
    game.Seconds(1);
    rideOn->Exit();
    game.Land();
}

TEST(VaelPrototypeVehicle, DipsItsNoseAsDeepOnQuickDisplays) {
    TestGame game;
    std::vector<float> dips;
    for (int rate : {60, 144, 240}) {
        TestVehicle rideOn(game, VaelPrototypeCatalog::RideOnSweeper);
        game.Seconds(1);
        rideOn.Drive(1, 0, 2);
        rideOn->Steer(VehicleControls{.brake = true});
        float deepest = 0;
        for (int frame = 0; frame < rate / 2; frame++) {
            Frame::Run(1.0 / rate);
            deepest = std::max(deepest, -(rideOn->View()->Body().LocalRotation() * Forward).y);
        }
        dips.push_back(deepest);
    }
    EXPECT_GT(dips[0], 0.02f);
    for (float dip : dips) EXPECT_NEAR(dip / dips[0], 1, 0.25f);
}

TEST(VaelPrototypeVehicle, WhoPushesItLeavesSteps) {
    TestGame game;
    auto steps = [&] { return game.Player().Object().Get<VaelPlayerVisual>()->footfalls; };
    for (auto [row, walks] : {std::pair(VaelPrototypeCatalog::PushSweeper, true),
                              std::pair(VaelPrototypeCatalog::RideOnSweeper, false),
                              std::pair(VaelPrototypeCatalog::CrewTransport, false)}) {
        TestVehicle vehicle(game, row, {0, 0.3f, -2.5f});
        game.Seconds(1);
        ASSERT_TRUE(vehicle->Enter(game.Player()));
        game.Seconds(0.5);
        int before = steps();
        game.Hold(Key::W, 4);
        EXPECT_EQ(steps() - before > 2, walks) << row;
        vehicle->Exit();
        game.Land();
    }
}

TEST(VaelPrototypeVehicle, CarriesWhoStandsOnIt) {
    TestGame game;
    TestVehicle van(game, VaelPrototypeCatalog::CrewTransport);
    game.Seconds(1.5);
    MoonPlace here(van.Position(), van->Object().ForwardAxis());
    game.Player().Place(here.Offset({0, 4.6f, 0}), here.ahead, 0);
    game.Land();
    van.Drive(0.6f, 0, 4);
    Vec3 on = van->Object().PointToLocal(Vec3(game.Position()));
    EXPECT_GT(on.y, 4) << "he still stands on the roof";
    EXPECT_LT(Length(Vec2(on.x, on.z)), 0.5f);
    EXPECT_FALSE(game.Player().Knocked());
}

/// A vehicle loads as many of the capsules near it as it can carry, and unloads them at the place to which it
/// has driven.
TEST(VaelPrototypeVehicle, LoadsAndUnloadsCapsules) {
    TestGame game;
    TestVehicle lunar(game, VaelPrototypeCatalog::LunarSweeper);
    game.Seconds(1);
    WorldCapsules& capsules = game.World().capsules;
    MoonPlace here(lunar.Position(), lunar->Object().ForwardAxis());
    std::vector<CapsuleId> ids;
    for (int i = 0; i < 6; i++) {
        Vec3 place(here.Offset({1.8f + 0.3f * float(i % 2), 0, -0.5f * float(i)}));
        ids.push_back(capsules.MakeCapsule(
            {.owner = lunar->Player(), .kilograms = 1, .capacity = 1, .position = place, .up = here.up}));
        ASSERT_TRUE(ids.back());
    }
    auto loaded = [&] {
        return std::ranges::count_if(
            ids, [&](CapsuleId id) { return capsules.Holder(id).vehicle == lunar->Storage(); });
    };
    lunar->MoveCargo();
    EXPECT_EQ(loaded(), lunar->Spec().capacity);
    lunar.Drive(1, 0, 2);
    lunar->Steer({});
    game.Seconds(2);
    lunar->MoveCargo();
    EXPECT_EQ(loaded(), 0);
    EXPECT_EQ(std::ranges::count_if(ids,
                                    [&](CapsuleId id) {
                                        return Distance(capsules.Find(id)->position, Vec3(lunar.Position())) <
                                               5;
                                    }),
              lunar->Spec().capacity)
        << "they came along";
    lunar->MoveCargo();
    EXPECT_EQ(loaded(), lunar->Spec().capacity) << "it reaches all that it has unloaded";
    for (CapsuleId id : ids) capsules.RemoveCapsule(id);
}

// Capsules without room go back to where they were loaded, which may be far away.
TEST(VaelPrototypeVehicle, UnloadsBesideCapsulesThatItBroughtBefore) {
    TestGame game;
    TestVehicle rover(game, VaelPrototypeCatalog::MegaVacuumRover);
    game.Seconds(1);
    WorldCapsules& capsules = game.World().capsules;
    MoonPlace here(rover.Position(), rover->Object().ForwardAxis());
    Vec3 far(here.Offset({0, 0, 60}));
    std::vector<CapsuleId> ids;
    for (int trip = 0; trip < 8; trip++) { // so many that most capsules aren't solid any more
        for (int i = 0; i < rover->Spec().capacity; i++) {
            ids.push_back(capsules.MakeCapsule(
                {.owner = rover->Player(), .kilograms = 1, .capacity = 1, .position = far, .up = here.up}));
            ASSERT_TRUE(capsules.LoadCapsule(rover->Player(), ids.back(), rover->Storage(), far));
        }
        rover->MoveCargo();
        game.Seconds(0.5);
    }
    for (CapsuleId id : ids) {
        Vec3 place = capsules.Find(id)->position;
        EXPECT_LT(Distance(place, Vec3(rover.Position())), 7);
        capsules.RemoveCapsule(id);
        std::vector<const VaelDroppedCanister*> others;
        capsules.NearbyCapsules(place, 0.4f, others);
        EXPECT_TRUE(others.empty()) << "one is inside another";
    }
}

TEST(VaelPrototypeVehicle, KnocksCapsulesOutOfItsWay) {
    for (float ahead : {3.0f, 1.5f}) { // metres; the second capsule is just in front of the sweeper's head
        SCOPED_TRACE(ahead);
        TestGame game;
        TestVehicle push(game, VaelPrototypeCatalog::PushSweeper);
        game.Seconds(1);
        MoonPlace here(push.Position(), push->Object().ForwardAxis());
        Vec3 place(here.Offset({0, 0, ahead}));
        CapsuleId id = game.World().capsules.MakeCapsule(
            {.owner = push->Player(), .kilograms = 1, .capacity = 1, .position = place, .up = here.up});
        game.Seconds(1);
        push.Drive(1, 0, 4);
        EXPECT_GT(Distance(push.Position(), here.position), 6);
        push->Steer({});
        game.Seconds(6);
        ASSERT_TRUE(game.World().capsules.Find(id));
        EXPECT_FALSE(game.World().capsules.IsCapsuleCarried(id)) << "it has come to rest";
        EXPECT_GT(Distance(game.World().capsules.Find(id)->position, place), 0.5f);
        game.World().capsules.RemoveCapsule(id);
    }
}

TEST(VaelPrototypeVehicle, ItsDriverLooksPastCapsulesThatLieOnIt) {
    TestGame game;
    TestVehicle sweeper(game, VaelPrototypeCatalog::RideOnSweeper, {0, 0.3f, -2.5f});
    game.Seconds(1);
    ASSERT_TRUE(sweeper->Enter(game.Player()));
    game.Seconds(1);
    auto cameraAway = [&] { return Distance(Camera::Main()->Object().ExactPosition(), sweeper.Position()); };
    double before = cameraAway();
    MoonPlace here(sweeper.Position(), sweeper->Object().ForwardAxis());
    std::vector<CapsuleId> capsules;
    for (float high : {0.6f, 1.0f, 1.4f, 1.8f})
        capsules.push_back(game.World().capsules.MakeCapsule({.owner = sweeper->Player(),
                                                              .kilograms = 1,
                                                              .capacity = 1,
                                                              .position = Vec3(here.Offset({0, high, -0.6f})),
                                                              .up = here.up}));
    game.Seconds(0.5);
    EXPECT_NEAR(cameraAway(), before, 0.3);
    for (CapsuleId id : capsules) game.World().capsules.RemoveCapsule(id);
}

TEST(VaelPrototypeVehicle, ComesBackFromBelowTheGround) {
    TestGame game;
    TestVehicle vehicle(game, VaelPrototypeCatalog::RideOnSweeper);
    vehicle.Drive(0, 0, 1);
    vehicle->Object().SetPosition(vehicle.Position() - DVec3(MoonPlace::UpAt(vehicle.Position()) * 20.0f));
    vehicle.Drive(0, 0, 4);
    EXPECT_NEAR(vehicle.Height(), 0, 0.5f);
}

/// Drives all five vehicles about at random for a minute. VAEL_DRIVING_MINUTES=60 makes it an hour.
TEST(VaelPrototypeVehicle, NeverFallsThroughTheGround) {
    TestGame game;
    std::vector<std::unique_ptr<TestVehicle>> all;
    for (int i = 0; i < 5; i++)
        all.push_back(std::make_unique<TestVehicle>(game, Rows[i], Vec3(6 * float(i) - 12, 0.3f, -12)));
    const char* asked = std::getenv("VAEL_DRIVING_MINUTES");
    int turns = (asked ? std::atoi(asked) : 1) * 30, flips = 0, stuck = 0;
    std::vector<int> lying(all.size());
    for (int turn = 0; turn < turns; turn++) {
        for (size_t i = 0; i < all.size(); i++) {
            TestVehicle& vehicle = *all[i];
            vehicle->Steer(VehicleControls{.throttle = random::Range(-0.3f, 1.0f) > 0 ? 1.0f : -1.0f,
                                           .steer = random::Range(-1.0f, 1.0f),
                                           .airPitch = random::Range(-1.0f, 1.0f),
                                           .boost = random::Range(0, 2) == 1,
                                           .work = random::Range(0, 2) == 1});
            if (vehicle->Overturned()) {
                flips++;
                vehicle->FlipUpright();
            }
            lying[i] = vehicle->Overturned() && !vehicle->Flipping() ? lying[i] + 1 : 0;
            stuck += lying[i] == 5;
            ASSERT_GT(vehicle.Height(), -1.5f) << "vehicle " << Rows[i] << " in turn " << turn;
            ASSERT_LT(vehicle.Height(), 60);
        }
        game.Seconds(2);
    }
    EXPECT_EQ(stuck, 0);
    RecordProperty("flips", flips);
}

} // namespace
