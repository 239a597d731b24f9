#include "services/settings/VaelUserSettings.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

std::optional<VaelUserSettings>& Shared() {
    static std::optional<VaelUserSettings> settings;
    return settings;
}

float Finite(float value, float fallback, float low, float high) {
    return std::isfinite(value) ? std::clamp(value, low, high) : fallback;
}

// Converts the shadow quality of settings that were stored with the first scale, which had three levels.
int ShadowsOfFirstScale(int quality) { return quality <= 0 ? 0 : quality == 1 ? 3 : 4; }

} // namespace

VaelUserSettings& VaelUserSettings::Current() {
    if (!Shared()) Shared() = Load();
    return *Shared();
}

void VaelUserSettings::ResetCache() { Shared().reset(); }

VaelUserSettings VaelUserSettings::Load() {
    VaelUserSettings settings;
    try {
        if (Preferences::Has(PreferenceKey))
            FromJson(Preferences::GetText(PreferenceKey), settings);
        else
            settings.graphicsVersion = GraphicsVersion;
    } catch (const InvalidData& error) {
        LogWarning("The player's settings are damaged ({}) and were reset.", error.what());
        settings.graphicsVersion = GraphicsVersion;
    }
    if (settings.graphicsVersion < GraphicsVersion) {
        settings.shadowQuality = ShadowsOfFirstScale(settings.shadowQuality);
        settings.graphicsVersion = GraphicsVersion;
    }
    settings.Validate();
    return settings;
}

void VaelUserSettings::Validate() {
    const VaelUserSettings defaults;
    masterVolume = Finite(masterVolume, defaults.masterVolume, 0, 1);
    musicVolume = Finite(musicVolume, defaults.musicVolume, 0, 1);
    effectsVolume = Finite(effectsVolume, defaults.effectsVolume, 0, 1);
    mouseSensitivity = Finite(mouseSensitivity, defaults.mouseSensitivity, 0.2f, 3);
    controllerSensitivity = Finite(controllerSensitivity, defaults.controllerSensitivity, 0.2f, 3);
    fieldOfView = Finite(fieldOfView, defaults.fieldOfView, 55, 100);
    renderScale = Finite(renderScale, defaults.renderScale, 0.5f, 1);

    if (!std::count(std::begin(FrameLimits), std::end(FrameLimits), frameLimit)) frameLimit = 0;
    graphicsPreset = std::clamp(graphicsPreset, -1, 4);
    shadowQuality = std::clamp(shadowQuality, 0, 4);
    upscaler = std::clamp(upscaler, 0, 2);
    antiAliasing = std::clamp(antiAliasing, 0, 3);
    terrainDetail = std::clamp(terrainDetail, 0, 3);
    objectDetail = std::clamp(objectDetail, 0, 3);
    textureQuality = std::clamp(textureQuality, 0, 2);
    effectsQuality = std::clamp(effectsQuality, 0, 2);
    windowMode = std::clamp(windowMode, 0, 2);
    bool displayFits =
        displayWidth >= 640 && displayWidth <= 16384 && displayHeight >= 480 && displayHeight <= 8640;
    if (!displayFits) displayWidth = displayHeight = 0;
    if (!VaelLoc::Find(language)) language.clear();
}

void VaelUserSettings::Save() {
    Validate();
    Preferences::SetText(PreferenceKey, ToJson(*this));
    Preferences::Save();
}

void VaelUserSettings::RestoreDefaults() {
    VaelUserSettings defaults;
    defaults.graphicsVersion = GraphicsVersion;
    defaults.language = language;
    defaults.displayWidth = displayWidth;
    defaults.displayHeight = displayHeight;
    defaults.windowMode = windowMode;
    *this = defaults;
}
