#include "rules/leisure/HockeyTable.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/maths/Random.h"
#include "engine/network/BadLine.h"
#include "engine/network/PeerNetwork.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace engine;
using Player = HockeyTable::Player;
using Hit = HockeyTable::Hit;

namespace {

constexpr float Frame = 1 / 60.0f;

/// Moves a mallet as a careless player would, who just pushes the puck towards the other goal.
void Play(HockeyTable& table, int side) {
    float sign = side ? 1.0f : -1.0f;
    Vec2 puck = table.ShownPuck();
    bool here = sign * puck.x > 0 && !table.Now().inGoal;
    Vec2 aim = Normalize(Vec2(-sign * 1.1f, 0.1f) - puck);
    table.Steer(side, here ? puck - aim * 0.05f : Vec2(sign * 0.8f, puck.y * 0.4f));
}

/// The computer of one of two players, with a realistic connection to the other.
struct Machine {
    int side;
    BadLine::Port port;
    KeyPair key = KeyPair::Make();
    PeerNetwork network;
    HockeyTable table;
    uint64_t friendId = 0;
    int frames = 0, scored = 0;
    // What the player sees of the puck, and in how many frames that looked wrong
    Vec2 shown{0};
    int still = 0, leaps = 0, outside = 0;

    Machine(BadLine& line, int side)
        : side(side), port(line, {uint32_t(side + 1), 1}), network(key, port, PeerNetwork::Options()) {
        table.Decided.Add([this] { Tell('s', true, table.Now(), table.Goals()); });
        table.Scored.Add([this](int scorer) {
            scored++;
            if (table.Runs()) Tell('g', true, table.Goals(), scorer);
        });
    }
    template <class... T> void Tell(char kind, bool reliable, const T&... what) {
        Writer writer;
        writer(kind, what...);
        network.Send(friendId, reliable ? 1 : 0, writer.Data(), reliable);
    }
    void Hear(std::span<const uint8_t> bytes) {
        Reader reader(bytes);
        char kind = 0;
        reader(kind);
        HockeyTable::Puck puck;
        HockeyTable::Score goals;
        int scorer = 0;
        Vec2 mallet;
        if (kind == 'm') {
            reader(mallet);
            table.HearMallet(1 - side, mallet);
        }
        if (kind == 'p') {
            reader(puck);
            table.HearPuck(puck);
        }
        if (kind == 's') {
            reader(puck, goals);
            table.HearServe(puck, goals);
        }
        if (kind == 'g') {
            reader(goals, scorer);
            table.HearGoal(goals, scorer);
        }
    }
    void Run(double now) {
        network.Step(now);
        PeerNetwork::Message message;
        for (int channel : {0, 1}) {
            while (network.Receive(channel, message)) Hear(message.bytes);
        }
        Play(table, side);
        table.Step(Frame);
        if (++frames % 2 == 0) {
            Tell('m', false, table.Mallet(side));
            if (table.TellsPuck()) Tell('p', false, table.Now());
        }
        Watch();
    }
    void Watch() {
        Vec2 before = std::exchange(shown, table.ShownPuck());
        float way = Distance(shown, before);
        still += way < 0.0005f && Length(table.Now().velocity) > 0.3f;
        leaps += way > 0.16f && way < 0.55f; // a longer leap is a serve
        outside += std::abs(shown.x) > 1.07f || std::abs(shown.y) > 0.465f;
    }
    void Sit(Player friendly) {
        table.SetPlayers(side ? friendly : Player::Local, side ? Player::Local : friendly);
    }
};

struct Pair : BadLine {
    Machine left{*this, 0}, right{*this, 1};

    Pair() {
        left.network.Add(right.key.open, std::span(&right.port.own, 1));
        right.network.Add(left.key.open, std::span(&left.port.own, 1));
        left.friendId = right.network.OwnId();
        right.friendId = left.network.OwnId();
        Run(3);
    }
    void Run(double seconds) {
        for (double end = now + seconds; now < end; now += double(Frame)) {
            left.Run(now);
            right.Run(now);
        }
    }
};

} // namespace

TEST(HockeyTable, TheComputerPlaysAWholeGameAndBeginsAnother) {
    random::Seed(3);
    HockeyTable table;
    int goals = 0, bounces = 0, most = 0;
    table.Scored.Add([&](int) { goals++; });
    table.Bounced.Add([&](Hit, float) { bounces++; });
    table.SetPlayers(Player::Local, Player::Computer);
    EXPECT_EQ(table.Now().at, Vec2(-0.45f, 0)) << "whoever comes serves";
    int winner = -1;
    for (int frame = 0; frame < 60 * 900 && winner < 0; frame++) {
        Play(table, 0);
        table.Step(Frame);
        most = std::max<int>({most, table.Goals().goals[0], table.Goals().goals[1]});
        winner = table.Goals().Winner();
        Vec2 puck = table.Now().at;
        ASSERT_LT(std::abs(puck.y), 0.4601f);
        ASSERT_LT(std::abs(puck.x), table.Now().inGoal ? 1.1f : 0.98f);
    }
    ASSERT_GE(winner, 0);
    EXPECT_EQ(most, HockeyTable::Winning);
    EXPECT_GE(goals, HockeyTable::Winning);
    EXPECT_GT(bounces, goals);
    for (int i = 0; i < 60 * 3; i++) table.Step(Frame);
    EXPECT_EQ(table.Goals().Winner(), winner) << "one sees who has won";
    for (int i = 0; i < 61; i++) table.Step(Frame);
    EXPECT_EQ(table.Goals(), HockeyTable::Score());
    EXPECT_EQ(table.Now().owner, 1 - winner) << "the loser serves";

    table.SetPlayers(Player::Nobody, Player::Nobody);
    for (int i = 0; i < 200; i++) table.Step(Frame);
    EXPECT_TRUE(table.Still());
}

TEST(HockeyTable, MalletsReachTheirOwnHalfOnly) {
    EXPECT_EQ(HockeyTable::Reach(0, {0.5f, 0}).x, -1.1f * HockeyTable::MalletRadius);
    EXPECT_FLOAT_EQ(HockeyTable::Reach(1, {9, 9}).x, 0.85f + 0.102f / std::sqrt(2.0f)) << "round the corner";
    HockeyTable table;
    table.HearMallet(1, {1e38f, -1e38f});
    for (int i = 0; i < 60; i++) table.Step(Frame);
    EXPECT_LT(Length(table.Mallet(1)), 1.2f);
}

TEST(HockeyTable, TwoPlayersOnABadLineSeeOneGame) {
    random::Seed(5);
    Pair pair;
    pair.left.Sit(Player::Computer);
    pair.Run(1);
    pair.right.Sit(Player::Crewmate);
    pair.left.Sit(Player::Crewmate);
    constexpr int Minutes = 10;
    pair.Run(60 * Minutes);
    for (Machine* one : {&pair.left, &pair.right}) {
        EXPECT_EQ(one->outside, 0);
        EXPECT_LT(one->still, 60 * Minutes);
        EXPECT_LT(one->leaps, 25 * Minutes);
        EXPECT_GT(one->scored, 10);
    }
    EXPECT_EQ(pair.left.scored, pair.right.scored);
    EXPECT_EQ(pair.left.table.Goals(), pair.right.table.Goals());
}

TEST(HockeyTable, WhoSitDownInTheSameMomentGetOneServe) {
    Pair pair;
    pair.left.Sit(Player::Computer);
    pair.right.Sit(Player::Computer);
    pair.left.Sit(Player::Crewmate);
    pair.right.Sit(Player::Crewmate);
    for (int i = 0; i < 120; i++) {
        pair.Run(0.3);
        if (pair.left.table.Runs() != pair.right.table.Runs()) break;
    }
    EXPECT_NE(pair.left.table.Runs(), pair.right.table.Runs());
    EXPECT_EQ(pair.left.table.Now().turn, pair.right.table.Now().turn);
}
