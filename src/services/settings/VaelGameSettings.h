#pragma once
#include "Game.h"
#include "engine/core/Event.h"

struct VaelUserSettings;
namespace engine {
struct GraphicsSettings;
}

/// Applies the player's choices to the running game: picture, sound, frame rate, window. Also keeps values
/// derived from them, for other code to read. Main thread only.
struct VaelGameSettings {
    /// Factor for the distance up to which the ground is shown in detail.
    static inline constinit float TerrainDetailScale = 1;
    /// Factor for the distance up to which capsules are shown.
    static inline constinit float CapsuleDistanceScale = 1;
    /// Parts of large things are left out when the ratio of their size to their distance is below this, but
    /// never within `DetailCullDistance`.
    static inline constinit float DetailCullRatio = 0;
    /// Metres within which no part is left out.
    static inline constinit float DetailCullDistance = 0;
    /// Whether the player's helmet lamp may cast shadows.
    static inline constinit bool LampShadows = true;
    /// The host moves the most distant robots seldom. To find them, it multiplies distances by this factor.
    static inline constinit float BeltMotionPixels = 1;

    /// The preference that holds the monitor on which the player has kept the display mode.
    static constexpr const char* MonitorKey = "Vael.Monitor";

    /// Called before the first scene: chooses a preset for this computer if none was chosen yet, and applies
    /// everything.
    static void Boot();
    /// Makes `VaelUserSettings::Current` take effect.
    static void Apply();
    /// Raised after each `Apply`: read anything derived from settings again.
    static Event<>& Applied();
    /// The engine's graphics settings for the player's choices, on a computer with a graphics card.
    static engine::GraphicsSettings PictureFor(const VaelUserSettings& settings);
    static void ResetState();

private:
    static void BeginLowOnPhones();
    static void ChooseFirstPreset();
};
