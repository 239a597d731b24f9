#include "rules/places/ChunkGrid.h"
#include "rules/places/CubeSphere.h"
#include "rules/places/VaelSquareGrid.h"
#include "rules/places/VaelSurfaceUV.h"

#include <gtest/gtest.h>

TEST(CubeSphere, FindsEveryPlaceOfItsFacesAgain) {
    for (int face = 0; face < 6; face++) {
        for (Vec2 place : {Vec2(0.1f, 0.7f), Vec2(-0.9f, 0.3f), Vec2(0), Vec2(-0.5f, -0.99f)}) {
            Vec3 direction = CubeDirection(face, place.x, place.y);
            EXPECT_EQ(CubeFaceOf(direction), face);
            EXPECT_LT(Distance(CubePlace(direction, face), place), 1e-6f);
            EXPECT_LT(Distance(*FaceUV(direction * 3.0f, face), (place + 1.0f) / 2.0f), 1e-6f);
            EXPECT_FALSE(FaceUV(-direction, face));
        }
    }
    EXPECT_EQ(CubeDirection(7, 0.5f, 0), CubeDirection(5, 0.5f, 0));
    EXPECT_EQ(*FaceUV(Vec3(1, 0, 2), 0), Vec2(-0.5f, 0.5f)); // outside the face
}

TEST(CubeSphere, GivesEachDirectionOneFace) {
    struct {
        Vec3 direction;
        int chunks, squares;
    } cases[] = {
        {{1, 1, 0}, 0, 0}, {{-1, 0, 1}, 1, 1}, {{0, -1, 1}, 3, 3}, {{0, 0, -2}, 5, 5}, {{0, 0, 0}, 1, 0}};
    for (auto& c : cases) {
        EXPECT_EQ(CubeFaceOf(c.direction), c.chunks);
        EXPECT_EQ(VaelSquareGrid::Face(c.direction), c.squares);
    }
}

TEST(ChunkGrid, FindsTheChunkUnderADirection) {
    ChunkGrid grid{8};
    for (int id = 0; id < grid.Count(); id++) {
        ChunkAddress chunk = grid.Address(id);
        EXPECT_EQ(grid.Id(chunk), id);
        ChunkPoint point = grid.At(grid.Direction(chunk, 0.25f, 0.875f));
        EXPECT_EQ(point.chunk, chunk);
        EXPECT_LT(Distance(point.local, Vec2(0.25f, 0.875f)), 1e-5f);
    }
    ChunkPoint centre = grid.At(Vec3(0, 0, 1));
    EXPECT_EQ(grid.Id(centre.chunk), 292);
    EXPECT_EQ(centre.local, Vec2(0));
    ChunkPoint edge = grid.At(Vec3(1, 0.5f, -1)); // on the edge between faces 0 and 5
    EXPECT_EQ(edge.chunk, (ChunkAddress{0, 7, 6}));
    EXPECT_EQ(edge.local, Vec2(1, 0));
}

TEST(VaelSquareGrid, FindsEveryCellByItsCentre) {
    VaelSquareGrid grid(2000);
    EXPECT_EQ(grid.Count(), 926694);
    for (int cell = 0; cell < grid.Count(); cell += 97) {
        Vec3 centre = grid.Center(cell);
        ASSERT_EQ(grid.Find(centre), cell);
        for (Vec3 corner : grid.Corners(cell)) ASSERT_NEAR(Distance(centre, corner) * 2000, 5.1f, 1.6f);
    }
    EXPECT_EQ(grid.Point(2, 0, 0), Normalize(Vec3(-1, 1, 1)));
    EXPECT_EQ(grid.Point(2, 393, 393), Normalize(Vec3(1, 1, -1)));
    EXPECT_EQ(VaelSquareGrid(1).Count(), 6);
}

TEST(VaelSurfaceUV, GivesEachFaceItsTile) {
    EXPECT_LT(Distance(VaelSurfaceUV::Atlas(0, 0, 0), Vec2(0.025f / 3, 0.0125f)), 1e-6f);
    EXPECT_LT(Distance(VaelSurfaceUV::Atlas(5, 1, 1), Vec2(2.975f / 3, 0.9875f)), 1e-6f);
    MeshData mesh;
    Vec2 corner(1, 0);
    VaelSurfaceUV::Apply(mesh, {4, 3, 5}, 8, {&corner, 1});
    EXPECT_EQ(mesh.uvs2, std::vector<Vec2>{VaelSurfaceUV::Atlas(4, 0.5f, 0.625f)});
}
