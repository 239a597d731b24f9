#pragma once
#include "Game.h"

#include <array>
#include <cstdint>
#include <string_view>

struct VaelUserSettings;
namespace engine {
enum class Softness : uint8_t;
}

/// What the levels of the graphics settings mean, and which of them suit this computer. Levels outside of a
/// table count as the nearest one in it.
class VaelGraphicsQuality {
public:
    static constexpr int Low = 0, Medium = 1, High = 2, Ultra = 3,
                         Custom = 4; ///< the settings match none of the presets
    static constexpr int UpscaleSharpened = 0, UpscaleTemporal = 1, UpscaleBilinear = 2;

    /// Everything that a preset sets.
    struct Preset {
        float renderScale;
        int upscaler, antiAliasing, shadows, terrain, objects, textures, effects;
    };
    static constexpr std::array<Preset, 4> Presets{{{0.67f, 0, 1, 0, 0, 0, 1, 0},
                                                    {0.85f, 0, 2, 2, 1, 1, 0, 1},
                                                    {1, 0, 2, 3, 2, 2, 0, 2},
                                                    {1, 0, 2, 4, 3, 3, 0, 2}}};
    /// The scales that the player may choose from.
    static constexpr std::array<float, 6> RenderScales{0.5f, 0.59f, 0.67f, 0.77f, 0.85f, 1};

    /// Does nothing for `Custom`.
    static void ApplyPreset(VaelUserSettings& settings, int preset);
    /// The preset that the settings match, or `Custom`.
    static int Matching(const VaelUserSettings& settings);
    /// The preset that shares most values with the settings.
    static int Nearest(const VaelUserSettings& settings);

    // Depending on the level of shadows
    static float ShadowDistance(int level); ///< metres
    static int ShadowCascadeCount(int level);
    static int ShadowResolution(int level); ///< width of a shadow map, in pixels
    static int LampShadowAtlas(int level);  ///< twice the width of a lamp's shadow map, in pixels
    static engine::Softness SoftShadows(int level);
    static bool LampShadows(int level) { return level > 1; }
    // Depending on the level of terrain
    static float TerrainScale(int level);
    // Depending on the level of objects
    static float MeshLodThreshold(int level);
    static float CapsuleDistanceScale(int level);
    static float DetailCullRatio(int level);
    static float DetailCullDistance(int level); ///< metres within which no part of a thing is left out
    static float BeltMotionPixels(int level);

    /// The preset that suits this computer.
    static int Detect();
    /// Whether the graphics device of that name shares the processor's memory, isn't a real one, or has a
    /// slow driver.
    static bool Integrated(std::string_view device);
};
