#include "AtHome.h"
#include "TestGame.h"
#include "engine/animation/Animator.h"
#include "play/leisure/hockey/HockeyMessages.h"
#include "play/leisure/hockey/VaelAirHockey.h"
#include "play/leisure/lounge/SpotTaken.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/prompts/Prompts.h"
#include "play/tools/pose/VaelGloveArm.h"
#include <gtest/gtest.h>

namespace {

class AirHockey : public testing::Test {
protected:
    ~AirHockey() override {
        player.Leave();
        game.Frames(2);
    }
    void Come(VaelLoungeSpot::Kind end) {
        player.Take(*lounge.SpotOf(end));
        game.Frames(2);
    }

    TestGame game;
    VaelGameLounge& lounge = AtHome<VaelGameLounge>();
    VaelAirHockey& table = *lounge.Object().InChildren<VaelAirHockey>();
    VaelLoungePlayer& player = *game.Player().Object().Get<VaelLoungePlayer>();
    /// Puts Anna at the left end of the table for a full second. The lounge checks each second who is there,
    /// and removes her because she isn't in the player's crew. So this waits for one check, and then puts her
    /// there again.
    void AnnaStandsAtTheLeft() {
        auto& told = game.World().crew.On<SpotTaken>();
        told({.spot = 6, .taken = true}, anna);
        EXPECT_TRUE(
            game.Until([&] { return !lounge.SpotOf(VaelLoungeSpot::Kind::HockeyLeft)->Crewmate(); }, 2));
        told({.spot = 6, .taken = true}, anna);
    }

    const CrewSender anna{.machine = {77}};
};

} // namespace

TEST_F(AirHockey, TheMouseMovesTheMalletOfWhoeverStandsAtTheTable) {
    Come(VaelLoungeSpot::Kind::HockeyRight);
    game.Seconds(0.6);
    ASSERT_EQ(table.Game().Plays(0), HockeyTable::Player::Computer);
    Vec2 rest = table.Game().Mallet(1);
    for (int i = 0; i < 20; i++) game.MoveMouse({0, 12});
    Vec2 ahead = table.Game().Mallet(1);
    EXPECT_LT(ahead.x, rest.x - 0.1f) << "up is away from him";
    for (int i = 0; i < 20; i++) game.MoveMouse({12, 0});
    EXPECT_GT(table.Game().Mallet(1).y, ahead.y + 0.1f) << "his right is at +z";
    for (int i = 0; i < 100; i++) game.MoveMouse({0, -50});
    for (int i = 0; i < 10; i++) game.MoveMouse({0, 12});
    EXPECT_LT(table.Game().Mallet(1).x, 0.95f) << "no way is lost beyond the rail";

    const auto& visual = *game.Player().Object().Get<VaelPlayerVisual>();
    const SceneObject* knuckle = VaelGloveArm::Bone(visual.animator->Object(), BoneRole::RightMiddle1);
    for (Vec2 way : {Vec2(0, 12), Vec2(0, 12), Vec2(0, 12), Vec2(0, 50), Vec2(-50, 0), Vec2(50, 0)}) {
        for (int i = 0; i < 20; i++) game.MoveMouse(way);
        game.Seconds(1);
        Vec2 mallet = table.Game().Mallet(1);
        EXPECT_LT(Distance(knuckle->ExactPosition(), table.MalletWorld(1)), 0.11)
            << "his hand is on the mallet, wherever it is: " << mallet.x << ", " << mallet.y;
    }

    EXPECT_TRUE(game.Player().Object().Get<Prompts>()->Cards().empty()) << "his hands are at the mallet";
    game.Press(Key::E);
    EXPECT_FALSE(game.Player().Resting());
    EXPECT_EQ(table.Game().LocalSide(), -1);
}

TEST_F(AirHockey, WatchesACrewmatesGame) {
    auto& crew = game.World().crew;
    AnnaStandsAtTheLeft();
    crew.On<HockeyServe>()({.puck = {.turn = 9, .owner = 0, .at = {-0.5f, 0}}, .goals = {{3, 5}}}, anna);
    crew.On<HockeyPuck>()({.puck = {.turn = 9, .owner = 0, .at = {-0.4f, 0.1f}, .velocity = {1, 0}}}, anna);
    crew.On<HockeyPuck>()({.station = 2, .puck = {.turn = 10, .owner = 0, .at = {0.9f, 0.1f}}}, anna);
    crew.On<HockeyMallet>()({.at = {-0.6f, 0.2f}}, anna);
    game.Frames(12);
    EXPECT_NEAR(table.Game().ShownPuck().x, -0.2f, 0.05f) << "it flies on meanwhile";
    EXPECT_NEAR(table.puck->LocalPosition().x, table.Game().ShownPuck().x, 1e-4f);
    EXPECT_GT(table.Game().Mallet(0).y, 0.15f);
    EXPECT_EQ(table.Game().Goals().goals[1], 5);
    EXPECT_FALSE(table.Game().Runs());
    int side = 0;
    EXPECT_EQ(VaelAirHockey::Nearest(table.MalletWorld(1), side), &table);
    EXPECT_EQ(side, 1);
}

TEST_F(AirHockey, OnlyWhoStandsOppositeHasAWordInThePlayersGame) {
    auto& crew = game.World().crew;
    AnnaStandsAtTheLeft();
    Come(VaelLoungeSpot::Kind::HockeyRight);
    EXPECT_FALSE(table.Game().Runs()) << "she tells how the game stands";
    HockeyServe told{.puck = {.turn = 700, .owner = 1, .at = {0.45f, 0}}, .goals = {{2, 7}}};
    crew.On<HockeyServe>()(told, {.machine = {78}});
    EXPECT_NE(table.Game().Goals().goals[1], 7);
    crew.On<HockeyServe>()(told, anna);
    EXPECT_EQ(table.Game().Goals().goals[1], 7);
    EXPECT_TRUE(table.Game().Runs());
}
