#include "play/vehicles/fleet/VaelFleet.h"
#include "TestGame.h"
#include "engine/physics/BoxCollider.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/map/MapMark.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/crew/WorldCrew.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>

namespace {

/// The vehicle of a friend who isn't playing now. Its garage is 60 m from where the player starts.
struct FriendsVehicle {
    TestGame game{true};
    VaelWorld& world = game.World();
    MoonPlace here = game.Player().Where();
    VaelOwnedVehicle vehicle;

    explicit FriendsVehicle(int kind) {
        here.Turn(180); // away from the collector, towards open ground
        vehicle.garage = StructureId(1);
        vehicle.vehicle = uint8_t(kind);
        vehicle.owner = "crew-7";
        vehicle.inWorld = true;
        vehicle.rotation = here.Rotation();
    }
    ~FriendsVehicle() {
        world.structures.Restore({}); // removes the garage, and the vehicle with it
        game.Seconds(1);
    }
    Vec3 Ground(Vec3 offset) const {
        Vec3 up(Normalize(here.Offset(offset)));
        return up * (world.ground.MeshGround(up) + offset.y);
    }
    /// Puts the vehicle at an offset in metres from where the player stood at first.
    void StandAt(Vec3 offset) {
        VaelLooseDustSnapshot save;
        save.structures.push_back({.id = StructureId(1),
                                   .kind = structure::Garage,
                                   .owner = "local",
                                   .position = Ground({0, 0, 60}),
                                   .placedPose = true,
                                   .rotation = here.Rotation()});
        save.nextStructureId = 2;
        vehicle.position = Ground(offset);
        save.ownedVehicles.push_back(vehicle);
        world.structures.Restore(save);
        world.vehicles.Restore(save);
        game.Seconds(1);
    }
};

} // namespace

// A friend left their sweeper outside and isn't playing now. It stays there, and anybody may drive it.
TEST(VaelFleet, WhatAFriendLeftBehindCanBeDriven) {
    FriendsVehicle left(VaelPrototypeCatalog::RideOnSweeper);
    left.StandAt({0, 0.3f, 4});
    TestGame& game = left.game;
    VaelWorld& world = left.world;

    StorageId id = left.vehicle.Storage();
    auto& fleet = *world.Object().Get<VaelFleet>();
    ASSERT_TRUE(fleet.Find(id));
    EXPECT_FALSE(fleet.Own(id));
    EXPECT_EQ(fleet.Find(id)->Label(), "A crewmate's ride-on sweeper");
    auto onTheMap = [&] {
        std::vector<MapMark> marks;
        ListMarks(world, marks);
        auto mark = std::ranges::find(marks, MapMark::Kind::Vehicle, &MapMark::kind);
        return mark == marks.end() ? "" : NameOf(world, *mark);
    };
    EXPECT_EQ(onTheMap(), "A crewmate's ride-on sweeper");
    EXPECT_TRUE(fleet.Find(id)->Enter(game.Player()));
    game.Seconds(0.5);
    EXPECT_EQ(onTheMap(), "") << "its driver has a mark";
    ASSERT_TRUE(fleet.Own(id));
    EXPECT_TRUE(fleet.Own(id)->IsDriven());
    EXPECT_EQ(FindAll<VaelRemoteVehicle>().size(), 0u);
    EXPECT_EQ(fleet.Driving()->vehicle, id);

    // Removing the garage also removes its vehicle, and the player is back on their feet.
    world.structures.Restore({});
    game.Seconds(1);
    EXPECT_FALSE(fleet.Find(id));
    EXPECT_FALSE(game.Player().Mounted());
    game.Land();
}

TEST(VaelFleet, WhatIsParkedFarAwayIsKeptWhereItStood) {
    FriendsVehicle parked(VaelPrototypeCatalog::RideOnSweeper);
    parked.vehicle.owner = "local";
    parked.StandAt({0, 0, 400});
    StorageId id = parked.vehicle.Storage();
    ASSERT_TRUE(parked.world.Object().Get<VaelFleet>()->Own(id));
    EXPECT_LT(Distance(parked.world.vehicles.Find(id)->position, parked.vehicle.position), 0.01f);
    const auto& view =
        *parked.world.Object().Get<VaelFleet>()->Own(id)->Object().Get<VaelAuthoredVehicleView>();
    for (float travel : view.motion.travel) EXPECT_EQ(travel, 0) << "its wheels stand on the ground";
}

TEST(VaelFleet, WhoLeavesTheCrewLeavesTheirCapsulesBesideTheirVehicle) {
    FriendsVehicle left(VaelPrototypeCatalog::RideOnSweeper);
    left.StandAt({0, 0.3f, 40});
    SceneObject& wall = SceneObject::Create("wall on its right");
    wall.SetPose(DVec3(left.vehicle.position), left.vehicle.rotation);
    wall.Add<BoxCollider>(Vec3(3, 0, 0), Vec3(2, 4, 6));
    WorldCapsules& capsules = left.world.capsules;
    Vec3 far = left.Ground({0, 0, 4}), up = Normalize(far);
    CapsuleId capsule =
        capsules.MakeCapsule({.owner = "local", .kilograms = 1, .capacity = 1, .position = far, .up = up});
    ASSERT_TRUE(capsules.LoadCapsule("crew-7", capsule, left.vehicle.Storage(), far));
    auto& fleet = *left.world.Object().Get<VaelFleet>();
    auto seen = [&] {
        return fleet.Find(left.vehicle.Storage())->Object().InChildren<VaelDustCanisterView>();
    };
    EXPECT_TRUE(seen()) << "others don't see it on the vehicle";
    fleet.SetDownCargoOf("crew-7");
    left.game.Frames(1);
    EXPECT_FALSE(seen());
    EXPECT_FALSE(capsules.IsCapsuleCarried(capsule));
    EXPECT_LT(Distance(capsules.Find(capsule)->position, left.vehicle.position), 3);
    wall.DestroyNow();
}

// Its owner calls it back into the hall from just outside, and the player stands in between.
TEST(VaelFleet, AVehicleThatIsCalledBackRunsOverNobody) {
    FriendsVehicle called(VaelPrototypeCatalog::RideOnSweeper);
    called.StandAt({0, 0.3f, 4});
    TestGame& game = called.game;
    game.Player().Teleport(DVec3(called.Ground({0, 1, 45})));
    ASSERT_TRUE(game.Until([] { return VaelGarage::Find(StructureId(1)); }));
    VaelGarage::Place hall = VaelGarage::Find(StructureId(1))->Spot();
    auto before = [&](float ahead) { return hall.position + DVec3(hall.rotation * Vec3(0, 0, ahead)); };
    Ride* ride = called.world.Object().Get<VaelFleet>()->Find(called.vehicle.Storage());
    auto& vehicle = *ride->Object().Get<VaelRemoteVehicle>();
    vehicle.Park(Vec3(before(7)), hall.rotation, false);
    game.Seconds(1);
    game.Player().Teleport(before(3.5f) + DVec3(game.Player().Up()));
    game.Seconds(1);
    vehicle.Park(Vec3(hall.position), hall.rotation, false);
    EXPECT_FALSE(game.Until([&] { return game.Player().Knocked(); }, 2));
    EXPECT_LT(Distance(vehicle.Object().ExactPosition(), hall.position), 0.1);
}

TEST(VaelFleet, CapsulesOnTheRoofFallWhenAVehicleIsSentHome) {
    FriendsVehicle parked(VaelPrototypeCatalog::CrewTransport);
    parked.vehicle.owner = "local";
    parked.StandAt({0, 0, 8});
    WorldCapsules& capsules = parked.world.capsules;
    Vec3 roof = parked.Ground({0, 3.4f, 8});
    CapsuleId id = capsules.MakeCapsule(
        {.owner = "local", .kilograms = 1, .capacity = 1, .position = roof, .up = Normalize(roof)});
    EXPECT_TRUE(parked.world.vehicles.holders.RecallToGarage(parked.vehicle.Storage()));
    parked.game.Seconds(1);
    EXPECT_LT(Distance(capsules.Find(id)->position, parked.Ground({0, 0, 8})), 0.1f);
}

TEST(VaelFleet, AVehicleThatIsSentHomeOrSoldLeavesItsPassengers) {
    for (bool sold : {false, true}) {
        FriendsVehicle left(VaelPrototypeCatalog::CrewTransport);
        left.StandAt({0, 0.3f, 4});
        VaelWalker& player = left.game.Player();
        Ride* van = left.world.Object().Get<VaelFleet>()->Find(left.vehicle.Storage());
        ASSERT_TRUE(van && VaelVehiclePassenger::Board(player, *van));
        left.game.Seconds(0.5);
        ASSERT_TRUE(player.Passenger());
        if (sold) {
            left.world.structures.Restore({}); // a garage is sold together with its vehicles
            left.game.Seconds(1);
        } else {
            left.vehicle.inWorld = false;
            left.StandAt({0, 0.3f, 4});
        }
        EXPECT_FALSE(player.Mounted()) << "he would sit in the air";
    }
}

// A crewmate says that they are driving a vehicle far away, but another player has it. That must not move its
// passengers.
TEST(VaelFleet, OnlyWhoHasAVehicleCarriesItsPassengersAway) {
    FriendsVehicle van(VaelPrototypeCatalog::CrewTransport);
    van.vehicle.holder = PlayerId::Host();
    VaelCrew::Join("", 7);
    WorldCrew& crew = van.world.crew;
    for (uint64_t id : {7, 8}) crew.Connect({id}, [](auto, bool) {});
    van.StandAt({0, 0.3f, 4});
    StorageId id = van.vehicle.Storage();
    ASSERT_TRUE(
        VaelVehiclePassenger::Board(van.game.Player(), *van.world.Object().Get<VaelFleet>()->Find(id)));
    DVec3 before = van.game.Position();
    for (uint64_t driver : {8, 7}) {
        auto& crewmate = VaelRemotePlayer::Spawn(van.world, driver);
        CrewPose pose{.position = van.Ground({0, 0, 90}), .sections = 0, .vehicle = id};
        pose.driven.position = pose.position;
        crewmate.Receive(pose, Time::Unscaled());
        van.game.Seconds(0.5);
        EXPECT_EQ(Distance(van.game.Position(), before) > 50, driver == 7);
        crewmate.Object().Destroy();
    }
    for (uint64_t id : {7, 8}) crew.Forget({id});
    VaelCrew::Leave();
}

// Whether a vehicle is bought, called or moved to where the player stands, they mustn't be trapped in it.
TEST(VaelFleet, WhoStandsWhereAVehicleAppearsCanWalkOn) {
    for (bool stoodElsewhere : {false, true}) {
        FriendsVehicle van(VaelPrototypeCatalog::CrewTransport);
        if (stoodElsewhere) van.StandAt({0, 0, 20});
        van.StandAt({0, 0, -1});
        EXPECT_EQ(FindAll<VaelRemoteVehicle>().size(), 1u);
        double farthest = 0;
        for (int side = 0; side < 4; side++) {
            DVec3 from = van.game.Position();
            van.game.Hold(Key::W, 1);
            farthest = std::max(farthest, Distance(van.game.Position(), from));
            van.game.Player().Face(van.game.Player().Where().Right(), 0);
        }
        EXPECT_GT(farthest, 4);
        EXPECT_LT(van.game.FeetAboveGround(), 0.3f);
    }
}

// On a slow computer, a player drives a vehicle while the host keeps sending the state of all vehicles.
TEST(VaelFleet, ADrivenVehicleKeepsItsSpeedWhenTheHostTellsOfIt) {
    FriendsVehicle van(VaelPrototypeCatalog::CrewTransport);
    van.StandAt({0, 0.3f, 4});
    StorageId id = van.vehicle.Storage();
    auto& fleet = *van.world.Object().Get<VaelFleet>();
    ASSERT_TRUE(fleet.Find(id)->Enter(van.game.Player()));
    van.game.Seconds(0.5);
    ASSERT_TRUE(fleet.Own(id));
    van.game.Hold(Key::W, 2);
    van.game.Hold(Key::W);
    for (int frame = 0; frame < 20; frame++) {
        if (frame % 5 == 0) van.world.vehicles.Changed(id);
        Frame::Run(0.1);
        EXPECT_GT(fleet.Own(id)->ForwardSpeed(), 5) << frame;
    }
}
