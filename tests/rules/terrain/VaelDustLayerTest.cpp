#include "rules/terrain/VaelDustLayer.h"

#include "rules/settings/VaelSettings.h"
#include <gtest/gtest.h>

TEST(VaelDustLayer, FollowsItsSettings) {
    struct {
        float coverage, density, amount;
    } cases[] = {{1, 0.85f, 0.85f}, {1, 3, 1}, {0, 1, 0}, {0.64f, 0, 0}};
    VaelSettings settings;
    for (auto& c : cases) {
        settings.dustCoverage = c.coverage;
        settings.dustDensity = c.density;
        EXPECT_EQ(VaelDustLayer::Amount(Right, settings, 0.0f), c.amount);
    }
    settings.dustThicknessMin = 0.3f;
    settings.dustThicknessMax = 0.5f;
    EXPECT_EQ(VaelDustLayer::FullThickness(Right, settings), 0.2f);
    settings.dustThicknessMin = 0.05f;
    settings.dustThicknessMax = 0.15f;
    float here = VaelDustLayer::FullThickness(Right, settings);
    EXPECT_TRUE(here > 0.05f && here < 0.15f);
    EXPECT_NE(here, VaelDustLayer::FullThickness(Normalize(Vec3(1, 0.01f, 0)), settings));
}

TEST(VaelDustLayer, LeavesAnExampleTrailThatCratersInterrupt) {
    VaelSettings settings;
    settings.dustCoverage = 1;
    Vec3 onTrail(0, 2000, -22), beside(150, 2000, -50), farNorth(0, 2000, -150);
    EXPECT_EQ(VaelDustLayer::Amount(onTrail, settings, 0.0f), 0);
    EXPECT_EQ(VaelDustLayer::Amount(onTrail, settings, 1.0f), settings.dustDensity);
    for (Vec3 direction : {beside, farNorth, -onTrail}) {
        bool asked = false;
        auto crater = [&] {
            asked = true;
            return 0.0f;
        };
        EXPECT_EQ(VaelDustLayer::Amount(direction, settings, FunctionRef<float()>(crater)),
                  settings.dustDensity);
        EXPECT_FALSE(asked); // off the trail, the costly crater weight isn't computed
    }
    settings.showExampleCleanTrail = false;
    EXPECT_EQ(VaelDustLayer::Amount(onTrail, settings, 0.0f), settings.dustDensity);
}
