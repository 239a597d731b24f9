#include "services/settings/VaelGraphicsQuality.h"
#include "engine/core/Application.h"
#include "services/settings/VaelUserSettings.h"

#include <gtest/gtest.h>

namespace {

using Quality = VaelGraphicsQuality;

TEST(VaelGraphicsQualityTest, APresetIsFoundAgainUntilOneOfItsValuesChanges) {
    for (int preset = Quality::Low; preset <= Quality::Ultra; preset++) {
        VaelUserSettings settings;
        Quality::ApplyPreset(settings, preset);
        EXPECT_EQ(settings.graphicsPreset, preset);
        EXPECT_EQ(Quality::Matching(settings), preset);
        settings.renderScale -= 0.004f; // so small a difference doesn't count
        EXPECT_EQ(Quality::Matching(settings), preset);
        settings.shadowQuality = preset == Quality::Low ? 1 : 0;
        EXPECT_EQ(Quality::Matching(settings), Quality::Custom);
        EXPECT_EQ(Quality::Nearest(settings), preset);
    }
}

TEST(VaelGraphicsQualityTest, ItKnowsWhichDevicesShareTheProcessorsMemory) {
    for (const char* name : {"llvmpipe (LLVM 15.0.6, 256 bits)", "Intel(R) UHD Graphics 770",
                             "AMD Radeon(TM) Graphics", "AMD Radeon 780M", "AMD Radeon Vega 8", "NV137",
                             "AMD Radeon Graphics (radeonsi, renoir, ACO, DRM 3.61, 6.12.48)"})
        EXPECT_TRUE(Quality::Integrated(name)) << name;
    for (const char* name :
         {"Intel(R) Arc(TM) A770 Graphics", "AMD Radeon RX 7900 XTX", "Radeon RX Vega 56",
          "NVIDIA GeForce RTX 3060", "", "AMD Radeon Graphics (gfx1100, LLVM 15.0.6, DRM 3.49, 6.1.0)",
          "AMD Radeon VII (vega20, LLVM 15.0.6, DRM 3.49, 6.1.0)"})
        EXPECT_FALSE(Quality::Integrated(name)) << name;
}

TEST(VaelGraphicsQualityTest, TheMachineDecidesTheFirstPreset) {
    ApplicationFacts before = Application::Facts();
    auto detect = [](int video, int processors, int memory) {
        ApplicationFacts& facts = Application::Facts();
        facts.graphicsName = "NVIDIA GeForce RTX 3060";
        facts.videoMemoryMegabytes = video;
        facts.processorCount = processors;
        facts.systemMemoryMegabytes = memory;
        return Quality::Detect();
    };
    EXPECT_EQ(detect(2999, 8, 16000), Quality::Low);
    EXPECT_EQ(detect(3000, 8, 16000), Quality::Medium);
    EXPECT_EQ(detect(6000, 8, 12000), Quality::High);
    EXPECT_EQ(detect(6000, 6, 12000), Quality::Medium);
    EXPECT_EQ(detect(0, 8, 16000), Quality::High) << "a driver that doesn't tell";
    Application::Facts() = before;
}

} // namespace
