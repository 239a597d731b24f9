#pragma once
#include "Game.h"

#include <string>

/// Everything the player may choose about sound, looking around, picture and language. The game reads one
/// shared record; screens change it in place and save it.
struct VaelUserSettings {
    // In the order in which they are stored.
    float masterVolume = 1, musicVolume = 0.5f, effectsVolume = 1;
    float mouseSensitivity = 1, controllerSensitivity = 1;
    float fieldOfView = 62; ///< degrees
    bool invertY = false, showFps = false, vSync = false, motionBlur = true;
    bool radioMuted = false;
    int frameLimit = 0; ///< frames per second; 0 sets no limit, except on phones
    float renderScale = 1;
    int graphicsPreset = -1; ///< −1 none chosen yet, 0 Low, 1 Medium, 2 High, 3 Ultra, 4 Custom
    int graphicsVersion = 0; ///< version of the scale of `shadowQuality`; `Load` converts older values
    int shadowQuality = 3;   ///< 0 (the sun casts none) to 4
    int upscaler = 0;        ///< 0 sharpened, 1 temporal, 2 bilinear
    int antiAliasing = 2;    ///< 0 off, 1 fast, 2 fine, 3 temporal
    int terrainDetail = 2, objectDetail = 2; ///< 0 (low) to 3
    int textureQuality = 0;                  ///< 0 full, 1 half, 2 quarter resolution
    int effectsQuality = 2;                  ///< 0 (low) to 2
    int displayWidth = 0, displayHeight = 0; ///< pixels; 0 leaves the platform's resolution
    int windowMode = 1;                      ///< 0 windowed, 1 borderless, 2 exclusive full screen
    std::string language;                    ///< a code of the translation service; empty follows the system

    static constexpr const char* PreferenceKey = "Halvane.UserSettings.v1";
    static constexpr int GraphicsVersion = 2;
    static constexpr int FrameLimits[] = {0, 30, 60, 90, 120, 144, 165, 240}; ///< to choose from

    /// The shared record, loaded on first use.
    static VaelUserSettings& Current();
    /// A new record from the preferences; the defaults if there is none, or a damaged one.
    static VaelUserSettings Load();
    /// Forgets the shared record, so that the next reader loads it again.
    static void ResetCache();

    /// Brings every value back into its range.
    void Validate();
    void Save();
    /// Resets everything except language and display. Doesn't save.
    void RestoreDefaults();

    template <class V> void Visit(V& v) {
        v("masterVolume", masterVolume);
        v("musicVolume", musicVolume);
        v("effectsVolume", effectsVolume);
        v("mouseSensitivity", mouseSensitivity);
        v("controllerSensitivity", controllerSensitivity);
        v("fieldOfView", fieldOfView);
        v("invertY", invertY);
        v("showFps", showFps);
        v("vSync", vSync);
        v("motionBlur", motionBlur);
        v("radioMuted", radioMuted);
        v("frameLimit", frameLimit);
        v("renderScale", renderScale);
        v("graphicsPreset", graphicsPreset);
        v("graphicsVersion", graphicsVersion);
        v("shadowQuality", shadowQuality);
        v("upscaler", upscaler);
        v("antiAliasing", antiAliasing);
        v("terrainDetail", terrainDetail);
        v("objectDetail", objectDetail);
        v("textureQuality", textureQuality);
        v("effectsQuality", effectsQuality);
        v("displayWidth", displayWidth);
        v("displayHeight", displayHeight);
        v("windowMode", windowMode);
        v("language", language);
    }
};
