#include "AtHome.h"
#include "TestGame.h"
#include "play/leisure/chess/ChessMessages.h"
#include "play/leisure/chess/VaelChessTable.h"
#include "play/leisure/lounge/SpotTaken.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include <gtest/gtest.h>

namespace {

constexpr int E2 = 12, E4 = 28, E5 = 36, E7 = 52, D2 = 11, D4 = 27;
constexpr const char* AfterE5 = "rnbqkbnr/pppp1ppp/8/4p3/4P3/8/PPPP1PPP/RNBQKBNR w KQkq e6 0 2";
constexpr const char* AfterD5 = "rnbqkbnr/ppp1pppp/8/3p4/3P4/8/PPP1PPPP/RNBQKBNR w KQkq d6 0 2";

class ChessTable : public testing::Test {
protected:
    ~ChessTable() override {
        player.Leave();
        game.Seconds(1.2); // until the lounge has removed Anna, who isn't in the player's crew
    }
    void Sit(VaelLoungeSpot::Kind kind) {
        player.Take(*lounge.SpotOf(kind));
        game.Frames(2);
    }
    /// Puts a crewmate on the black side. They stay for a second at most, because the lounge removes players
    /// who aren't in the crew.
    void SitsDown(const CrewSender& crewmate) {
        game.World().crew.On<SpotTaken>()({.spot = 5, .taken = true}, crewmate);
    }

    TestGame game;
    VaelGameLounge& lounge = AtHome<VaelGameLounge>();
    VaelChessTable& table = *lounge.Object().InChildren<VaelChessTable>();
    VaelLoungePlayer& player = *game.Player().Object().Get<VaelLoungePlayer>();
    const CrewSender anna{.machine = {77}};
};

} // namespace

TEST_F(ChessTable, TheComputerAnswersWhoeverPlaysAlone) {
    Sit(VaelLoungeSpot::Kind::ChessWhite);
    EXPECT_EQ(table.Plays(VaelChessRules::Black), VaelChessTable::Player::Computer);
    table.NewGame();
    EXPECT_FALSE(table.Play(E2, E5));
    ASSERT_TRUE(table.Play(E2, E4));
    game.Seconds(0.8);
    EXPECT_EQ(table.Game().Side(), VaelChessRules::Black) << "it takes its time";
    EXPECT_TRUE(game.Await([&] { return table.Game().Side() == VaelChessRules::White; }));

    // The computer is still thinking when a new game begins. Its move must not be played in that game.
    game.Seconds(1);
    ASSERT_TRUE(table.Play(D2, D4));
    game.Seconds(0.5);
    table.NewGame();
    game.Seconds(2);
    EXPECT_EQ(table.Game().ToFen(), VaelChessRules().ToFen());
}

TEST_F(ChessTable, FollowsThoseWhoSitAtIt) {
    auto& told = game.World().crew.On<ChessTold>();
    Sit(VaelLoungeSpot::Kind::ChessWhite);
    table.NewGame();
    ASSERT_TRUE(table.Play(E2, E4));
    std::string before = table.Game().ToFen();
    told({.sequence = ChessTold::LastMove, .position = AfterE5, .from = E7, .to = E5}, anna);
    EXPECT_EQ(table.Game().ToFen(), before) << "she only walks by";
    SitsDown(anna);
    told({.sequence = ChessTold::LastMove, .position = AfterE5, .from = E7, .to = E5}, anna);
    EXPECT_EQ(table.Game().ToFen(), AfterE5);
    EXPECT_TRUE(table.Sliding()) << "one sees the move";
    EXPECT_TRUE(table.Play(D2, D4)) << "the count of moves begins anew";
    told({.sequence = 500, .position = AfterE5}, anna);
    std::string start = VaelChessRules().ToFen();
    told({.sequence = 499, .position = start}, anna);
    told({.station = 3, .sequence = 501, .position = start}, anna);
    told({.sequence = 501, .position = "rubbish"}, anna);
    told({.sequence = 500, .position = AfterD5}, anna); // but her computer takes over the player's game
    EXPECT_EQ(table.Game().ToFen(), AfterE5);
    told({.sequence = 3, .position = start, .answer = true}, anna);
    EXPECT_EQ(table.Game().ToFen(), start) << "an answer counts, however old";
    ASSERT_TRUE(table.Play(E2, E4));
    EXPECT_FALSE(table.Sliding() && !table.Playing());
}

TEST_F(ChessTable, ACrewmateOppositePlaysInTheComputersPlace) {
    Sit(VaelLoungeSpot::Kind::ChessWhite);
    SitsDown(anna);
    EXPECT_EQ(table.Plays(VaelChessRules::Black), VaelChessTable::Player::Crewmate);
    EXPECT_EQ(table.Plays(VaelChessRules::White), VaelChessTable::Player::Local);
}

// What one computer sends brings another's copy of the game up to date: when it connects, that of a newcomer
// while nobody sits at the table, and that of the player opposite after their connection broke; a few seconds
// later, that of a player opposite who has missed a move. Here the player is at both ends, one after the
// other.
TEST_F(ChessTable, OutlastsLatecomersAndBrokenConnections) {
    WorldCrew& crew = game.World().crew;
    std::vector<std::vector<uint8_t>> sent;
    auto connect = [&] {
        crew.Connect(anna.machine, [&](auto bytes, bool) { sent.emplace_back(bytes.begin(), bytes.end()); });
    };
    enum class Case { NobodySits, ConnectionBroke, MissedAMove };
    for (Case now : {Case::NobodySits, Case::ConnectionBroke, Case::MissedAMove}) {
        bool seated = now != Case::NobodySits;
        if (seated) Sit(VaelLoungeSpot::Kind::ChessWhite);
        table.NewGame();
        ASSERT_TRUE(table.Play(E2, E4));
        connect();
        if (now == Case::MissedAMove) {
            EXPECT_TRUE(game.Await([&] { return table.Game().Side() == VaelChessRules::White; }));
            sent.clear();
            game.Seconds(7); // the first message may come before the one that says who sits there
        }
        std::string position = table.Game().ToFen();
        crew.Forget(anna.machine);
        auto told = std::exchange(sent, {});

        player.Leave();
        SitsDown(anna);
        crew.On<ChessTold>()({.position = VaelChessRules().ToFen(), .answer = true}, anna);
        crew.On<SpotTaken>()({.spot = 5}, anna); // gets up again
        if (seated) Sit(VaelLoungeSpot::Kind::ChessBlack);
        ASSERT_NE(table.Game().ToFen(), position);
        connect();
        for (auto& bytes : told) crew.Receive(anna.machine, bytes);
        crew.Forget(anna.machine);
        EXPECT_EQ(table.Game().ToFen(), position) << int(now);
        player.Leave();
        game.Seconds(1.2); // until the lounge has removed Anna
    }
}
