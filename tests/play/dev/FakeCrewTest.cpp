#include "TestGame.h"
#include "engine/physics/Body.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/dev/VaelDemoCrew.h"
#include "play/dev/VaelTestPlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "world/dust/masks/WorldDust.h"

#include <gtest/gtest.h>

TEST(FakeCrew, ATestPlayerGetsUpAndWalksHome) {
    TestGame game;
    VaelTestPlayer* test = VaelTestPlayer::Add(game.Player(), 8);
    ASSERT_TRUE(test);
    game.Seconds(0.5);
    const SceneObject& body = test->Object();
    DVec3 home = body.ExactPosition();
    EXPECT_NEAR(Distance(home, game.Position()), 8, 1);
    EXPECT_GT(Dot(body.ForwardAxis(), Normalize(Vec3(game.Position() - home))), 0.95f) << "sees the player";

    // A sweeper comes from the side
    constexpr int Row = VaelPrototypeCatalog::RideOnSweeper;
    MoonPlace side(MoonPlace(home, body.ForwardAxis()).Offset({-5, 0, 0}), body.RightAxis());
    SceneObject& sweeper = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(Row))->Create();
    sweeper.SetPose(side.position, side.Rotation());
    auto& vehicle = sweeper.Add<VaelPrototypeVehicle>();
    vehicle.Initialize(game.World(), Row, "prototype/test");
    auto stand = VehicleStand::Find(*sweeper.Get<Body>(), side.position, side.ahead);
    ASSERT_TRUE(stand);
    vehicle.PutAt(stand->position, stand->rotation);
    auto& fall = VaelRunOver::Of(test->Object());
    auto hits = [&] { // sets the speed anew in each frame, because a vehicle without a driver brakes
        sweeper.Get<Body>()->SetVelocity(side.ahead * 5.0f);
        return fall.Down();
    };
    EXPECT_TRUE(game.Until(hits, 3));
    vehicle.PrepareRemoval();
    sweeper.Destroy();
    ASSERT_TRUE(game.Until([&] { return !fall.Down(); }, 12));
    EXPECT_GT(Distance(body.ExactPosition(), home), 3) << "was thrown";
    EXPECT_TRUE(game.Until([&] { return Distance(body.ExactPosition(), home) < 0.5; }, 30));

    EXPECT_EQ(VaelTestPlayer::Add(game.Player(), 8)->Object().Get<VaelRemotePlayer>()->DisplayName(),
              "Test player 2");
    EXPECT_EQ(VaelTestPlayer::Clear(), 2);
    game.Frames(1);
    EXPECT_TRUE(FindAll<VaelRemotePlayer>().empty());
}

// Friends can walk through each other, and nobody should see a helmet from inside.
TEST(FakeCrew, WhoStandsInAFriendDoesntSeeThem) {
    TestGame game;
    const SceneObject& friends = VaelTestPlayer::Add(game.Player(), 8)->Object();
    game.Seconds(0.5);
    const auto& visual = *friends.Get<VaelPlayerVisual>();
    EXPECT_FALSE(visual.hiddenForView);
    game.Player().Teleport(friends.ExactPosition());
    game.Frames(3);
    EXPECT_TRUE(visual.hiddenForView);
    game.Player().Teleport(MoonPlace(friends.ExactPosition(), friends.ForwardAxis()).Offset({0, 0, 1}));
    game.Frames(3);
    EXPECT_FALSE(visual.hiddenForView);
    VaelTestPlayer::Clear();
}

TEST(FakeCrew, TheDemoCrewReallyCleans) {
    TestGame game;
    auto& crew = game.Player().Object().GetOrAdd<VaelDemoCrew>();
    for (int times = 0; times < 2; times++) {
        crew.StageAround();
        game.Frames(3);
    }
    auto actors = FindAll<VaelRemotePlayer>();
    ASSERT_EQ(actors.size(), 4u);
    auto vehicles = FindAll<VaelRemoteVehicle>();
    ASSERT_EQ(vehicles.size(), 1u);
    Vec3 start = vehicles[0]->Object().Position();
    game.Seconds(4);

    // The smallest share of dust left in a square of 4 m round a place, 0 to 1.
    auto cleanest = [&](Vec3 middle) {
        float least = 1;
        MoonPlace place{DVec3(middle)};
        for (int i = 0; i < 21 * 21; i++) {
            DVec3 point = place.Offset({float(i % 21 - 10) / 5, 0, float(i / 21 - 10) / 5});
            least = std::min(least, game.World().dust.RemainingAt(MoonPlace::UpAt(point)));
        }
        return least;
    };
    EXPECT_LT(cleanest(actors[0]->Object().Position()), 0.2f) << "Mia";
    EXPECT_LT(cleanest(actors[1]->Object().Position()), 0.2f) << "Leo";
    EXPECT_LT(cleanest(start), 0.2f) << "Ava";
    EXPECT_EQ(vehicles[0]->Driver(), "Ava");
    EXPECT_GT(Distance(vehicles[0]->Object().Position(), start), 5);
    EXPECT_LT(Distance(actors[3]->Object().Position(), vehicles[0]->Object().Position()), 3) << "sits in it";

    crew.Clear();
    game.Frames(1);
    EXPECT_TRUE(FindAll<VaelRemotePlayer>().empty() && FindAll<VaelRemoteVehicle>().empty());
}
