#include "TestVehicle.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/dev/FakeCrewmate.h"
#include "play/vehicles/VaelRunOver.h"

#include <gtest/gtest.h>

TEST(VaelVehicleRunOver, ThrowsWhomAMovingVehicleMeetsButNotWhoStandsOnIt) {
    struct Case {
        const char* who;
        float speed, running; ///< speeds of the vehicle and the crewmate in the vehicle's direction, m/s
        float height;         ///< of the crewmate's soles above the ground, in metres
        bool falls;
        bool sat = false; ///< the crewmate sat in the vehicle until now
    };
    TestGame game;
    TestVehicle vehicle(game, VaelPrototypeCatalog::LunarSweeper);
    game.Seconds(1);
    for (auto& [who, speed, running, height, falls, sat] :
         {Case{"runs against it", 0, -4, 0, false}, Case{"rides along as it starts", 3, 0, 1, false},
          Case{"stands in its way", 3, 0, 0, true}, Case{"has just got out", 3, 0, 0, false, true}}) {
        FakeCrewmate friends(game.World(), 7, "Mia");
        if (sat) {
            friends.pose.vehicle = vehicle->Storage();
            friends.Tell();
            friends.pose.vehicle = {};
        }
        for (int frame = 0; frame < 12; frame++) {
            Body& body = *vehicle->Object().Get<Body>();
            MoonPlace here(vehicle.Position(), vehicle->Object().ForwardAxis());
            body.SetVelocity(here.ahead * speed);
            friends.Stand(MoonPlace(here.Offset({0.9f, 0, 0}), here.ahead), here.ahead * running, height);
            friends.Tell();
            game.Frames(1);
        }
        EXPECT_EQ(VaelRunOver::IsFlat(friends.Avatar()->Object()), falls) << who;
        friends.Leave();
        game.Frames(2);
    }
}

TEST(VaelVehicleRunOver, WhoStandsInAVanIsThrownAboutButNotRunOver) {
    TestGame game;
    TestVehicle van(game, VaelPrototypeCatalog::CrewTransport);
    game.Seconds(1);
    VaelWalker& player = game.Player();
    player.Teleport(MoonPlace(van.Position(), van->Object().ForwardAxis()).Offset({0, 1.9f, 0}));
    game.Seconds(1);
    Body& body = *van->Object().Get<Body>();
    for (float speed : {6.0f, 0.0f, -6.0f}) {
        for (int frame = 0; frame < 20; frame++) {
            body.SetVelocity(van->Object().ForwardAxis() * speed);
            game.Frames(1);
        }
        EXPECT_FALSE(VaelRunOver::IsFlat(player.Object())) << speed;
    }
    EXPECT_LT(Distance(game.Position(), van.Position()), 4) << "still in it";
}

TEST(VaelVehicleRunOver, WhoFliesAgainstAParkedOneStaysOnTheirFeet) {
    TestGame game;
    VaelWalker& player = game.Player();
    for (int kind : {VaelPrototypeCatalog::PushSweeper, VaelPrototypeCatalog::CrewTransport}) {
        TestVehicle vehicle(game, kind);
        game.Seconds(1);
        MoonPlace beside(vehicle.Position(), vehicle->Object().RightAxis());
        player.Teleport(beside.Offset({0, 1.2f, -4}));
        for (int frame = 0; frame < 60; frame++) {
            if (frame < 15) player.Object().Get<Body>()->SetVelocity(beside.ahead * 15.0f);
            game.Frames(1);
            ASSERT_FALSE(VaelRunOver::IsFlat(player.Object())) << kind << " after frame " << frame;
        }
        // But a vehicle that starts moving while the player flies towards it runs over them.
        beside = MoonPlace(vehicle.Position(), vehicle->Object().RightAxis());
        player.Teleport(beside.Offset({0, 1.2f, -4}));
        for (int frame = 0; frame < 90 && !VaelRunOver::IsFlat(player.Object()); frame++) {
            player.Object().Get<Body>()->SetVelocity(beside.ahead * 4.0f);
            if (frame > 40) vehicle->Object().Get<Body>()->SetVelocity(beside.ahead * -7.0f);
            game.Frames(1);
        }
        EXPECT_TRUE(VaelRunOver::IsFlat(player.Object())) << kind;
        game.Seconds(8); // until the player has got up
    }
}

TEST(VaelVehicleRunOver, WhoJumpsOntoADrivingPushSweeperStandsOnIt) {
    TestGame game;
    TestVehicle sweeper(game, VaelPrototypeCatalog::PushSweeper);
    game.Seconds(1);
    VaelWalker& player = game.Player();
    const SceneObject& object = sweeper->Object();
    player.Teleport(DVec3(object.PointToWorld({0, 2, -0.5f})));
    player.Object().Get<Body>()->SetVelocity(object.ForwardAxis() * 5.0f);
    EXPECT_TRUE(game.Until([&] {
        object.Get<Body>()->SetVelocity(object.ForwardAxis() * 2.0f);
        return player.Grounded() || VaelRunOver::IsFlat(player.Object());
    }));
    EXPECT_FALSE(VaelRunOver::IsFlat(player.Object()));
    EXPECT_GT(object.PointToLocal(player.Object().Position()).y, 1.5f);
}
