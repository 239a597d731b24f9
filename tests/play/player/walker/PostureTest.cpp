#include "TestGame.h"
#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/walker/Carrier.h"
#include "play/tools/pose/VaelGloveArm.h"
#include "play/vehicles/VaelRunOver.h"

#include <gtest/gtest.h>

namespace {

/// A car that stays where it is put.
class Car final : public Ride {
    COMPONENT(Car, Ride);
    Vec3 velocity{0};
    bool upright = true;
    Vec3 Velocity() const override { return velocity; }
    bool Upright() const override { return upright; }
};

class Belt final : public Carrier {
    COMPONENT(Belt, Carrier);
    Vec3 speed{0};
    Vec3 VelocityAt(Vec3) const override { return speed; }
};

class PostureTest : public testing::Test {
protected:
    ~PostureTest() override {
        if (thing) thing->DestroyNow();
    }
    SceneObject& Thing(Vec3 offset) {
        SceneObject& object = SceneObject::Create("thing");
        object.SetPose(player.Where().Offset(offset), player.Where().Rotation());
        thing = object;
        return object;
    }
    bool BodyIsHis() const {
        return !player.Object().Get<Body>()->Kinematic() && player.Object().Get<CapsuleCollider>()->Enabled();
    }

    TestGame game;
    VaelWalker& player = game.Player();
    Ref<SceneObject> thing;
};

// A player who gets out of a vehicle on a slope may be put where the ground is higher than the vehicle.
TEST_F(PostureTest, WhoIsPutIntoTheGroundStandsOnIt) {
    player.Teleport(player.Where().Offset({0, 3, 90}));
    game.Land();
    DVec3 stood = game.Position();
    for (float deep : {0.5f, 1.1f, 2.0f, 40.0f}) {
        player.Teleport(stood - DVec3(player.Up() * deep));
        game.Seconds(1);
        EXPECT_NEAR(game.FeetAboveGround(), 0, 0.1f) << deep;
    }
}

TEST_F(PostureTest, WhatMovesUnderThePlayersFeetCarriesThem) {
    struct Case {
        const char* name;
        Vec3 speed; // metres per second to the right, up and ahead
        bool belt;
    };
    for (const Case& c : {Case{"sideways", {2, 0, 0}, false},
                          {"up", {0, 1, 0}, false},
                          {"down", {0, -1, 0}, false},
                          {"belt", {0, 0, 1.5f}, true}}) {
        SCOPED_TRACE(c.name);
        game.Player().ReturnToStation();
        game.Land();
        MoonPlace start = player.Where();
        float height = c.speed.y < 0 ? 4 : 0.5f;
        SceneObject& deck = Thing({0, height - 1.3f, 0});
        deck.Add<BoxCollider>(Vec3(0), Vec3(8, 0.2f, 8));
        Vec3 velocity = start.Rotation() * c.speed;
        Body* body = nullptr;
        if (c.belt) {
            deck.Add<Belt>().speed = velocity;
        } else {
            body = &deck.Add<Body>();
            body->SetKinematic(true);
        }
        player.Teleport(start.Offset({0, height, 0}));
        game.Land();
        DVec3 from = game.Position(), deckFrom = deck.ExactPosition();
        float behind = 0; // how many metres the player lags behind the deck
        for (int i = 0; i < 120; i++) {
            if (body) body->MoveTo(body->ExactPosition() + DVec3(velocity / 60.0f), body->Rotation());
            game.Frames(1);
            float deckWay =
                c.belt ? Length(velocity) * float(i + 1) / 60 : Length(deck.ExactPosition() - deckFrom);
            float now = deckWay - Dot(Vec3(game.Position() - from), Normalize(velocity));
            if (i > 40) EXPECT_NEAR(now, behind, 0.02f) << "he shakes";
            behind = now;
        }
        EXPECT_NEAR(behind, 0, 0.25f);
        EXPECT_TRUE(player.Grounded());
        EXPECT_LT(Length(player.OwnVelocity()), 0.3f) << "his own steps";
        deck.DestroyNow();
    }
}

TEST_F(PostureTest, SitsWhereTheVehicleGoesAndGetsOutOnFoot) {
    SceneObject& car = Thing({3, 1, 0});
    auto& ride = car.Add<Car>();
    SceneObject& seat = SceneObject::Create("seat", &car);
    seat.SetLocalPosition({0, 1, 0});
    for (bool driver : {true, false}) {
        driver ? player.MountVehicle(seat) : player.MountPassenger(seat, car);
        car.SetPosition(car.ExactPosition() + DVec3(player.Heading() * 5.0f));
        game.Frames(2);
        EXPECT_LT(Distance(game.Position(), seat.ExactPosition()), 0.01);
        EXPECT_TRUE(player.Mounted() && player.Passenger() == !driver && !BodyIsHis());
        EXPECT_FALSE(player.MayReach() || player.MayAct());
        bool behind = Distance(player.viewCamera->Object().ExactPosition(), game.Position()) > 3;
        EXPECT_EQ(behind, driver) << "a passenger looks out of his eyes, as on foot";
        game.Press(Key::C);
        game.Frames(2);
        EXPECT_EQ(player.SeatedFirstPerson(), false);

        player.LeaveVehicle(player.Where().Offset({2, 1, 0}));
        EXPECT_TRUE(BodyIsHis() && !player.Mounted());
        game.Land();
    }
    player.MountVehicle(seat);
    car.DestroyNow();
    game.Frames(2);
    EXPECT_TRUE(BodyIsHis()) << "a vehicle that is gone leaves him standing";
    (void)ride;
}

TEST_F(PostureTest, TheDriversCameraSwingsBackBehindTheMovingVehicle) {
    SceneObject& car = Thing({3, 1, 0});
    auto& ride = car.Add<Car>();
    player.MountVehicle(car);
    auto aside = [&] { return Angle(player.Heading(), ProjectOnPlane(car.ForwardAxis(), player.Up())); };
    game.MoveMouse({500, 0});
    float turned = aside();
    EXPECT_GT(turned, 20);
    game.Seconds(3);
    EXPECT_NEAR(aside(), turned, 1) << "while it stands";
    ride.velocity = car.ForwardAxis() * 5.0f;
    game.MoveMouse({1, 0});
    game.Seconds(1);
    EXPECT_GT(aside(), turned - 2) << "he has just looked";
    game.Seconds(3);
    EXPECT_LT(aside(), 2);
    player.LeaveVehicle(player.Where().Offset({2, 1, 0}));
}

TEST_F(PostureTest, TheDriversViewDoesntTrembleOnAStraightWay) {
    SceneObject& car = Thing({3, 1, 0});
    car.Add<Car>();
    player.MountVehicle(car);
    MoonPlace way(car.ExactPosition(), car.ForwardAxis());
    for (int frame = 0; frame < 240; frame++) {
        way = way.MovedTo(way.Offset({0, 0, 0.1f}));
        car.SetPose(way.position, way.Rotation());
        game.Frames(1);
        EXPECT_NEAR(Dot(player.viewCamera->Object().ForwardAxis(), car.RightAxis()), 0, 2e-5f);
    }
    player.LeaveVehicle(player.Where().Offset({2, 1, 0}));
}

TEST_F(PostureTest, FallsLiesAndGetsUpInTheSamePlace) {
    auto& fall = VaelRunOver::Of(player.Object());
    const SceneObject& body = player.Object().Get<VaelPlayerVisual>()->animator->Object();
    const SceneObject& head = *VaelGloveArm::Bone(body, BoneRole::Head);
    Vec3 onNeck = head.LocalPosition();
    DVec3 start = game.Position();
    MoonPlace here = player.Where();
    ASSERT_TRUE(
        fall.Knock("a car", VaelRunOver::Launch(here.up, here.ahead * 8.0f, here.Offset({0, 0, -2}), start)));
    EXPECT_FALSE(fall.Knock("a car", here.up)) << "he falls already";
    EXPECT_TRUE(player.Knocked() && fall.Flat() && !player.MayMove() && !player.MayReach());
    game.Hold(Key::W, 1);
    EXPECT_TRUE(game.Until([&] { return !fall.Down(); }, 12));
    EXPECT_TRUE(fall.JustUp());
    EXPECT_TRUE(game.Until([&] { return !player.Knocked(); }, 2));
    EXPECT_FALSE(fall.Knock("a car", here.up)) << "not twice at once";
    EXPECT_GT(Distance(game.Position(), start), 2);
    EXPECT_LT(Distance(head.LocalPosition(), onNeck), 1e-5f) << "each fall would stretch him further";
    EXPECT_TRUE(BodyIsHis());
    game.Land();
    EXPECT_NEAR(game.FeetAboveGround(), 0, 0.1f);
    game.Seconds(1.3);
    EXPECT_TRUE(fall.Knock("a car", here.up * 3.0f));
    game.Frames(5);
    player.SetFlying(true, false);
    player.SetFlying(false, false);
    game.Until([&] { return !player.Knocked(); }, 12);
}

TEST_F(PostureTest, SeenFromBehindTheCameraGlidesWhenThePlayerGetsUp) {
    player.CycleView();
    game.Seconds(1.5); // after an earlier test's fall, the player can't fall again for 1.2 s
    auto& fall = VaelRunOver::Of(player.Object());
    MoonPlace here = player.Where();
    ASSERT_TRUE(fall.Knock("a car", VaelRunOver::Launch(here.up, Cross(here.up, here.ahead) * 8.0f,
                                                        here.Offset({0, 0, -2}), here.position)));
    const SceneObject& eyes = player.viewCamera->Object();
    ASSERT_TRUE(game.Until(
        [&] {
            DVec3 before = eyes.ExactPosition();
            game.Frames(1);
            EXPECT_LT(Distance(eyes.ExactPosition(), before), 1.5);
            return !player.Knocked();
        },
        15));
    game.Seconds(1.3);
}

TEST_F(PostureTest, ALauncherThrowsThePlayerUp) {
    player.Object().Get<Body>()->SetVelocity(player.Up() * 3.0f);
    player.StartClimb({.base = game.Position(), .up = player.Up(), .out = -player.Heading(), .length = 3});
    game.Frames(2);
    float highest = 0;
    DVec3 start = game.Position();
    game.Press(Key::Space);
    for (int i = 0; i < 120; i++) {
        game.Frames(1);
        highest = std::max(highest, Dot(Vec3(game.Position() - start), player.Up()));
    }
    EXPECT_GT(highest, 0.35f) << "a jump off a ladder";
    game.Land();
}

TEST_F(PostureTest, TravelsOnlyOnFootAndWaitsUntilItEnds) {
    SceneObject& car = Thing({3, 1, 0});
    player.MountVehicle(car);
    EXPECT_FALSE(player.TravelTo(VaelStationSites::North));
    player.LeaveVehicle(player.Where().Offset({2, 1, 0}));
    ASSERT_TRUE(player.TravelTo(VaelStationSites::North));
    DVec3 there = game.Position();
    game.Hold(Key::W, 1);
    EXPECT_LT(Distance(game.Position(), there), 0.01);
    EXPECT_FALSE(player.SeesDisplay());
    player.EndTravel();
    game.Land();
    EXPECT_TRUE(BodyIsHis());
}

} // namespace
