#pragma once
#include "Game.h"

#include <array>
#include <cstdint>
#include <string_view>

struct VaelUserSettings;
namespace engine {
enum class Softness : uint8_t;
}

/// What the levels of the graphics settings mean, and which of them suit this machine. Levels outside of a
/// table count as its nearest.
class VaelGraphicsQuality {
public:
    static constexpr int Low = 0, Medium = 1, High = 2, Ultra = 3,
                         Custom = 4; ///< the settings are none of the presets
    static constexpr int UpscaleSharpened = 0, UpscaleTemporal = 1, UpscaleBilinear = 2;

    /// All that one choice sets.
    struct Preset {
        float renderScale;
        int upscaler, antiAliasing, shadows, terrain, objects, textures, effects;
    };
    static constexpr std::array<Preset, 4> Presets{{{0.67f, 0, 1, 0, 0, 0, 1, 0},
                                                    {0.85f, 0, 2, 2, 1, 1, 0, 1},
                                                    {1, 0, 2, 3, 2, 2, 0, 2},
                                                    {1, 0, 2, 4, 3, 3, 0, 2}}};
    /// What the player may pick from.
    static constexpr std::array<float, 6> RenderScales{0.5f, 0.59f, 0.67f, 0.77f, 0.85f, 1};

    /// Does nothing for `Custom`.
    static void ApplyPreset(VaelUserSettings& settings, int preset);
    /// The preset that the settings are, or `Custom`.
    static int Matching(const VaelUserSettings& settings);
    /// The one that shares most values with them.
    static int Nearest(const VaelUserSettings& settings);

    // By the level of shadows
    static float ShadowDistance(int level); ///< metres
    static int ShadowCascadeCount(int level);
    static int ShadowResolution(int level); ///< pixels
    static int LampShadowAtlas(int level);  ///< pixels
    static engine::Softness SoftShadows(int level);
    static bool LampShadows(int level) { return level > 1; }
    // By the level of terrain
    static float TerrainScale(int level);
    // By the level of objects
    static float MeshLodThreshold(int level);
    static float CapsuleDistanceScale(int level);
    static float DetailCullRatio(int level);
    static float DetailCullDistance(int level); ///< metres
    static float BeltMotionPixels(int level);

    /// For this machine.
    static int Detect();
    /// Whether a graphics device of that name shares the processor's memory, or is none at all.
    static bool Integrated(std::string_view device);
};
