#include "rules/regions/VaelRegionTable.h"

#include "engine/graphics/Texture.h"
#include "rules/regions/VaelRegions.h"
#include <gtest/gtest.h>

namespace {

TEST(VaelRegionTable, HoldsEachRegionWithItsNeighbours) {
    VaelRegions grid(2000, 200, {});
    std::vector<Vec4> regions;
    for (Vec3 centre : grid.Centers()) regions.emplace_back(centre, -1);
    regions[2000].w = 7;

    VaelRegionTable table;
    EXPECT_EQ(table.Size(), Vec4(1024, 0, 0, 0));
    table.Build(grid, regions);
    EXPECT_EQ(table.Size(), Vec4(1024, 3, 2562, 0));

    auto* places = reinterpret_cast<const Vec4*>(table.Layout()->Texels().data());
    auto* states = reinterpret_cast<const Vec2*>(table.State()->Texels().data());
    for (int id : {0, 2000, 2561}) {
        auto neighbour = [&](int i) {
            return float(i < grid.NeighbourCount(id) ? grid.Neighbour(id, i) : id);
        };
        EXPECT_EQ(places[2 * id], Vec4(grid.Centers()[id], neighbour(4)));
        EXPECT_EQ(places[2 * id + 1], Vec4(neighbour(0), neighbour(1), neighbour(2), neighbour(3)));
        EXPECT_EQ(states[id], Vec2(regions[id].w, neighbour(5)));
    }

    // When a region is finished, only its row of the texture is uploaded.
    table.State()->TakeChanges();
    regions[1500].w = 12.5f;
    table.Sync(regions);
    EXPECT_EQ(states[1500].x, 12.5f);
    auto changes = table.State()->TakeChanges();
    ASSERT_EQ(changes.size(), 1u);
    EXPECT_EQ(changes[0].y, 1);
    EXPECT_EQ(changes[0].height, 1);
    table.Sync(regions);
    EXPECT_FALSE(table.State()->Changed());
}

} // namespace
