#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "TestGame.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/view/VaelVehicleLights.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

#include <gtest/gtest.h>

namespace {

VaelRemoteVehicle& Crewmates(VaelWorld& world, const MoonPlace& at,
                             int row = VaelPrototypeCatalog::RideOnSweeper) {
    SceneObject& object = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row))->Create();
    object.SetPose(at.position, at.Rotation());
    auto& vehicle = object.Add<VaelRemoteVehicle>();
    vehicle.Initialize(world, row, "garage/1/1/crew-7");
    vehicle.Park(Vec3(at.position), at.Rotation(), false);
    return vehicle;
}

} // namespace

// A crewmate drives by. Their vehicle moves smoothly to where their computer says it is, pushes whatever is
// in its way, and afterwards stands where the world has parked it.
TEST(VaelRemoteVehicle, DrivesAsItIsToldAndPushesWhatIsInItsWay) {
    TestGame game;
    VaelWorld& world = game.World();
    MoonPlace start = game.Player().Where();
    start = start.MovedTo(start.Offset({0, 0, -12}));
    start.Turn(180); // away from the collector, which the player looks at
    start.position = DVec3(start.up) * double(world.ground.MeshGround(start.up) + 0.4f);
    VaelRemoteVehicle& vehicle = Crewmates(world, start);
    SceneObject& object = vehicle.Object();

    SceneObject& box = SceneObject::Create("Box");
    box.Add<BoxCollider>(Vec3(0), Vec3(1));
    box.SetPose(start.Offset({0, 0.6f, 7}), start.Rotation());
    box.Add<Body>().SetMass(20);
    game.Seconds(0.5);
    DVec3 lay = box.ExactPosition();
    EXPECT_EQ(vehicle.Driver(), "");

    constexpr float Speed = 5;
    double worst = 0;
    DVec3 last = object.ExactPosition();
    for (int message = 0; message < 40; message++) {
        float way = Speed * float(message) / 15;
        VehicleState state{.position = Vec3(start.Offset({0, 0, way})),
                           .velocity = start.ahead * Speed,
                           .rotation = start.Rotation(),
                           .flags = VehicleState::Lights};
        vehicle.Receive(state, 100 + message / 15.0, "Anna");
        for (int frame = 0; frame < 4; frame++) {
            game.Frames(1);
            worst = std::max(worst, Distance(object.ExactPosition(), last));
            last = object.ExactPosition();
        }
    }
    EXPECT_EQ(vehicle.Driver(), "Anna");
    EXPECT_GT(Distance(object.ExactPosition(), start.position), 10);
    EXPECT_LT(worst, 3 * Speed / 60) << "it never jumps";
    EXPECT_GT(Distance(box.ExactPosition(), lay), 2) << "it pushed the box along";

    vehicle.Park(Vec3(start.Offset({0, 0, 14})), start.Rotation(), true);
    game.Seconds(4);
    EXPECT_EQ(vehicle.Driver(), "");
    EXPECT_LT(Distance(object.ExactPosition(), start.Offset({0, 0, 14})), 0.02);
    EXPECT_TRUE(object.Get<VaelVehicleLights>()->On()) << "as its driver sees it";
    object.Destroy();
    box.Destroy();
}

// The vehicle stands 50 m away, and its driver's first message already reports it 4 m from the player. It
// must jump there, and run over nobody in between.
TEST(VaelRemoteVehicle, AppearsBesideThePlayerWithoutHittingThem) {
    TestGame game;
    VaelWorld& world = game.World();
    MoonPlace player = game.Player().Where();
    auto ground = [&](Vec3 offset) {
        MoonPlace there = player.MovedTo(player.Offset(offset));
        there.position = DVec3(there.up) * double(world.ground.MeshGround(there.up) + 0.4f);
        return there;
    };
    VaelRemoteVehicle& vehicle = Crewmates(world, ground({0, 0, -50}));
    game.Seconds(0.5);
    MoonPlace beside = ground({0, 0, -4});
    for (int message = 0; message < 15; message++) {
        vehicle.Receive({.position = Vec3(beside.position), .rotation = beside.Rotation()},
                        100 + message / 15.0, "Anna");
        game.Frames(4);
        EXPECT_FALSE(game.Player().Knocked());
    }
    EXPECT_LT(Distance(vehicle.Object().ExactPosition(), beside.position), 0.1);
    vehicle.Object().Destroy();
}

TEST(VaelRemoteVehicle, ASlowBumpThrowsNobodyFarWhenTheGameStutters) {
    TestGame game;
    VaelWorld& world = game.World();
    MoonPlace player = game.Player().Where(), start = player.MovedTo(player.Offset({0, 0, -8}));
    start.position = DVec3(start.up) * double(world.ground.MeshGround(start.up) + 0.4f);
    VaelRemoteVehicle& vehicle = Crewmates(world, start);
    game.Seconds(0.5);
    constexpr float Speed = 4;
    for (int message = 0; message < 60 && !game.Player().Knocked(); message++) {
        vehicle.Receive({.position = Vec3(start.Offset({0, 0, Speed * float(message) / 15})),
                         .velocity = start.ahead * Speed,
                         .rotation = start.Rotation()},
                        100 + message / 15.0, "Anna");
        if (message % 4 == 3) Frame::Run(4 / 15.0);
    }
    EXPECT_TRUE(game.Player().Knocked());
    game.Seconds(1);
    EXPECT_LT(Distance(game.Position(), player.position), 9);
    vehicle.Object().Destroy();
}

TEST(VaelRemoteVehicle, WhoStepsOutOfARollingOneIsntRunOverByIt) {
    TestGame game;
    VaelWorld& world = game.World();
    MoonPlace start = game.Player().Where();
    start = start.MovedTo(start.Offset({0, 0, -12}));
    start.Turn(180);
    start.position = DVec3(start.up) * double(world.ground.MeshGround(start.up) + 0.4f);
    VaelRemoteVehicle& van = Crewmates(world, start, VaelPrototypeCatalog::CrewTransport);
    game.Seconds(0.5);
    game.Player().Teleport(start.Offset({3, 1, 0}));
    ASSERT_TRUE(van.Board(game.Player()));
    float way = 0;
    int message = 0;
    auto drive = [&](float speed, int messages) {
        for (int end = message + messages; message < end && !game.Player().Knocked(); message++) {
            way += speed / 15;
            van.Receive({.position = Vec3(start.Offset({0, 0, way})),
                         .velocity = start.ahead * speed,
                         .rotation = start.Rotation()},
                        100 + message / 15.0, "Anna");
            game.Frames(4);
        }
    };
    drive(7, 20);
    game.Player().Object().Get<VaelVehiclePassenger>()->GetOut();
    drive(7, 30);
    EXPECT_FALSE(game.Player().Knocked());
    game.Player().Teleport(start.Offset({0, 1, way + 8}));
    drive(7, 30);
    EXPECT_TRUE(game.Player().Knocked()) << "they had got clear of it";
    van.Object().Destroy();
}
