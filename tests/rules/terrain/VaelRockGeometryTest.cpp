#include "rules/terrain/VaelRockGeometry.h"

#include <gtest/gtest.h>

TEST(VaelRockGeometry, MakesAClosedFacetedRock) {
    struct {
        int subdivisions;
        size_t triangles;
    } cases[] = {{0, 80}, {1, 80}, {2, 320}, {5, 320}};
    for (auto& c : cases) {
        MeshData rock = VaelRockGeometry::Create(3917, c.subdivisions);
        ASSERT_EQ(rock.indices.size(), c.triangles * 3);
        Vec3 area(0); // adds up to zero on a closed surface
        for (size_t i = 0; i < rock.indices.size(); i += 3) {
            Vec3 a = rock.positions[i], facet = Cross(rock.positions[i + 1] - a, rock.positions[i + 2] - a);
            area += facet;
            EXPECT_GT(Dot(facet, a - Vec3(0, 0.84f, 0)), 0);
            EXPECT_GT(Dot(facet, rock.normals[i]), 0);
            EXPECT_NEAR(Length(rock.normals[i]), 1, 1e-4f);
        }
        EXPECT_LT(Length(area), 1e-4f);
        EXPECT_NEAR(rock.Box().low.y, 0, 0.15f);
        EXPECT_NEAR(rock.Box().high.y, 1.7f, 0.2f);
    }
    EXPECT_NE(VaelRockGeometry::Create(1, 1).positions, VaelRockGeometry::Create(2, 1).positions);
}
