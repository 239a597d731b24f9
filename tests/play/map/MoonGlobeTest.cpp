#include "play/map/MoonGlobe.h"
#include "TestGame.h"
#include "engine/graphics/Mesh.h"

#include <gtest/gtest.h>
#include <map>

TEST(MoonGlobe, HasNoCracks) {
    TestGame game(true);
    for (bool large : {false, true}) {
        auto& renderer = SceneObject::Create("globe").Add<MeshRenderer>();
        ASSERT_TRUE(MoonGlobe::Of(game.World()).Dress(renderer, large));
        const MeshData& data = renderer.mesh->Data();
        using Corner = std::array<float, 3>;
        auto corner = [&](size_t i) {
            Vec3 place = data.positions[data.indices[i]];
            return Corner{place.x, place.y, place.z};
        };
        // In a closed shape, each edge is used once in each direction.
        std::map<std::pair<Corner, Corner>, int> edges;
        for (size_t i = 0; i < data.indices.size(); i++) {
            Corner from = corner(i), to = corner(i % 3 == 2 ? i - 2 : i + 1);
            edges[{from, to}]++;
            edges[{to, from}]--;
        }
        EXPECT_TRUE(std::ranges::all_of(edges, [](const auto& edge) { return edge.second == 0; })) << large;
        renderer.Object().DestroyNow();
    }
}
