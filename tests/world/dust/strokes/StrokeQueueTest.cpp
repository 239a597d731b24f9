#include "world/dust/strokes/StrokeQueue.h"

#include <gtest/gtest.h>
#include <numeric>

namespace {

ToolStroke Piece(int source, float from, float to) {
    ToolStroke stroke;
    stroke.source = source;
    stroke.shape.from = Vec3(from, 2000, 0);
    stroke.shape.to = Vec3(to, 2000, 0);
    stroke.shape.width = 0.4f;
    stroke.inventory = "local";
    return stroke;
}

/// Takes out all strokes, oldest first, and returns how many pieces each has.
std::vector<int> Pieces(StrokeQueue& queue) {
    std::vector<int> pieces;
    auto any = [](const ToolStroke&) { return true; };
    while (auto stroke = queue.Take(any)) pieces.push_back(1 + int(stroke->more.size()));
    return pieces;
}

} // namespace

TEST(StrokeQueue, JoinsWhatATrailingToolGoesOnWith) {
    StrokeQueue queue;
    queue.Add(Piece(1, 0, 1));
    queue.Add(Piece(2, 1, 2)); // another tool
    queue.Add(Piece(1, 1.005f, 2));
    queue.Add(Piece(1, 2.02f, 3)); // starts 2 cm beyond the last piece's end, which is too far
    queue.Add(Piece(1, 1, 2));     // starts where an older piece ended, but not the last one
    ToolStroke wider = Piece(1, 2, 3);
    wider.shape.width = 0.5f;
    queue.Add(wider);
    EXPECT_EQ(Pieces(queue), (std::vector<int>{2, 1, 1, 1, 1}));

    for (int i = 0; i < 100; i++) queue.Add(Piece(1, float(i), float(i + 1)));
    std::vector<int> pieces = Pieces(queue);
    EXPECT_GT(pieces.size(), 2u) << "one stroke must not take a whole frame";
    EXPECT_EQ(std::accumulate(pieces.begin(), pieces.end(), 0), 100);
}

TEST(StrokeQueue, GivesTheOldestThatIsWanted) {
    StrokeQueue queue;
    for (int source : {1, 2, 3, 4}) queue.Add(Piece(source, 0, 1));
    auto even = [](const ToolStroke& stroke) { return stroke.source % 2 == 0; };
    EXPECT_EQ(queue.Take(even)->tool.source, 2);
    EXPECT_EQ(queue.Take(even)->tool.source, 4);
    EXPECT_FALSE(queue.Take(even));
    EXPECT_EQ(queue.Take([](const ToolStroke&) { return true; })->tool.source, 1);
}

TEST(StrokeQueue, TellsEveryStrokeOnce) {
    StrokeQueue queue;
    std::vector<int> told;
    for (int i = 0; i < 3; i++) {
        ToolStroke piece = Piece(1, float(i), float(i + 1));
        piece.cleaned = [&told, i](int cells, double) { told.push_back(i * 100 + cells); };
        queue.Add(piece);
    }
    queue.Take([](const ToolStroke&) { return true; })->tool.cleaned(7, 0);
    // The three were joined: the last one is told of all 7 cells, the others of none.
    EXPECT_EQ(told, (std::vector<int>{0, 100, 207}));
}
