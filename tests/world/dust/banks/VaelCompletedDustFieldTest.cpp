#include "world/dust/banks/VaelCompletedDustField.h"

#include "rules/regions/VaelRegionGrid.h"
#include "rules/regions/VaelRegions.h"
#include <gtest/gtest.h>

namespace {

constexpr int Row = VaelCleanMask::PageSize;

std::shared_ptr<const VaelRegions> Moon() {
    static const auto moon = std::make_shared<const VaelRegions>(2000, 25, VaelRegionGrid::Load(7));
    return moon;
}

/// A chunk, with the states of all the moon's regions. The tests finish some of these.
struct Chunk {
    ChunkGrid grid;
    ChunkAddress address{4, 3, 5};
    std::vector<VaelRegionState> states = std::vector<VaelRegionState>(Moon()->Count());

    /// The direction from the moon's centre to a cell of a page.
    Vec3 Direction(int key, int x, int y) const {
        return grid.Direction(address, (float(key % 64) + float(x) / 256) / 64,
                              (float(key / 64) + float(y) / 256) / 64);
    }
    int Region(int key, int x, int y) const { return Moon()->Find(Direction(key, x, y)); }
    VaelCompletedDustField Field() const {
        return {Moon(), std::make_shared<const std::vector<VaelRegionState>>(states), address, grid};
    }
};

/// Finds a page whose left edge lies in one region and whose right edge lies in another.
int BorderPage(const Chunk& chunk) {
    for (int key = 20 * 64 + 20;; key++) {
        int left = chunk.Region(key, 0, 128), right = chunk.Region(key, 256, 128);
        if (left != right && chunk.Region(key, 0, 0) == left && chunk.Region(key, 0, 256) == left &&
            chunk.Region(key, 256, 0) == right && chunk.Region(key, 256, 256) == right)
            return key;
    }
}

TEST(VaelCompletedDustField, IsCleanExactlyInFinishedRegions) {
    Chunk chunk;
    int key = BorderPage(chunk), left = chunk.Region(key, 0, 128);
    EXPECT_EQ(chunk.Field().Page(key), nullptr);

    chunk.states[left] = VaelRegionState::Completed;
    DustPageRef page = chunk.Field().Page(key);
    ASSERT_TRUE(page);
    for (int y = 0; y <= 256; y += 16) {
        int ramp = 0;
        for (int x = 0; x <= 256; x++) {
            int dust = (*page)[y * Row + x];
            if (dust != 0 && dust != 255)
                ramp++;
            else if (x % 8 == 0)
                EXPECT_EQ(dust == 0, chunk.Region(key, x, y) == left) << x << " " << y;
        }
        EXPECT_LE(ramp, 3) << "the edge is sharp";
    }

    // No dust stays between two finished regions.
    chunk.states[chunk.Region(key, 256, 128)] = VaelRegionState::Empty;
    page = chunk.Field().Page(key);
    ASSERT_TRUE(page);
    EXPECT_EQ(*page, DustPage());
}

TEST(VaelCompletedDustField, KnowsPagesInsideOneRegion) {
    Chunk chunk;
    int key = 30 * 64 + 30;
    for (;; key++) {
        chunk.states.assign(Moon()->Count(), {});
        chunk.states[chunk.Region(key, 128, 128)] = VaelRegionState::Empty;
        if (chunk.Field().WhollyCompleted(key)) break;
    }
    EXPECT_EQ(chunk.Field().Page(key), VaelCompletedDustField::ClearPage());
}

TEST(VaelCompletedDustField, LowersTheMaskUntilTheStatesChange) {
    Chunk chunk;
    int key = BorderPage(chunk);
    chunk.states[chunk.Region(key, 0, 128)] = VaelRegionState::Completed;

    auto mask = std::make_shared<DustPage>();
    mask->fill(255);
    (*mask)[128 * Row + 250] = 40; // a player has cleaned this cell, outside the finished region
    std::vector<VaelPageSnapshot> pages{{key, mask}};
    DustPageSet active;
    active.set(key);

    VaelCompletedDustField field = chunk.Field();
    VaelCompletedDustField::Cache cache;
    auto find = [&](const auto& composed) {
        for (const auto& page : composed) {
            if (page.key == key) return page.data;
        }
        return DustPageRef();
    };
    DustPageRef seen = find(cache.Compose(DustPageMap(pages), active, field));
    ASSERT_TRUE(seen);
    EXPECT_EQ((*seen)[128 * Row], 0);
    EXPECT_EQ((*seen)[128 * Row + 250], 40);
    EXPECT_EQ((*seen)[128 * Row + 256], 255);
    EXPECT_EQ(find(cache.Compose(DustPageMap(pages), active, field)), seen)
        << "the same array as long as nothing changes";

    chunk.states.assign(chunk.states.size(), VaelRegionState::Open);
    EXPECT_EQ(find(cache.Compose(DustPageMap(pages), active, chunk.Field())), mask);
}

} // namespace
