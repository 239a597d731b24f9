#include "rules/capsules/VaelStationSites.h"

#include <gtest/gtest.h>

TEST(VaelStationSites, CarriesTheHomeStationExactlyOntoItsSite) {
    struct {
        int site;
        Vec3 x, y, z;
    } cases[] = {{0, {-1, 0, 0}, {0, -1, 0}, {0, 0, 1}},
                 {1, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}},
                 {2, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}}};
    for (auto& expected : cases) {
        const VaelStationSites::Site& site = VaelStationSites::Others[expected.site];
        EXPECT_EQ(site.turn * Right, expected.x) << site.name;
        EXPECT_EQ(site.turn * Up, expected.y) << site.name;
        EXPECT_EQ(site.turn * Forward, expected.z) << site.name;
    }
}
