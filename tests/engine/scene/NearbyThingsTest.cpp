#include "engine/scene/NearbyThings.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(NearbyThings, AreThereOnlyWhileSomebodyIsNear) {
    int made = 0;
    NearbyThings things([&](uint64_t id) {
        made++;
        return id == 13 ? nullptr : &SceneObject::Create("thing");
    });
    for (uint64_t id = 0; id < 40; id++) things.Add(id, {double(id) * 20, 2000, 0});
    DVec3 bodies[] = {{0, 2000, 0}, {600, 2000, 0}};
    things.Step(bodies, 1e9);
    EXPECT_TRUE(things.Find(0));
    EXPECT_TRUE(things.Find(30));
    EXPECT_FALSE(things.Find(13));
    int first = made;
    EXPECT_LT(first, 25);
    things.Step(bodies, 1e9);
    EXPECT_EQ(made, first);

    Ref<SceneObject> left = things.Find(30);
    things.Step({bodies, 1}, 1e9);
    EXPECT_FALSE(left);
    EXPECT_FALSE(things.Find(30));
    things.Add(77, {10, 2000, 0}); // next to the player, so its object is made at once
    EXPECT_TRUE(things.Find(77));
    things.Remove(0);
    EXPECT_FALSE(things.Find(0));
    EXPECT_TRUE(things.Find(1));

    things.Step({bodies + 1, 1}, 0); // what is next to the player is made even when no time is left
    EXPECT_TRUE(things.Find(30));
    EXPECT_FALSE(things.Find(1));
}
