#include "TestGame.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/conveyors/belts/VaelBeltRiders.h"
#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

struct BeltsInPlay : testing::Test {
    TestGame game{true};
    VaelWorld& world = game.World();
    PlayerId player{game.Player().UpgradePlayer()};
    MoonPlace from;

    /// Puts the player on flat ground, far from the collector.
    BeltsInPlay() {
        MoonPlace home = game.Player().Where();
        auto height = [&](float ahead) {
            return world.ground.MeshGround(Normalize(Vec3(home.Offset({0, 0, ahead}))));
        };
        float ahead = 250;
        while (std::abs(height(ahead + 4) - height(ahead - 4)) > 0.4f) ahead += 4;
        game.Player().Teleport(home.Offset({0, 3, ahead}));
        game.Land();
        from = game.Player().Where();
        world.money.SetTeamDollars(1000);
    }
    /// A place that is `right` and `ahead` metres from where the player starts, and `height` metres above the
    /// highest ground near it.
    Vec3 At(float right, float ahead, float height) {
        float level = 0;
        for (float x = -6; x <= 6; x++) {
            Vec3 up = Normalize(Vec3(from.Offset({x, 0, ahead})));
            level = std::max(level, world.ground.MeshGround(up));
        }
        return Normalize(Vec3(from.Offset({right, 0, ahead}))) * (level + height);
    }
    BeltId Lay(Vec3 start, Vec3 end) {
        Vec3 way = Normalize(end - start);
        std::vector<BeltId> made;
        Answer built = world.belts.Build(
            player,
            std::array{BeltPlan{.start = start, .startDirection = way, .end = end, .endDirection = way}},
            start, &made);
        EXPECT_TRUE(built) << built.Text();
        return made.empty() ? BeltId() : made[0];
    }
    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Frames(3);
    }
};

} // namespace

TEST_F(BeltsInPlay, CarryWhoStandsOnThem) {
    BeltId belt = Lay(At(-6, 4, 0.5f), At(6, 4, 0.5f));
    ASSERT_TRUE(belt);
    game.Frames(2);
    Vec3 top = At(-4, 4, 0.5f), way = world.belts.Find(belt)->startDirection;
    RayHit hit;
    Vec3 up = Normalize(top);
    ASSERT_TRUE(RayCast(DVec3(top + up), -up, 2, hit));
    EXPECT_EQ(BeltMark::Of(hit.collider->Object()), belt);
    EXPECT_NEAR(hit.distance, 1, 0.05f);

    game.Player().Place(DVec3(top + up * 1.2f), way, 0);
    game.Seconds(1);
    Vec3 before(game.Position());
    game.Seconds(2);
    EXPECT_NEAR(Dot(Vec3(game.Position()) - before, way), 2 * BeltTraffic::Speed, 0.2f);
    ASSERT_TRUE(world.belts.Remove(player, belt, Vec3(game.Position())));
    game.Frames(2);
    EXPECT_FALSE(RayCast(DVec3(top + up), -up, 1.2f, hit) && BeltMark::Of(hit.collider->Object()));
}

TEST_F(BeltsInPlay, AreLoadedAndUnloadedByHand) {
    ASSERT_TRUE(Lay(At(-2, 1.2f, 0.4f), At(4, 1.2f, 0.4f)));
    CapsuleId id = world.capsules.MakeCapsule({.owner = player,
                                               .kilograms = 0.6,
                                               .capacity = 1,
                                               .position = Vec3(game.Position()),
                                               .up = game.Player().Up()});
    ASSERT_TRUE(world.capsules.CarryCapsule(player, id, Vec3(game.Position())));
    LookAt(At(-0.5f, 1.2f, 0.42f));
    game.Press(Key::Q);
    ASSERT_TRUE(game.Until([&] { return bool(world.belts.Traffic().WayOf(id)); }, 2));

    // Even while it moves, the capsule is an object that the player can aim at.
    game.Frames(20);
    auto& streaming = *world.Object().Get<VaelCanisterStreaming>();
    VaelDustCanisterView* view = streaming.Find(id);
    ASSERT_TRUE(view);
    Vec3 rides = world.belts.riding.PoseOf(id)->position;
    EXPECT_LT(Distance(view->Object().Position(), rides), 0.01f);
    LookAt(rides + game.Player().Up() * 0.25f);
    game.Press(Key::F);
    EXPECT_EQ(world.capsules.InHand(player), id);
    EXPECT_FALSE(world.belts.Traffic().WayOf(id));
}

TEST_F(BeltsInPlay, TakeAllCapsulesThatArePackedQuickly) {
    ASSERT_TRUE(Lay(At(-4, 1.35f, 0.85f), At(4, 1.35f, 0.85f)));
    LookAt(At(0, 1.35f, 0.85f));
    for (int i = 0; i < 4; i++) {
        world.inventories.Add(player, 1);
        game.Press(Key::Q);
        game.Seconds(0.15);
    }
    game.Seconds(0.5);
    EXPECT_GE(world.capsules.Count(), 2);
    EXPECT_EQ(world.belts.Traffic().Riders(), world.capsules.Count());
}

TEST_F(BeltsInPlay, FeedTheCollector) {
    game.Restart();
    game.Land();
    VaelWorld& moon = game.World();
    moon.money.SetTeamDollars(1000);
    std::vector<WorldBelts::Port> ports;
    moon.belts.BeltPorts(moon.stations.All()[0].place, 30, ports);
    ASSERT_EQ(ports.size(), 6u);
    int fed = 0;
    for (const WorldBelts::Port& intake : ports) {
        EXPECT_FALSE(intake.output || intake.occupied);
        Vec3 start = intake.position - intake.direction * 5.0f;
        BeltPlan plan{.start = start,
                      .startDirection = intake.direction,
                      .end = intake.position,
                      .endDirection = intake.direction,
                      .endAtStation = true};
        std::vector<BeltId> made;
        Answer built = moon.belts.Build(player, std::array{plan}, start, &made);
        EXPECT_TRUE(built) << built.Text();
        if (built) fed += bool(moon.belts.EmitCargo(made[0], player, VaelCargo::Dust, 0.75));
    }
    EXPECT_EQ(moon.capsules.Count(), fed);
    EXPECT_TRUE(game.Until([&] { return moon.capsules.Count() == 0; }, 8));
    EXPECT_NEAR(moon.deposits.StoredStationKilograms(), 0.75 * fed, 1e-9);
}

TEST_F(BeltsInPlay, FarOnesAreOnlyDrawn) {
    auto& network = *world.Object().Get<VaelConveyorNetwork>();
    BeltId belt = Lay(At(-5, 4, 0.6f), At(5, 4, 0.6f));
    for (float x = -4; x < 4; x++) {
        Vec3 place = At(x, 4, 0.65f);
        world.capsules.MakeCapsule(
            {.owner = player, .kilograms = 1, .capacity = 1, .position = place, .up = Normalize(place)});
    }
    game.Seconds(1);
    EXPECT_TRUE(network.ViewOf(belt));
    EXPECT_EQ(world.Object().Get<VaelBeltRiders>()->Drawn(), 0); // near the player, capsules are objects

    game.Player().Teleport(from.Offset({0, 5, 185}));
    game.Land();
    game.Player().Face(Normalize(At(0, 4, 1) - Vec3(game.Position())), 0);
    game.Seconds(1);
    EXPECT_FALSE(network.ViewOf(belt));
    EXPECT_EQ(network.FarBelts(), 1);
    EXPECT_EQ(world.Object().Get<VaelBeltRiders>()->Drawn(), 8);
}
