#include "screens/capsules/VaelStationTravel.h"
#include "TestGame.h"
#include "services/crew/VaelCrew.h"
#include "world/capsules/WorldStations.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldPlaces.h"

#include <gtest/gtest.h>

TEST(VaelStationTravel, TakesThePlayerToAStationThatWasFound) {
    TestGame game(true);
    VaelWalker& player = game.Player();
    WorldStations& stations = game.World().stations;
    WorldMoney& money = game.World().money;
    auto away = [&](int station) {
        return Distance(Vec3(game.Position()), stations.All()[size_t(station)].place);
    };
    money.SetTeamDollars(60);
    EXPECT_FALSE(VaelStationTravel::Go(player, 1)) << "nobody has been there";
    stations.Find(1);
    money.SetTeamDollars(49);
    EXPECT_FALSE(VaelStationTravel::Go(player, 1));
    EXPECT_EQ(money.Balance(), 49);

    money.SetTeamDollars(60);
    ASSERT_TRUE(VaelStationTravel::Go(player, 1));
    EXPECT_EQ(money.Balance(), 10);
    EXPECT_FALSE(VaelStationTravel::Go(player, 1)) << "he is on his way";
    EXPECT_GT(away(1), 3000);
    game.Seconds(0.6);
    ASSERT_TRUE(player.Travelling());
    auto noted = game.World().places.TryGetPlayerPlace(player.UpgradePlayer());
    EXPECT_LT(Distance(Vec3(noted->place.position), stations.All()[1].place), 60) << "if he quits now";
    ASSERT_TRUE(game.Until([&] { return !Screen::TakesAll(); }, 10));
    EXPECT_LT(away(1), 60);
    game.Land();
    game.Seconds(1);
    EXPECT_TRUE(VaelStationTravel::CanGo(player));
    EXPECT_FALSE(player.Object().FindDeep("Teleport screen")->Active()) << "it is light again";

    money.SetTeamDollars(60);
    ASSERT_TRUE(VaelStationTravel::Go(player, 0));
    game.World().crew.Refused(game.World().crew.LastAction());
    ASSERT_TRUE(game.Until([&] { return !Screen::TakesAll(); }, 10));
    EXPECT_LT(away(1), 60) << "a friend was quicker with the money";
    game.Seconds(1);
    player.ReturnToStation();
    EXPECT_LT(away(1), 60) << "the nearest station";
    game.Restart();
}

// The host's answer takes some seconds: meanwhile, a crewmate has spent the money.
TEST(VaelStationTravel, NobodyTravelsBeforeTheHostHasAnswered) {
    TestGame game(true);
    VaelCrew::Join("", 101);
    WorldStations& stations = game.World().stations;
    stations.Find(1);
    game.World().money.SetTeamDollars(60);
    ASSERT_TRUE(VaelStationTravel::Go(game.Player(), 1));
    game.Seconds(5);
    game.World().crew.Refused(game.World().crew.LastAction());
    ASSERT_TRUE(game.Until([&] { return !Screen::TakesAll(); }, 20));
    EXPECT_GT(Distance(Vec3(game.Position()), stations.All()[1].place), 3000);
    VaelCrew::Leave();
    game.Restart();
}

// With a slow graphics card, all frames are long. The travel screen must not stay dark until short ones come.
TEST(VaelStationTravel, TakesNoLongerWithASlowGraphicsCard) {
    TestGame game(true);
    game.World().money.SetTeamDollars(60);
    game.World().stations.Find(1);
    ASSERT_TRUE(VaelStationTravel::Go(game.Player(), 1));
    double began = Time::Unscaled();
    while (Screen::TakesAll() && Time::Unscaled() < began + 20)
        Frame::Run(Time::Unscaled() < began + 0.5 ? 1 / 60.0 : 1 / 15.0);
    EXPECT_LT(Time::Unscaled() - began, 3);
    game.Restart();
}
