#include "world/dust/strokes/GroundDust.h"

#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include <gtest/gtest.h>

// A tool must collect as much dust as the terrain shows, even along the edges of boulders and of dust-free
// ground.
TEST(GroundDust, WeighsWhatTheTerrainShows) {
    VaelSettings settings;
    settings.dustThicknessMin = 0.05f;
    settings.dustThicknessMax = 0.15f;
    settings.boulderDensity = 3;
    VaelTerrain terrain(settings);
    const ChunkAddress address{5, 2, 3};
    ChunkCells chunk(address, settings.chunksPerFace, settings.radius);
    constexpr int Block = GroundDust::BlockCells;
    const int left = 4096, bottom = 4096, size = 1024;
    auto direction = [&](int x, int y) { return chunk.Direction(left + x, bottom + y); };
    terrain.SetDustFreeHexes(std::vector<std::vector<Vec3>>{
        {direction(100, 100), direction(260, 110), direction(250, 300), direction(90, 280)}});
    GroundDust ground(terrain, [](Vec3) { return false; });

    double weighed = 0, shown = 0;
    int boulders = 0, wrong = 0;
    for (int y = 0; y < size; y += 3) {
        for (int x = 0; x < size; x += 3) {
            const GroundDust::Tile& tile = ground.TileAt(chunk, 7, left + x, bottom + y);
            int inX = (left + x) % 32, inY = (bottom + y) % 32;
            bool bare = tile.bare[inY] >> inX & 1;
            Vec3 d = direction(x, y);
            weighed += bare ? 0 : tile.kilograms[inY / Block][inX / Block];
            DVec3 right = DVec3(direction(x + 8, y)) - DVec3(d), up = DVec3(direction(x, y + 8)) - DVec3(d);
            double area = Length(Cross(right, up)) / 64 * settings.radius * settings.radius;
            shown += area * terrain.Dust(d) * VaelDustLayer::FullThickness(d, settings) * 1000 *
                     settings.dustKilogramsPerLitre;
            boulders += terrain.scatter.UnderBoulder(d);
            wrong += bare != (terrain.scatter.UnderBoulder(d) || terrain.InDustFreeHex(d));
        }
    }
    EXPECT_GT(boulders, 100);
    EXPECT_EQ(wrong, 0);
    EXPECT_GT(shown, 1);
    EXPECT_NEAR(weighed / shown, 1, 0.001);
}
