#include "services/settings/VaelUserSettings.h"
#include "engine/core/Json.h"
#include "engine/core/Preferences.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

VaelUserSettings Loaded(const char* text) {
    Preferences::SetText(VaelUserSettings::PreferenceKey, text);
    return VaelUserSettings::Load();
}

class VaelUserSettingsTest : public testing::Test {
protected:
    void SetUp() override {
        Preferences::ResetState();
        VaelUserSettings::ResetCache();
    }
};

TEST_F(VaelUserSettingsTest, AFreshPlayerGetsTheDefaultsAndNothingIsWritten) {
    EXPECT_EQ(VaelUserSettings::Current().graphicsPreset, -1);
    EXPECT_EQ(VaelUserSettings::Current().graphicsVersion, 2);
    EXPECT_FALSE(Preferences::Has(VaelUserSettings::PreferenceKey));
}

TEST_F(VaelUserSettingsTest, WhatWasSavedComesBack) {
    VaelUserSettings::Current().musicVolume = 0.25f;
    VaelUserSettings::Current().radioMuted = true;
    VaelUserSettings::Current().Save();
    VaelUserSettings::ResetCache();
    EXPECT_EQ(VaelUserSettings::Current().musicVolume, 0.25f);
    EXPECT_TRUE(VaelUserSettings::Current().radioMuted);
    EXPECT_TRUE(Preferences::GetText(VaelUserSettings::PreferenceKey)
                    .starts_with(R"({"masterVolume":1,"musicVolume":0.25,)"));
}

TEST_F(VaelUserSettingsTest, OldDamagedAndForeignTextsAreMended) {
    EXPECT_EQ(Loaded(R"({"shadowQuality":0})").shadowQuality, 0);
    EXPECT_EQ(Loaded(R"({"shadowQuality":1})").shadowQuality, 3);
    EXPECT_EQ(Loaded(R"({"shadowQuality":2,"graphicsVersion":1})").shadowQuality, 4);
    EXPECT_EQ(Loaded(R"({"shadowQuality":2,"graphicsVersion":2})").shadowQuality, 2);
    for (const char* damaged : {"", "null", "{", "[]", R"({"musicVolume":"loud"})"}) {
        EXPECT_EQ(ToJson(Loaded(damaged)), ToJson(VaelUserSettings{.graphicsVersion = 2})) << damaged;
    }
    VaelUserSettings odd = Loaded(
        R"({"frameLimit":75,"fieldOfView":120,"graphicsPreset":9,"displayWidth":1920,"displayHeight":400})");
    EXPECT_EQ(odd.frameLimit, 0);
    EXPECT_EQ(odd.fieldOfView, 100);
    EXPECT_EQ(odd.graphicsPreset, 4);
    EXPECT_EQ(odd.displayWidth, 0);
    odd.masterVolume = odd.musicVolume = NAN;
    odd.displayWidth = 16384;
    odd.displayHeight = 8640;
    odd.Validate();
    EXPECT_EQ(odd.masterVolume, 1);
    EXPECT_EQ(odd.musicVolume, 0.5f);
    EXPECT_EQ(odd.displayWidth, 16384);
}

TEST_F(VaelUserSettingsTest, DefaultsKeepLanguageAndDisplay) {
    VaelUserSettings settings{.effectsVolume = 0,
                              .graphicsPreset = 2,
                              .displayWidth = 800,
                              .displayHeight = 600,
                              .windowMode = 0,
                              .language = "de"};
    settings.RestoreDefaults();
    EXPECT_EQ(ToJson(settings), ToJson(VaelUserSettings{.graphicsVersion = 2,
                                                        .displayWidth = 800,
                                                        .displayHeight = 600,
                                                        .windowMode = 0,
                                                        .language = "de"}));
}

} // namespace
