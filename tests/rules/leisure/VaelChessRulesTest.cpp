#include "rules/leisure/VaelChessRules.h"
#include <gtest/gtest.h>

namespace {

using Rules = VaelChessRules;

Rules Position(std::string_view fen) {
    Rules rules;
    EXPECT_TRUE(rules.FromFen(fen)) << fen;
    return rules;
}

int Square(std::string_view name) { return (name[1] - '1') * 8 + name[0] - 'a'; }

bool Play(Rules& rules, std::string_view move) {
    return bool(rules.Play(Square(move.substr(0, 2)), Square(move.substr(2))));
}

/// Counts all games of this many half-moves.
int64_t Games(const Rules& rules, int halfMoves) {
    if (halfMoves == 0) return 1;
    int64_t sum = 0;
    Rules here = rules;
    for (const Rules::Move& move : here.Legal()) {
        Rules next = rules;
        EXPECT_TRUE(next.Play(move.from, move.to));
        sum += Games(next, halfMoves - 1);
    }
    return sum;
}

} // namespace

// These numbers of games are known. A wrong rule would change them.
TEST(VaelChessRules, FindsAllMovesAndNoOthers) {
    Rules start;
    EXPECT_EQ(Games(start, 1), 20);
    EXPECT_EQ(Games(start, 2), 400);
    EXPECT_EQ(Games(start, 3), 8'902);
    Rules full = Position("r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq -");
    EXPECT_EQ(Games(full, 1), 48);
    EXPECT_EQ(Games(full, 2), 2'039);
    EXPECT_EQ(Games(full, 3), 97'862);
}

TEST(VaelChessRules, ReadsWhatItWritesAndRefusesTheRest) {
    Rules rules;
    ASSERT_TRUE(Play(rules, "e2e4"));
    EXPECT_EQ(rules.ToFen(), "rnbqkbnr/pppppppp/8/8/4P3/8/PPPP1PPP/RNBQKBNR b KQkq e3 0 1");
    std::string before = rules.ToFen();
    for (const char* wrong :
         {"", "8/8/8/8/8/8/8/8 w - -", "k6K/8/8/8/8/8/8/K7 w - - 0 1", "kK6/8 w -", "9k/8/8/8/8/8/8/K7 w - -",
          "k7/8/8/8/8/8/8/K7/8 w - -", "k7/x7/8/8/8/8/8/K7 w - -"})
        EXPECT_FALSE(rules.FromFen(wrong)) << wrong;
    EXPECT_EQ(rules.ToFen(), before);
    EXPECT_EQ(Position("k7/8/8/8/8/8/8/K7 w - - 99999999999 x").ToFen(), "k7/8/8/8/8/8/8/K7 w - - 0 1");
}

TEST(VaelChessRules, KnowsHowGamesEnd) {
    using Result = Rules::Result;
    struct Case {
        const char* fen;
        Result result;
    };
    for (auto [fen, result] : {Case{"R5k1/5ppp/8/8/8/8/8/K7 b - -", Result::WhiteMates},
                               {"7k/8/8/8/8/8/5PPP/r5K1 w - -", Result::BlackMates},
                               {"k7/2Q5/1K6/8/8/8/8/8 b - -", Result::Stalemate},
                               {"k7/8/8/8/8/8/8/KR6 w - - 100 80", Result::FiftyMoves},
                               {"k7/8/8/8/8/8/8/KB6 w - -", Result::Material},
                               {"k7/8/8/8/8/8/8/KNN5 w - -", Result::Playing}})
        EXPECT_EQ(Position(fen).State(), result) << fen;
    Rules rules;
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(rules.State(), Result::Playing);
        for (const char* move : {"g1f3", "g8f6", "f3g1", "f6g8"}) ASSERT_TRUE(Play(rules, move));
    }
    EXPECT_EQ(rules.State(), Result::Repetition);
}

TEST(VaelChessRules, TheOpponentMatesInOneAndTakesWhatIsFree) {
    for (auto [fen, wanted] : {std::pair("6k1/5ppp/8/8/8/8/8/KR6 w - -", "b1b8"),
                               std::pair("k7/8/8/3q4/8/4N3/8/K7 w - -", "e3d5")}) {
        for (int seed = 1; seed < 6; seed++) {
            SeededRandom random(seed);
            auto move = Position(fen).BestMove(random, 3, 18);
            ASSERT_TRUE(move);
            EXPECT_TRUE(move->Is(Square(std::string_view(wanted).substr(0, 2)),
                                 Square(std::string_view(wanted).substr(2))))
                << fen;
        }
    }
}
