#include "rules/terrain/VaelRockGeometry.h"
#include "rules/terrain/TerrainNoise.h"
#include <array>
#include <map>

namespace {

using Triangle = std::array<int, 3>;

constexpr float Golden = 1.618034f;
constexpr Vec3 Icosahedron[] = {{-1, Golden, 0}, {1, Golden, 0}, {-1, -Golden, 0}, {1, -Golden, 0},
                                {0, -1, Golden}, {0, 1, Golden}, {0, -1, -Golden}, {0, 1, -Golden},
                                {Golden, 0, -1}, {Golden, 0, 1}, {-Golden, 0, -1}, {-Golden, 0, 1}};
constexpr Triangle Faces[] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                              {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                              {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                              {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};

constexpr float Flatness = 0.84f;  // height as a share of the width, and the middle's height in metres
constexpr float Roundness = 0.38f; // how far the normals turn from their facet's to those of a ball, 0 to 1

struct Ball {
    std::vector<Vec3> vertices;
    std::vector<Triangle> triangles;
    /// The vertices in the middles of edges, by the ends of each edge, so that neighbouring triangles share
    /// them.
    std::map<std::pair<int, int>, int> middles;

    int Middle(int a, int b) {
        auto [place, isNew] = middles.try_emplace(std::minmax(a, b), int(vertices.size()));
        if (isNew) vertices.push_back(Normalize(vertices[size_t(a)] + vertices[size_t(b)]));
        return place->second;
    }

    void Subdivide() {
        std::vector<Triangle> finer;
        for (auto [a, b, c] : triangles) {
            int ab = Middle(a, b), bc = Middle(b, c), ca = Middle(c, a);
            finer.insert(finer.end(), {{a, ab, ca}, {b, bc, ab}, {c, ca, bc}, {ab, bc, ca}});
        }
        triangles = std::move(finer);
    }
};

Vec3 Shaped(Vec3 v, int32_t seed) {
    float size = TerrainNoise::At(v * 2.0f + float(seed), seed) * 0.16f + 0.9f;
    float x = size * v.x + 0.1f * size * v.y;
    return {x, (size * v.y + 1) * Flatness, size * v.z + 0.07f * x};
}

} // namespace

MeshData VaelRockGeometry::Create(int32_t seed, int subdivisions) {
    Ball ball;
    for (Vec3 vertex : Icosahedron) ball.vertices.push_back(Normalize(vertex));
    ball.triangles.assign(std::begin(Faces), std::end(Faces));
    ball.Subdivide();
    if (subdivisions > 1) ball.Subdivide();
    for (Vec3& vertex : ball.vertices) vertex = Shaped(vertex, seed);

    MeshData rock;
    for (const Triangle& triangle : ball.triangles) {
        Vec3 corners[3];
        for (size_t i = 0; i < 3; i++) corners[i] = ball.vertices[size_t(triangle[i])];
        Vec3 facet = Normalize(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        for (Vec3 corner : corners) {
            rock.indices.push_back(uint32_t(rock.positions.size()));
            rock.positions.push_back(corner);
            rock.normals.push_back(Slerp(facet, Normalize(corner - Vec3(0, Flatness, 0)), Roundness));
        }
    }
    return rock;
}
