#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/kitchen/VaelFloorMugs.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/prompts/Prompts.h"
#include "world/capsules/WorldStations.h"
#include "world/leisure/WorldMugs.h"
#include <gmock/gmock.h>

namespace {

/// A player in front of the kitchen in the home station.
class Coffee : public testing::Test {
protected:
    Coffee() { LookAt(*kitchen.coffeeAim); }

    void LookAt(const BoxCollider& aim) {
        DVec3 there = aim.Object().ExactPosition();
        Vec3 out = kitchen.Object().ForwardAxis();
        game.Player().Teleport(there + DVec3(out * 1.5f));
        game.Land();
        game.Player().LookAt(there);
        game.Frames(3);
    }
    std::vector<std::string> Offered() {
        std::vector<std::string> titles;
        for (auto& card : game.Player().Object().Get<Prompts>()->Cards()) titles.push_back(card.title);
        return titles;
    }
    static VaelKitchen& Home() {
        const WorldStations::Station& home = FindFirst<VaelWorld>()->stations.All()[0];
        for (VaelKitchen* one : FindAll<VaelKitchen>()) {
            if (Distance(one->Object().Position(), home.ToWorld(Vec3(0))) < 30) return *one;
        }
        throw std::runtime_error("no kitchen at home");
    }

    TestGame game;
    VaelKitchen& kitchen = Home();
    VaelCoffee& coffee = *game.Player().Object().Get<VaelCoffee>();
    WorldMugs& mugs = game.World().mugs;
};

} // namespace

TEST_F(Coffee, IsMadeTakenDrunkAndTheMugLiesWhereItFell) {
    EXPECT_THAT(Offered(), testing::ElementsAre("Make a coffee"));
    game.Press(Key::E);
    EXPECT_EQ(kitchen.State(), VaelKitchen::Machine::Brewing);
    EXPECT_TRUE(kitchen.mug->Active());
    EXPECT_THAT(Offered(), testing::IsEmpty());
    ASSERT_TRUE(game.Until([&] { return kitchen.State() == VaelKitchen::Machine::Ready; }));
    game.Frames(1);
    EXPECT_THAT(Offered(), testing::ElementsAre("Take your coffee"));
    game.Press(Key::E);
    EXPECT_EQ(coffee.Left(), VaelCoffee::Sips);
    EXPECT_FALSE(kitchen.mug->Active());
    EXPECT_EQ(game.Player().Object().Get<VaelPlayerVisual>()->state.mug, 5);

    // While the player looks at the coffee machine, the key works on the machine and not on the mug in hand.
    game.Press(Key::E);
    EXPECT_EQ(kitchen.State(), VaelKitchen::Machine::Brewing);
    game.Seconds(0.7);
    EXPECT_EQ(coffee.Left(), VaelCoffee::Sips);
    for (int sips = VaelCoffee::Sips; sips > 0; sips--) {
        EXPECT_EQ(coffee.Left(), sips);
        game.Click();
        game.Seconds(1.3);
    }
    EXPECT_FALSE(coffee.Holding()) << "who has emptied it lets it go";
    EXPECT_TRUE(mugs.All().empty());
    ASSERT_TRUE(game.Until([&] { return !mugs.All().empty(); }, 13));
    game.Frames(3);
    const VaelFloorMug mug = mugs.All().begin()->second;
    EXPECT_LT(Distance(mug.position, game.Player().Object().Position()), 6);

    game.Player().LookAt(DVec3(mug.position) + DVec3(mug.rotation * Vec3(0, 0.07f, 0)));
    game.Seconds(0.4);
    EXPECT_THAT(Offered(), testing::ElementsAre("Pick up the mug"));
    game.Press(Key::E);
    EXPECT_TRUE(coffee.Holding());
    EXPECT_EQ(coffee.Left(), 0);
    EXPECT_TRUE(mugs.All().empty());

    LookAt(*kitchen.trashAim);
    EXPECT_THAT(Offered(), testing::ElementsAre("Throw away your mug"));
    game.Press(Key::E);
    EXPECT_FALSE(coffee.Holding());
    EXPECT_TRUE(kitchen.Throwing());
    EXPECT_TRUE(game.Until([&] { return !kitchen.Throwing(); }, 2));
    EXPECT_EQ(game.World().Object().Get<VaelFloorMugs>()->Flying(), 0);
}

// A handle that is in the wall would hold the mug there.
TEST_F(Coffee, AMugDroppedAtAWallStartsBesideItWithItsHandle) {
    const WorldStations::Station& home = game.World().stations.All()[0];
    Vec3 wall = home.rotation * Right;
    uint64_t id = 43;
    for (float aside : {-75, -60, -30, 0, 60}) {
        game.Player().Teleport(DVec3(home.ToWorld({6, 1.6f, -4.5f})));
        game.Player().Face(wall, 0);
        game.Hold(Key::W, 0.5);
        game.Player().Face(AxisTurn(game.Player().Up(), aside) * wall, 10);
        mugs.Lay({.id = ++id, .position = Vec3(game.Position())});
        ASSERT_TRUE(coffee.PickUp(id));
        game.Frames(2);
        ASSERT_TRUE(coffee.Drop());
        const SceneObject* mug = game.World().Object().Find("Coffee mug in flight");
        ASSERT_TRUE(mug);
        Vec3 handle = mug->PointToWorld(Vec3(-0.1f, 0.075f, 0)) - Vec3(game.Position());
        RayHit hit;
        EXPECT_FALSE(RayCast(game.Position(), handle, Length(handle), hit, {.layers = 1})) << aside;
        game.Until([&] { return game.World().Object().Get<VaelFloorMugs>()->Flying() == 0; }, 14);
    }
}

TEST_F(Coffee, AMugWithItsHandleInAWallEndsOnTheFloor) {
    auto& shown = *game.World().Object().Get<VaelFloorMugs>();
    while (!mugs.All().empty()) mugs.Take(mugs.All().begin()->first); // other tests leave some
    const WorldStations::Station& home = game.World().stations.All()[0];
    Vec3 wall = home.rotation * Right, up = home.rotation * Up;
    game.Player().Teleport(DVec3(home.ToWorld({4, 1.6f, -4.5f})));
    game.Frames(2);
    RayHit hit;
    ASSERT_TRUE(RayCast(DVec3(home.ToWorld({6, 1.4f, -4.5f})), wall, 3, hit, {.layers = 1}));
    VaelFloorMug mug{.position = hit.point - wall * 0.06f, .rotation = Look(Cross(up, wall), up)};
    shown.Drop({.mug = mug}, game.Player().Object());
    ASSERT_TRUE(game.Until([&] { return shown.Flying() == 0; }, 13));
    ASSERT_FALSE(mugs.All().empty());
    EXPECT_LT(home.ToLocal(mugs.All().begin()->second.position).y, 0.7f);
}

TEST_F(Coffee, AMugLiesOnAVehicleUntilItDrivesOff) {
    auto& shown = *game.World().Object().Get<VaelFloorMugs>();
    while (!mugs.All().empty()) mugs.Take(mugs.All().begin()->first); // other tests leave some
    SceneObject& vehicle = SceneObject::Create("Vehicle");
    vehicle.SetPose(game.Position() + DVec3(kitchen.Object().ForwardAxis() * 1.5f),
                    game.Player().Object().Rotation());
    vehicle.Add<BoxCollider>(Vec3(0), Vec3(1));
    vehicle.Add<Body>().SetKinematic(true);
    Vec3 up = game.Player().Up(), place = vehicle.Position();
    auto height = [&] {
        EXPECT_TRUE(game.Until([&] { return shown.Flying() == 0; }, 13));
        return mugs.All().empty() ? 0 : Dot(mugs.All().begin()->second.position - place, up);
    };
    shown.Drop({.mug = {.position = place + up * 0.6f}}, game.Player().Object());
    EXPECT_NEAR(height(), 0.5f, 0.1f);
    game.Seconds(1);
    EXPECT_NEAR(height(), 0.5f, 0.1f);
    vehicle.DestroyNow();
    EXPECT_TRUE(game.Until([&] { return shown.Flying() == 1; }, 1));
    EXPECT_LT(height(), -0.5f);
}

TEST_F(Coffee, ACrewmatesMugFliesHereAndLiesWhereTheySay) {
    auto& shown = *game.World().Object().Get<VaelFloorMugs>();
    Vec3 up = game.Player().Up(), place = game.Player().Object().Position() + up;
    mugs.Flung({.mug = {.id = 42, .position = place}, .velocity = up}, Machine{77});
    game.Frames(20);
    EXPECT_EQ(shown.Flying(), 1);
    mugs.Lay({.id = 42, .position = place - up * 1.9f});
    game.Frames(2);
    EXPECT_EQ(shown.Flying(), 1) << "it glides there";
    game.Seconds(0.4);
    EXPECT_EQ(shown.Flying(), 0);
    EXPECT_TRUE(mugs.Take(42));
}
