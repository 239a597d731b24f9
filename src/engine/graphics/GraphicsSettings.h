#pragma once
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

enum class Upscaler : uint8_t { Sharpened, Temporal, Bilinear };
enum class AntiAliasing : uint8_t { Off, Fast, Fine, Temporal };
enum class Softness : uint8_t { Low, Medium, High };

/// All settings for the quality of the picture; `docs/graphics.md` says what they cost. To change some, pass
/// a changed copy to `SetGraphicsSettings`.
struct GraphicsSettings {
    /// The share of the window's width and height at which scenes are drawn. The interface keeps the full
    /// resolution.
    float renderScale = 1;
    /// Scenes are drawn with at most this many pixels, and enlarged to fit a larger window. 0: no limit.
    int mostPixels = 0;
    float leastScale = 0; ///< the share of the width and height that `mostPixels` leaves at least
    Upscaler upscaler = Upscaler::Sharpened;
    AntiAliasing antiAliasing = AntiAliasing::Fine;

    float shadowDistance = 120; ///< metres; 0 switches the sun's shadows off
    int shadowCascades = 4;     ///< 1 to 4
    int shadowMapSize = 2048;
    Softness softShadows = Softness::Medium;
    int lampShadowAtlas = 1024;

    int mostLamps = 256; ///< in one picture; the least important ones are left out
    bool bloom = true;
    bool fineBloom = true;
    /// Darkens the corners of rooms and the floor under things, where `Environment::contactShade` asks for
    /// it.
    bool contactShade = true;
    bool motionVectors = false; ///< whether there is motion blur
    int textureMipLimit = 0;    ///< leaves out this many of the largest mips
    bool forceAnisotropy = true;
    float meshDetailThreshold = 1; ///< the higher, the sooner distant meshes get simpler
    /// Parts of a base and other `StillThings` are drawn up to this distance, in metres.
    float stillDistance = 2000;
    bool stillShadows = true; ///< whether `StillThings` cast shadows

    /// For software rendering and slow graphics cards: shaders compute light in a simpler way. In the game's
    /// own picture they write display colours directly, so it has no bloom.
    bool simple = false;
    bool keepsPace = false; ///< lowers the resolution while frames take too long

    bool verticalSync = true;
    int frameLimit = 0; ///< frames per second; 0: no limit

    bool operator==(const GraphicsSettings&) const = default;

    /// Returns the share of its width and height at which a picture of this size is drawn.
    float ScaleFor(IVec2 size) const;

    /// For software rendering and quick tests.
    static GraphicsSettings Plain();
};

const GraphicsSettings& CurrentGraphicsSettings();
void SetGraphicsSettings(const GraphicsSettings& settings);

} // namespace engine
