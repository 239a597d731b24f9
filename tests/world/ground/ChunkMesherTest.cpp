#include "world/ground/ChunkMesher.h"

#include "rules/terrain/VaelTerrain.h"

#include <gtest/gtest.h>

namespace {

const ChunkMesher& Mesher() {
    static const ChunkMesher mesher(std::make_shared<const VaelTerrain>(VaelSettings()));
    return mesher;
}

float DistanceToLine(Vec3 p, Vec3 a, Vec3 b) {
    float along = glm::clamp(Dot(p - a, b - a) / LengthSquared(b - a), 0.0f, 1.0f);
    return Distance(p, a + (b - a) * along);
}

} // namespace

TEST(ChunkMesher, MeetsEveryNeighbourWithoutAGap) {
    const ChunkMesher& mesher = Mesher();
    ChunkGrid grid = mesher.Grid();
    // One chunk in the middle of a face, two at corners where three faces meet, and one at the edge between
    // two faces. Along some of the edges that they share with neighbours, the neighbour's vertices are stored
    // in the opposite order.
    for (ChunkAddress chunk :
         {ChunkAddress{2, 3, 4}, ChunkAddress{0, 0, 0}, ChunkAddress{3, 7, 7}, ChunkAddress{4, 0, 5}}) {
        ChunkMeshData near = mesher.PrepareChunkMesh(chunk, true);
        for (Vec2 way : {Vec2(-1, 0), Vec2(1, 0), Vec2(0, -1), Vec2(0, 1)}) {
            Vec2 beyond = Vec2(0.5f) + way * 0.51f;
            ChunkAddress other = grid.At(grid.Direction(chunk, beyond.x, beyond.y)).chunk;
            ASSERT_FALSE(other == chunk);
            ChunkMeshData far = mesher.PrepareChunkMesh(other, false);
            for (int i = 0; i <= 48; i++) {
                int column = way.x < 0 ? 0 : way.x > 0 ? 48 : i, row = way.y < 0 ? 0 : way.y > 0 ? 48 : i;
                Vec3 vertex = near.vertices[size_t(column + row * 49)];
                float gap = 1e9f;
                for (int k = 0; k < 12; k++) {
                    for (auto [a, b] : {std::pair(k, k + 1),
                                        {156 + k, 157 + k},
                                        {13 * k, 13 * k + 13},
                                        {13 * k + 12, 13 * k + 25}})
                        gap = std::min(
                            gap, DistanceToLine(vertex, far.vertices[size_t(a)], far.vertices[size_t(b)]));
                }
                ASSERT_LT(gap, 0.002f) << chunk.face << " " << column << " " << row;
            }
        }
    }
}

TEST(ChunkMesher, FollowsTheComputedGroundInside) {
    const ChunkMesher& mesher = Mesher();
    VaelTerrain terrain{VaelSettings()};
    ChunkAddress chunk{2, 4, 4};
    ChunkMeshData data = mesher.PrepareChunkMesh(chunk, true);
    ASSERT_EQ(data.vertices.size(), 2401);
    for (int i : {4, 20, 44}) {
        Vec3 direction = mesher.Grid().Direction(chunk, float(i) / 48, 0.5f);
        size_t vertex = size_t(i + 24 * 49);
        EXPECT_EQ(data.vertices[vertex], terrain.SurfacePoint(direction));
        EXPECT_LT(Distance(data.Lowered(vertex, 1), terrain.Point(direction)), 0.001f);
        EXPECT_NEAR(mesher.MeshGround(direction), Length(terrain.Point(direction)), 0.01f);
    }
}

// Each vertex of a detailed mesh stores its offset to the coarse mesh, so that one shape can grow out of the
// other. With these offsets added, the two shapes must match.
TEST(ChunkMesher, LeadsDetailBackToTheCoarseMesh) {
    const ChunkMesher& mesher = Mesher();
    ChunkAddress chunk{2, 5, 3};
    ChunkMeshData near = mesher.PrepareChunkMesh(chunk, true), far = mesher.PrepareChunkMesh(chunk, false);
    MeshData mesh = mesher.MakeMesh(near, near.vertices, Vec3(0)),
             coarse = mesher.MakeMesh(far, far.vertices, Vec3(0));
    EXPECT_EQ(coarse.indices.size(), 288 * 3);
    for (size_t i = 0; i < mesh.positions.size(); i += 7) {
        Vec3 p = mesh.positions[i] + Vec3(mesh.extra[i]);
        float gap = 1e9f;
        for (size_t t = 0; t < coarse.indices.size(); t += 3) {
            Vec3 a = coarse.positions[coarse.indices[t]], b = coarse.positions[coarse.indices[t + 1]],
                 c = coarse.positions[coarse.indices[t + 2]];
            Vec3 normal = Cross(b - a, c - a), inside = p - a;
            float area = LengthSquared(normal), v = Dot(Cross(inside, c - a), normal) / area,
                  w = Dot(Cross(b - a, inside), normal) / area;
            if (v > -0.001f && w > -0.001f && v + w < 1.001f)
                gap = std::min(gap, std::abs(Dot(inside, normal)) / std::sqrt(area));
        }
        ASSERT_LT(gap, 0.005f) << i;
    }
}
