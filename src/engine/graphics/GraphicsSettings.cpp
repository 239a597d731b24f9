#include "engine/graphics/GraphicsSettings.h"

namespace engine {
namespace {
GraphicsSettings& Settings() {
    static GraphicsSettings settings;
    return settings;
}
} // namespace

const GraphicsSettings& CurrentGraphicsSettings() { return Settings(); }

// Those who draw compare with what they have.
void SetGraphicsSettings(const GraphicsSettings& settings) { Settings() = settings; }

GraphicsSettings GraphicsSettings::Plain() {
    GraphicsSettings plain;
    plain.antiAliasing = AntiAliasing::Off;
    plain.shadowCascades = 2;
    plain.shadowMapSize = 1536;
    plain.shadowDistance = 80;
    plain.softShadows = Softness::Low;
    plain.bloom = plain.contactShade = false;
    plain.forceAnisotropy = false;
    plain.meshDetailThreshold = 4;
    plain.stillDistance = 150;
    plain.stillShadows = false;
    plain.verticalSync = false;
    plain.simple = true;
    return plain;
}

} // namespace engine
