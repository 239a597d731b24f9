#include "TestMoon.h"
#include "engine/physics/PhysicsQueries.h"
#include "world/ground/WorldChunk.h"

#include <gtest/gtest.h>

TEST(WorldGround, CarriesWhoeverStandsOnIt) {
    TestMoon moon;
    ASSERT_TRUE(moon->ground.Ready()) << moon->ground.Failure();
    EXPECT_EQ(moon->ground.Chunks().size(), 384);
    for (Vec3 place : {Vec3(0, 1, 0), Vec3(0.03f, 1, 0.05f), Vec3(-0.2f, 1, 0.1f)}) {
        Vec3 up = Normalize(place);
        RayHit hit;
        ASSERT_TRUE(RayCast(DVec3(up) * 2300.0, -up, 500, hit));
        EXPECT_TRUE(moon->ground.IsTerrainCollider(*hit.collider));
        EXPECT_NEAR(Length(hit.point), moon->ground.MeshGround(up), 0.01f);
        EXPECT_LT(moon->ground.GroundFloorAt(up * 2000.0f), Length(hit.point));
    }
}
