#include "rules/leisure/BoardInk.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <gtest/gtest.h>

namespace {

constexpr BoardLine::Ink Blue{31, 91, 214}, Red{216, 50, 46};

using Points = std::vector<BoardInk::Point>;
Points Line(Vec2 from, Vec2 to, float radius = 0.02f) { return {{from, radius}, {to, radius}}; }

BoardLine::Ink At(const BoardInk& board, Vec2 place) {
    auto shown = board.Shown();
    size_t at = (size_t(place.y * float(BoardInk::Height)) * size_t(BoardInk::Width) +
                 size_t(place.x * float(BoardInk::Width))) *
                4;
    return {shown->bytes[at], shown->bytes[at + 1], shown->bytes[at + 2]};
}

/// Draws a separate mark.
BoardInk::Id Draw(BoardInk& board, PlayerId player, const BoardLine::Ink& ink, const Points& points) {
    BoardInk::Id id = board.Next(player);
    board.Draw(id, ink, 0, points);
    board.Settle(board.Surplus());
    return id;
}

const PlayerId Ada = "crew-1", Bo = "crew-2";

} // namespace

TEST(BoardLine, IsFullWithinAndHasASoftRim) {
    struct Case {
        Vec2 from, to;
        float radius;
    };
    // Horizontal, vertical, slanted, a dot, and a thick line that begins outside the picture
    for (auto [from, to, radius] :
         {Case{{20, 30}, {70, 30}, 4}, Case{{40, 10}, {40, 55}, 1.9f}, Case{{15, 12}, {80, 49}, 6.3f},
          Case{{50, 30}, {50, 30}, 9}, Case{{-30, 70}, {60, 20}, 14}}) {
        Picture picture(96, 64);
        std::ranges::fill(picture.bytes, uint8_t(255));
        BoardLine{from, to, radius}.Draw(picture, {0, 0, 96, 64}, {0, 0, 0}, nullptr);
        for (int y = 0; y < 64; y++) {
            for (int x = 0; x < 96; x++) {
                Vec2 pixel(float(x) + 0.5f, float(y) + 0.5f), way = to - from;
                float along = from == to ? 0 : glm::clamp(Dot(pixel - from, way) / Dot(way, way), 0.0f, 1.0f);
                float off = Distance(pixel, from + way * along) - radius;
                int value = picture.bytes[size_t(y * 96 + x) * 4];
                ASSERT_EQ(value == 0, off <= -0.74f) << x << ' ' << y << ' ' << off;
                ASSERT_EQ(value == 255, off >= 0.75f) << x << ' ' << y << ' ' << off;
            }
        }
    }
}

TEST(BoardInk, EachPlayerTakesBackTheirOwnMarks) {
    BoardInk board;
    Vec2 crossing(0.5f, 0.5f), left(0.3f, 0.5f);
    Draw(board, Ada, Blue, Line({0.2f, 0.5f}, {0.8f, 0.5f}));
    Draw(board, Bo, Red, Line({0.5f, 0.2f}, {0.5f, 0.8f}));
    EXPECT_EQ(At(board, crossing), Red);

    auto undo = [&](PlayerId player, bool undone) {
        auto* mark = undone ? board.LastOf(player) : board.UndoneOf(player);
        if (mark) board.SetUndone(BoardInk::Id(mark->id), undone);
        return mark != nullptr;
    };
    EXPECT_TRUE(undo(Ada, true)); // Ada's line is below Bo's, which stays complete
    EXPECT_EQ(At(board, crossing), Red);
    EXPECT_EQ(At(board, left), BoardInk::Paper);
    EXPECT_FALSE(undo(Ada, true));
    EXPECT_TRUE(undo(Ada, false));
    EXPECT_EQ(At(board, left), Blue);
    EXPECT_EQ(At(board, crossing), Red) << "it comes back to where it lay";

    // Players who continue drawing can't restore what they have undone. Others still can.
    EXPECT_TRUE(undo(Ada, true));
    EXPECT_TRUE(undo(Bo, true));
    Draw(board, Ada, Blue, Line({0.1f, 0.9f}, {0.2f, 0.9f}));
    EXPECT_FALSE(undo(Ada, false));
    EXPECT_TRUE(undo(Bo, false));

    board.Wipe(board.Next(Bo));
    EXPECT_EQ(At(board, crossing), BoardInk::Paper);
    EXPECT_FALSE(undo(Bo, true) || undo(Ada, true) || undo(Ada, false));
}

TEST(BoardInk, OldMarksBecomeThePicture) {
    BoardInk board;
    auto place = [](int i) { return Vec2(0.05f + 0.009f * float(i), 0.5f); };
    for (int i = 0; i < 100; i++) Draw(board, Ada, Blue, Line(place(i), place(i)));
    for (int i = 0; i < BoardInk::MostMarks; i++) {
        auto* mark = board.LastOf(Ada);
        ASSERT_TRUE(mark) << i;
        board.SetUndone(BoardInk::Id(mark->id), true);
    }
    EXPECT_LE(board.Marks().size(), 90u);
    EXPECT_EQ(At(board, place(0)), Blue);
    EXPECT_EQ(At(board, place(99)), BoardInk::Paper);
}

/// A player who scribbles endlessly must not make later undos slower and slower.
TEST(BoardInk, NoMarkGrowsForEver) {
    BoardInk board;
    BoardInk::Id id = board.Next(Ada);
    Points worst{{{-0.49f, 1.49f}, 0.5f}, {{1.49f, -0.49f}, 0.5f}};
    for (size_t i = 0; i < 3'000; i += 2) board.Draw(id, Red, i, worst);
    ASSERT_TRUE(board.Find(id));
    EXPECT_TRUE(board.Find(id)->Full());
    EXPECT_LT(board.Find(id)->points.size(), 20u);
    for (int i = 0; i < 50; i++) {
        BoardInk::Id next = board.Next(Bo);
        for (size_t at = 0; at < 40; at += 2) board.Draw(next, Blue, at, worst);
        board.Settle(board.Surplus());
    }
    EXPECT_LT(board.Marks().size(), 10u);
}

TEST(BoardInk, ACopyGoesOnByItself) {
    BoardInk board;
    Draw(board, Ada, Blue, Line({0.2f, 0.5f}, {0.8f, 0.5f}));
    BoardInk copy = board;
    BoardInk::Id wipe = copy.Next(Bo);
    copy.Wipe(wipe);
    EXPECT_EQ(At(copy, {0.5f, 0.5f}), BoardInk::Paper);
    EXPECT_EQ(At(board, {0.5f, 0.5f}), Blue);

    Writer writer;
    writer(board);
    Reader reader(writer.Data());
    BoardInk sent;
    reader(sent);
    EXPECT_EQ(sent.Shown()->bytes, board.Shown()->bytes);
    EXPECT_TRUE(sent.LastOf(Ada));
}
