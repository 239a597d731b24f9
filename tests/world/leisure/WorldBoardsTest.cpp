#include "world/leisure/WorldBoards.h"
#include "TestCrew.h"
#include "engine/scene/Frame.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <gtest/gtest.h>

namespace {

constexpr BoardLine::Ink Blue{31, 91, 214};

struct Board : TestCrew {
    std::mt19937 random{3};
    int Pick(int count) { return int(random() % unsigned(count)); }
    Vec2 Anywhere() { return {0.001f * float(Pick(1000)), 0.001f * float(Pick(1000))}; }

    /// Does something at random that a player may do at the board.
    void Act(Member& member) {
        WorldBoards& boards = member->boards;
        switch (Pick(12)) {
        case 0:
            return void(boards.Undo(0));
        case 1:
            return void(boards.Redo(0));
        case 2:
            return Pick(6) ? void() : boards.Wipe(0);
        case 3:
        case 4:
        case 5: {
            uint8_t shade = uint8_t(Pick(256));
            return boards.SetPen(0, {shade, uint8_t(255 - shade), 99}, {Anywhere(), 0.02f});
        }
        default:
            for (int i = 0; i < 5; i++) boards.Stroke({Anywhere(), 0.02f});
        }
    }
    void ExpectSame(const char* when) {
        std::vector<const BoardInk*> all;
        for (Member* member : {&host, &guest, &other}) all.push_back((*member)->boards.Find(0));
        ASSERT_TRUE(all[0] && all[1] && all[2]);
        for (const BoardInk* board : all) {
            ASSERT_TRUE(board->Shown()) << when;
            ASSERT_EQ(board->Marks().size(), all[0]->Marks().size()) << when;
            ASSERT_TRUE(board->Shown()->bytes == all[0]->Shown()->bytes) << when;
        }
    }
    /// Gives all players time to send what they have drawn.
    void Settle() {
        for (int i = 0; i < 5; i++) {
            Frame::Run(0.1);
            for (Member* member : {&host, &guest, &other}) (*member)->Step();
        }
    }
};

} // namespace

TEST(WorldBoards, AllSeeTheSameInWhateverOrderTheyHear) {
    Board crew;
    size_t marks = 0;
    for (int game = 0; game < 12; game++) {
        for (int i = 0; i < 60; i++) {
            auto& member = *std::array{&crew.host, &crew.guest, &crew.other}[size_t(crew.Pick(3))];
            crew.Act(member);
            if (crew.Pick(3) == 0) crew.DeliverOne(crew.random);
            if (crew.Pick(10) == 0) crew.Settle();
        }
        if (game % 3 == 2) { // messages on their way are lost
            crew.Break(crew.guest, crew.other);
            for (int i = 0; i < 10; i++) crew.Act(i % 2 ? crew.guest : crew.other);
            crew.Connect(crew.guest, crew.other);
        }
        if (game % 3 == 1) { // a third player joins while the others draw on
            crew.Break(crew.host, crew.other);
            crew.Break(crew.guest, crew.other);
            for (int i = 0; i < 10; i++) crew.Act(i % 2 ? crew.guest : crew.host);
            VaelLooseDustSnapshot copy;
            crew.host->Snapshot(copy);
            for (int i = 0; i < 10; i++) crew.Act(i % 2 ? crew.guest : crew.host);
            crew.other->boards.Restore(copy);
            crew.Connect(crew.host, crew.other);
            crew.Connect(crew.guest, crew.other);
        }
        crew.Settle();
        crew.DeliverMixed(crew.random);
        crew.ExpectSame(("game " + std::to_string(game)).c_str());
        marks += crew.host->boards.Find(0)->Marks().size();
    }
    EXPECT_GT(marks, 100u);
}

TEST(WorldBoards, AStrokeGoesOnAfterAWipe) {
    Board crew;
    crew.guest->boards.SetPen(2, Blue, {{0.2f, 0.5f}, 0.02f});
    crew.Play(0.2);
    crew.host->boards.Wipe(2);
    crew.Play(0.2);
    crew.guest->boards.Stroke({{0.4f, 0.5f}, 0.02f});
    crew.Play(0.2);
    const BoardInk* board = crew.other->boards.Find(2);
    ASSERT_EQ(board->Marks().size(), 1u);
    EXPECT_EQ(board->Marks()[0].points.size(), 2u);
}

TEST(WorldBoards, LivesOnInTheSave) {
    Board crew;
    crew.host->boards.SetPen(1, Blue, {{0.5f, 0.5f}, 0.1f});
    VaelLooseDustSnapshot save;
    crew.host->Snapshot(save);
    crew.host->boards.Wipe(1);
    crew.host->Restore(save);
    ASSERT_TRUE(crew.host->boards.Find(1));
    EXPECT_TRUE(crew.host->boards.CanUndo(1));
}
