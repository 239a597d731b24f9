#include "services/settings/VaelGameSettings.h"
#include "engine/core/Application.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/platform/Window.h"
#include "services/settings/VaelGraphicsQuality.h"
#include "services/settings/VaelUserSettings.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(VaelGameSettingsTest, WithoutAGraphicsCardAWindowThatGrowsIsAsQuickAsBefore) {
    ApplicationFacts facts = Application::Facts();
    VaelUserSettings settings = VaelUserSettings::Current();
    IVec2 window = Window::Size();
    Application::Facts().graphicsName = "llvmpipe";
    VaelGraphicsQuality::ApplyPreset(VaelUserSettings::Current(), VaelGraphicsQuality::Low);
    VaelGameSettings::Apply();

    auto width = [](IVec2 size) {
        Window::SetSize(size);
        return CurrentGraphicsSettings().ScaleFor(Window::Size()) * float(size.x);
    };
    EXPECT_FLOAT_EQ(width({1280, 720}), 1280);
    EXPECT_NEAR(width({2560, 1440}), 1280, 10);
    EXPECT_FLOAT_EQ(width({800, 600}), 800);

    Window::SetSize(window);
    SetGraphicsSettings({});
    VaelUserSettings::Current() = settings;
    Application::Facts() = facts;
}

TEST(VaelGameSettingsTest, OnlySlowCardsDrawPlainlyUntilBetterShadowsAreWished) {
    ApplicationFacts facts = Application::Facts();
    VaelUserSettings settings = VaelUserSettings::Current();
    auto plain = [](const char* card, int shadows, float scale = 0.67f) {
        Application::Facts().graphicsName = card;
        VaelGraphicsQuality::ApplyPreset(VaelUserSettings::Current(), VaelGraphicsQuality::Low);
        VaelUserSettings::Current().shadowQuality = shadows;
        VaelUserSettings::Current().renderScale = scale;
        VaelGameSettings::Apply();
        return CurrentGraphicsSettings().simple;
    };
    EXPECT_TRUE(plain("Mesa Intel(R) UHD Graphics 620 (KBL GT2)", 0));
    EXPECT_FALSE(plain("Mesa Intel(R) UHD Graphics 620 (KBL GT2)", 2));
    EXPECT_FALSE(plain("NVIDIA GeForce RTX 3060", 0));
    EXPECT_TRUE(plain("Mesa Intel(R) UHD Graphics 620 (KBL GT2)", 1, 0.77f));
    EXPECT_EQ(CurrentGraphicsSettings().ScaleFor({2560, 1440}), 0.77f) << "as sharp as the player wishes";
    EXPECT_EQ(CurrentGraphicsSettings().ScaleFor({1280, 720}), 1) << "no less sharp than at Low";

    SetGraphicsSettings({});
    VaelUserSettings::Current() = settings;
    Application::Facts() = facts;
}
