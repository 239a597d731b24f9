#include "rules/settings/VaelSettings.h"

#include <gtest/gtest.h>
#include <sstream>

TEST(VaelSettings, KeepsDustThicknessInItsRange) {
    struct {
        float low, high, validLow, validHigh;
    } cases[] = {{0.5f, 0.5f, 0.2f, 0.2f}, {0.005f, 0.003f, 0.01f, 0.01f}, {0.05f, 0.15f, 0.05f, 0.15f}};
    for (auto& c : cases) {
        VaelSettings settings;
        settings.dustThicknessMin = c.low;
        settings.dustThicknessMax = c.high;
        settings.Validate();
        EXPECT_EQ(settings.dustThicknessMin, c.validLow);
        EXPECT_EQ(settings.dustThicknessMax, c.validHigh);
    }
}

// Saves are found by these fields: another order, name or default would lose every player's world.
TEST(VaelSettings, NamesTheWorldByTheseValues) {
    std::ostringstream text;
    VaelSettings().VisitGeneration(
        [&](const char* name, auto value) { text << name << '=' << value << ' '; });
    EXPECT_EQ(
        text.str(),
        "seed=73129 chunksPerFace=8 coarseResolution=12 detailMultiplier=4 radius=2000 terrainHeight=24 "
        "craterDensity=0.8 smallCraterRadius=18 largeCraterRadius=78 craterDepthRatio=0.13 slopeLimit=22 "
        "spawnClearRadius=65 spawnRidgeHeight=32 dustCoverage=0.64 dustPatchSize=38 dustDensity=0.85 "
        "dustThicknessMin=0.1 dustThicknessMax=0.1 regionDiameter=25 regionProgressSpacing=0.35 "
        "showExampleCleanTrail=1 spawnCraterEnabled=1 spawnCraterFloorRadius=56 spawnCraterDepth=8 "
        "spawnValleyRadius=255 spawnValleyWallWidth=130 spawnValleyRimHeight=45 spawnValleyPeakHeight=60 "
        "spawnValleyOuterWidth=180 spawnValleyPassAzimuth=270 spawnValleyPassWidth=55 "
        "spawnValleyRoughness=0.3 sessionResetRevision=1 ");
}
