#pragma once
#include "Game.h"
#include "engine/core/Event.h"

struct VaelUserSettings;
namespace engine {
struct GraphicsSettings;
}

/// Applies the player's choices to the running game: picture, sound, frame rate, window. Values derived from
/// them that are read every frame are also kept here. Main thread only.
struct VaelGameSettings {
    /// How far the ground is shown in detail, as a share of its usual distance.
    static inline constinit float TerrainDetailScale = 1;
    /// How far capsules are shown, as a share of their usual distance.
    static inline constinit float CapsuleDistanceScale = 1;
    /// Parts of large things are left out when their size is a smaller share of their distance than this...
    static inline constinit float DetailCullRatio = 0;
    /// ...and they are farther away than this, in metres.
    static inline constinit float DetailCullDistance = 0;
    /// The player's helmet lamp casts shadows.
    static inline constinit bool LampShadows = true;
    /// Distant machines may delay their next step until they would move by this many pixels.
    static inline constinit float BeltMotionPixels = 1;

    /// Called before the first scene: chooses a preset for this machine if the player never did, and applies
    /// everything.
    static void Boot();
    /// Makes `VaelUserSettings::Current` take effect.
    static void Apply();
    /// Raised after each `Apply`: read anything derived from settings again.
    static Event<>& Applied();
    /// The engine's graphics settings for the player's choices, on a machine with a graphics card.
    static engine::GraphicsSettings PictureFor(const VaelUserSettings& settings);
    static void ResetState();

private:
    static void BeginLowOnPhones();
    static void ChooseFirstPreset();
};
