#include "TestWorld.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

TEST(VaelWorld, IsMadeWithoutGround) {
    TestWorld world;
    EXPECT_FALSE(world->Running()); // its scene object is inactive, so nothing has started
    EXPECT_EQ(world->inventories.Kilograms("local"), 0);
    EXPECT_LE(world->inventories.Add("local", 1e9), world->inventories.Capacity("local"));
    EXPECT_EQ(world->inventories.Space("local"), 0);
}
