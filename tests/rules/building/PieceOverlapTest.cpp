#include "rules/building/PieceOverlap.h"
#include "rules/building/KitSizes.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <gtest/gtest.h>

namespace {

const VaelFoundationModule& Kit(int kind) { return *BuildCatalogue::Find(kind)->module; }

constexpr Vec3 Ground(0, 2000, 0);

PlacedPiece At(int kind, Vec3 place, float turn = 0) {
    return {&Kit(kind), Ground + place, AxisTurn(Up, turn)};
}

} // namespace

TEST(PieceOverlap, TilesMayTouch) {
    PlacedPiece tile = At(structure::Foundation, {0, 0, 0});
    struct Row {
        Vec3 place;
        float turn;
        bool overlaps;
    };
    for (const Row& row : std::initializer_list<Row>{{{8, 0, 0}, 0, false},
                                                     {{7.99f, 0, 0}, 0, false},
                                                     {{7.9f, 0, 0}, 0, true},
                                                     {{8.5f, 0, 0}, 45, true},
                                                     {{8, 0, 8}, 0, false}})
        EXPECT_EQ(PieceOverlap::Footprints(tile, At(structure::Foundation, row.place, row.turn), 0.015f),
                  row.overlaps)
            << row.place.x << " " << row.turn;
}

TEST(PieceOverlap, BoxesMayEnterALittle) {
    PieceOverlap::Box cube{{0, 0, 0}, Vec3(1)};
    EXPECT_FALSE(PieceOverlap::Boxes(cube, Quat(1, 0, 0, 0), {{0.97f, 0, 0}, Vec3(1)}, Quat(1, 0, 0, 0)));
    EXPECT_TRUE(PieceOverlap::Boxes(cube, Quat(1, 0, 0, 0), {{0.96f, 0, 0}, Vec3(1)}, Quat(1, 0, 0, 0)));
    EXPECT_FALSE(PieceOverlap::Boxes(cube, Quat(1, 0, 0, 0), {{1.2f, 0, 1.2f}, Vec3(1)}, AxisTurn(Up, 45)));
}

TEST(PieceOverlap, ShapesWithCornersInwardsOverlapOnlyWhereTheyAre) {
    const Vec2 corner[] = {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}; // an L
    auto square = [](float x, float y, float half) {
        return std::vector<Vec2>{
            {x - half, y - half}, {x + half, y - half}, {x + half, y + half}, {x - half, y + half}};
    };
    EXPECT_FALSE(
        PieceOverlap::Polygons(corner, square(1.5f, 1.5f, 0.5f), 0.015f));         // fills the missing corner
    EXPECT_TRUE(PieceOverlap::Polygons(corner, square(0.5f, 0.5f, 0.2f), 0.015f)); // inside the L
    EXPECT_TRUE(PieceOverlap::Polygons(corner, square(1.4f, 1.4f, 0.5f), 0.015f));
}

TEST(PieceOverlap, WallsStandOnDecksAndMeetAtCorners) {
    PlacedPiece deck = At(structure::Foundation, {0, 0, 0});
    EXPECT_FALSE(PieceOverlap::EntersConcrete(At(structure::Wall, {0, 0.5f, -4}), deck));
    EXPECT_TRUE(PieceOverlap::EntersConcrete(At(structure::Wall, {0, 0.2f, -3}), deck));
    PlacedPiece wall = At(structure::Wall, {0, 0.5f, -4});
    EXPECT_TRUE(PieceOverlap::MeetAtEnds(wall, At(structure::Wall, {4, 0.5f, 0}, 90)));
    EXPECT_FALSE(PieceOverlap::MeetAtEnds(wall, At(structure::Wall, {4, 0.5f, 0.5f}, 90)));
    EXPECT_TRUE(PieceOverlap::MeetAtEnds(wall, At(structure::HalfWall, {5.6f, 0.5f, -4}))) << "it goes on";
    EXPECT_FALSE(PieceOverlap::MeetAtEnds(wall, At(structure::HalfWall, {1, 0.5f, -3.9f})))
        << "it stands in it";
}

TEST(PieceOverlap, CatwalksThatAreJoinedDontClash) {
    PlacedPiece first = At(structure::Catwalk, {0, 3, 0});
    EXPECT_FALSE(PieceOverlap::Catwalks(first, At(structure::Catwalk, {0, 3, 4})));
    EXPECT_TRUE(PieceOverlap::Catwalks(first, At(structure::Catwalk, {0, 3, 3.5f})));
    EXPECT_FALSE(PieceOverlap::Catwalks(first, At(structure::Catwalk, {0, 6, 3.5f})));
    EXPECT_TRUE(PieceOverlap::CatwalkHolds(first, Ground + Vec3(0.5f, 4, 1)));
    EXPECT_FALSE(PieceOverlap::CatwalkHolds(first, Ground + Vec3(0.9f, 4, 1)));
}

TEST(PieceOverlap, ACatwalkSupportTakesNoMoreRoomThanItself) {
    PlacedPiece support = At(structure::LowCatwalkSupport, {0, 0, 0});
    for (int kind : {structure::CatwalkStairs, structure::LowCatwalkSupport, structure::HighCatwalkSupport}) {
        SCOPED_TRACE(kind);
        EXPECT_FALSE(PieceOverlap::Catwalks(At(kind, {0, 0, 3}), support));
        EXPECT_TRUE(PieceOverlap::Catwalks(At(kind, {0.3f, 0, 0}), support));
    }
    // Stairs may lead down from the end of a catwalk that rests on the support, on either side.
    for (float way : {-1.0f, 1.0f}) {
        float middle = (kit_size::CatwalkStairsRun + kit_size::CatwalkSupportDepth) / 2;
        EXPECT_FALSE(PieceOverlap::Catwalks(At(structure::CatwalkStairs, {0, 0, way * middle}), support));
        EXPECT_TRUE(
            PieceOverlap::Catwalks(At(structure::CatwalkStairs, {0, 0, way * (middle - 0.1f)}), support));
    }
}
