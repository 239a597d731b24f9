#include "rules/vehicles/VaelTrick.h"

#include <gtest/gtest.h>

TEST(VaelTrick, IsNamedAndPaid) {
    struct {
        VaelTrick trick; // pitch, yaw and roll in degrees; seconds in the air
        const char *flying, *landed, *pay;
    } cases[] = {
        {{0, 20, 0, 1}, "", "", "0"},
        {{-330, 0, 0, 2}, "", "BACKFLIP", "2"},
        {{725, 0, 0, 2}, "DOUBLE FRONTFLIP", "DOUBLE FRONTFLIP", "4"},
        {{-360, 0, 365, 2}, "BACKFLIP + BARREL ROLL", "BACKFLIP + BARREL ROLL", "6"},
        {{-365, 155, 0, 3.5f}, "BACKFLIP", "BACKFLIP + 180 SPIN + BIG AIR", "6"},
        {{-720, 360, 360, 2},
         "DOUBLE BACKFLIP + 360 SPIN + BARREL ROLL",
         "DOUBLE BACKFLIP + 360 SPIN + BARREL ROLL",
         "14"},
        {{1440, 0, 0, 6}, "4x FRONTFLIP", "4x FRONTFLIP + HUGE AIR", "14.25"},
        {{36000, 36000, 36000, 60}, nullptr, nullptr, "25"},
    };
    for (auto& [trick, flying, landed, pay] : cases) {
        if (flying) EXPECT_EQ(trick.Name(false), flying);
        if (landed) EXPECT_EQ(trick.Name(true), landed);
        EXPECT_EQ(trick.Pay(), Decimal(pay)) << trick.Name(true);
    }
}
