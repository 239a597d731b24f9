#pragma once
#include "engine/maths/Vector.h"

#include <cstdint>

namespace engine {

enum class Upscaler : uint8_t { Sharpened, Temporal, Bilinear };
enum class AntiAliasing : uint8_t { Off, Fast, Fine, Temporal };
enum class Softness : uint8_t { Low, Medium, High };

/// The whole quality of the picture. `SetGraphicsSettings` takes a changed copy at any time, and re-creates
/// only what differs. `docs/graphics.md` says what each costs.
struct GraphicsSettings {
    float renderScale = 1; ///< of each side; the interface stays at full resolution
    int mostPixels = 0;    ///< of a picture: a larger window gets a coarser one. 0: any number
    Upscaler upscaler = Upscaler::Sharpened;
    AntiAliasing antiAliasing = AntiAliasing::Fine;

    float shadowDistance = 120; ///< metres; 0 switches the sun's shadows off
    int shadowCascades = 4;     ///< 1, 2 or 4
    int shadowMapSize = 2048;
    Softness softShadows = Softness::Medium;
    int lampShadowAtlas = 1024;

    int mostLamps = 256; ///< in one picture, the brightest first
    bool bloom = true;
    bool fineBloom = true;
    bool contactShade = true; ///< where the environment asks for it: corners of rooms, the floor under things
    bool motionVectors = false; ///< with a depth texture, for motion blur
    int textureMipLimit = 0;    ///< leaves out this many of the largest mips
    bool forceAnisotropy = true;
    float meshDetailThreshold = 1; ///< higher shows simpler meshes sooner
    float stillDistance = 2000;    ///< metres up to which still things are drawn: all that a base consists of
    bool stillShadows = true;      ///< whether they throw any

    /// For want of a graphics card: light is worked out the short way, and surfaces write what the screen
    /// shows, without glow. A changed copy keeps it.
    bool simple = false;
    bool keepsPace = false; ///< lowers the resolution while frames take too long

    bool verticalSync = true;
    int frameLimit = 0; ///< frames a second; 0 is none

    bool operator==(const GraphicsSettings&) const = default;

    /// At which share of its width and height a picture of this size is drawn.
    float ScaleFor(IVec2 size) const;

    /// For software rendering and quick tests.
    static GraphicsSettings Plain();
};

const GraphicsSettings& CurrentGraphicsSettings();
void SetGraphicsSettings(const GraphicsSettings& settings);

} // namespace engine
