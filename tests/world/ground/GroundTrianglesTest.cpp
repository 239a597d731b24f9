#include "world/ground/GroundTriangles.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <map>

namespace {

/// The vertices of a flat chunk, 400 m wide, with `cells` squares along each edge.
std::vector<Vec3> Grid(int cells) {
    std::vector<Vec3> vertices;
    for (int row = 0; row <= cells; row++) {
        for (int column = 0; column <= cells; column++)
            vertices.push_back(Vec3(float(column), 0, float(row)) * (400.0f / float(cells)));
    }
    return vertices;
}

} // namespace

// Whatever levels of detail meet, every inner edge must have a triangle on both sides, and triangles mustn't
// overlap.
TEST(GroundTriangles, CoverTheChunkWithoutGapsFromEverywhere) {
    struct Case {
        int coarse, multiplier;
        Vec3 eye;
        float scale;
    };
    for (const Case& test : {Case{12, 4, {200, 2, 200}, 120},
                             {12, 4, {0, 2, 0}, 40},
                             {12, 4, {500, 80, -90}, 60},
                             {5, 6, {30, 1, 350}, 25},
                             {4, 3, {10, 1, 10}, 20},
                             {4, 9, {10, 1, 10}, 12}}) {
        int cells = test.coarse * test.multiplier, side = cells + 1;
        GroundTriangles ground(test.coarse, test.multiplier);
        const auto& indices = ground.BuildGround(Grid(cells), test.eye, test.scale);

        std::map<std::pair<uint32_t, uint32_t>, int> edges;
        int doubleArea = 0;
        for (size_t i = 0; i < indices.size(); i += 3) {
            IVec2 corners[3];
            for (int k = 0; k < 3; k++) {
                corners[k] = {int(indices[i + size_t(k)]) % side, int(indices[i + size_t(k)]) / side};
                edges[{indices[i + size_t(k)], indices[i + size_t((k + 1) % 3)]}]++;
            }
            IVec2 u = corners[1] - corners[0], v = corners[2] - corners[0];
            int area = u.x * v.y - u.y * v.x;
            ASSERT_GT(area, 0) << "a triangle shows downwards or is flat";
            doubleArea += area;
        }
        EXPECT_EQ(doubleArea, 2 * cells * cells);
        int border = 0;
        for (auto [edge, count] : edges) {
            ASSERT_EQ(count, 1) << "an edge has two triangles on one side";
            border += !edges.contains({edge.second, edge.first});
        }
        EXPECT_EQ(border, 4 * cells) << "only the chunk's border, with all its vertices, may be open";
    }
}

TEST(GroundTriangles, GrowFewerWithTheDistance) {
    GroundTriangles ground(12, 4);
    auto count = [&](float height, float scale) {
        return ground.BuildGround(Grid(48), {200, height, 200}, scale).size() / 3;
    };
    EXPECT_EQ(count(2, 200), 4608);
    size_t far = count(600, 120);
    EXPECT_LT(far, 1200);
    EXPECT_GT(far, count(1200, 120) - 1);
    EXPECT_EQ(count(600, 60), count(1200, 120)); // half the scale at half the distance: as many triangles
}

// Rocks stand on the finest triangles. If a hilltop near the player were flattened, its rocks would hang in
// the air.
TEST(GroundTriangles, KeepHilltopsNearBy) {
    std::vector<Vec3> hill = Grid(48);
    for (Vec3& vertex : hill) vertex.y += 2000;
    uint32_t top = 22 + 22 * 49;
    hill[top].y += 10;
    GroundTriangles ground(12, 4);
    auto shown = [&](float away) {
        const auto& indices = ground.BuildGround(hill, hill[top] + Vec3(0, away, 0), 30);
        return std::ranges::find(indices, top) != indices.end();
    };
    EXPECT_TRUE(shown(200));
    EXPECT_FALSE(shown(400));
}
