#include "engine/graphics/GraphicsSettings.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <deque>

namespace engine {
namespace {

struct State {
    /// All settings that were ever current, since threads that make shader programs may still read older
    /// ones.
    std::deque<GraphicsSettings> all{GraphicsSettings()};
    std::atomic<const GraphicsSettings*> current = &all.front();
};
State& Get() {
    static auto* state = new State;
    return *state;
}

} // namespace

const GraphicsSettings& CurrentGraphicsSettings() { return *Get().current; }

// The back end reads the current settings whenever it draws, so it needn't be told of changes.
void SetGraphicsSettings(const GraphicsSettings& settings) {
    if (settings != CurrentGraphicsSettings()) Get().current = &Get().all.emplace_back(settings);
}

float GraphicsSettings::ScaleFor(IVec2 size) const {
    float pixels = float(std::max(size.x, 1)) * float(std::max(size.y, 1));
    float fits = mostPixels > 0 ? std::min(std::sqrt(float(mostPixels) / pixels), 1.0f) : 1;
    return std::clamp(std::max(renderScale * fits, leastScale), 0.25f, 1.0f);
}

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
