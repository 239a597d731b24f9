#pragma once
#include "Game.h"
#include "engine/core/Event.h"

struct VaelUserSettings;
namespace engine {
struct GraphicsSettings;
}

/// Turns the player's choices into the running configuration: picture, sound, frame rate, window. What the
/// choices mean for those who ask every frame stands here as well. Main thread only.
struct VaelGameSettings {
    /// How far the ground is shown in detail, as a share of its usual distance.
    static inline constinit float TerrainDetailScale = 1;
    /// How far capsules are shown, as a share of their usual distance.
    static inline constinit float CapsuleDistanceScale = 1;
    /// Parts of large things are left out when their size is a smaller share of their distance than this...
    static inline constinit float DetailCullRatio = 0;
    /// ...and they are farther away than this, in metres.
    static inline constinit float DetailCullDistance = 0;
    /// The player's helmet lamp throws shadows.
    static inline constinit bool LampShadows = true;
    /// Distant machines may wait with their next step until they would move by so many pixels.
    static inline constinit float BeltMotionPixels = 1;

    /// Before the first scene: chooses a preset for this machine if the player never did, and applies all.
    static void Boot();
    /// Makes `VaelUserSettings::Current` take effect.
    static void Apply();
    /// After each `Apply`: the time to read anew what was derived from settings.
    static Event<>& Applied();
    /// What the choices mean for the picture on a graphics card.
    static engine::GraphicsSettings PictureFor(const VaelUserSettings& settings);
    static void ResetState();

private:
    static void BeginLowOnPhones();
    static void ChooseFirstPreset();
};
