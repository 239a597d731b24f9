#include "services/settings/VaelGraphicsQuality.h"
#include "engine/core/Application.h"
#include "engine/graphics/GraphicsSettings.h"
#include "services/settings/VaelUserSettings.h"

#include <algorithm>
#include <cmath>
#include <regex>

namespace {

constexpr float SameScale = 0.005f; ///< render scales closer than this count as equal

struct ShadowLevel {
    float distance, mobileDistance; ///< of the sun's shadows, in metres
    int cascades, resolution, lampAtlas;
    Softness softness;
};
constexpr std::array<ShadowLevel, 5> Shadows{{{0, 0, 1, 1024, 512, Softness::Low},
                                              {45, 25, 1, 1024, 512, Softness::Low},
                                              {80, 50, 2, 2048, 1024, Softness::Medium},
                                              {120, 80, 4, 4096, 2048, Softness::High},
                                              {220, 160, 4, 4096, 2048, Softness::High}}};

constexpr std::array<float, 4> TerrainScales{0.7f, 0.85f, 1, 1.23f},
    MobileTerrainScales{0.45f, 0.6f, 0.8f, 1};

struct ObjectLevel {
    float lodThreshold, capsuleScale, cullRatio, cullNear, motionPixels;
};
constexpr std::array<ObjectLevel, 4> Objects{
    {{4.5f, 0.5f, 0.006f, 30, 3}, {3.5f, 0.75f, 0.003f, 50, 2}, {3, 1, 0, 0, 1}, {2, 1.25f, 0, 0, 0.6f}}};

template <class Table> const auto& At(const Table& table, int level) {
    return table[size_t(std::clamp(level, 0, int(table.size()) - 1))];
}

/// How many of a preset's eight values the settings share.
int Shared(const VaelUserSettings& s, const VaelGraphicsQuality::Preset& preset) {
    return (std::abs(s.renderScale - preset.renderScale) < SameScale) + (s.upscaler == preset.upscaler) +
           (s.antiAliasing == preset.antiAliasing) + (s.shadowQuality == preset.shadows) +
           (s.terrainDetail == preset.terrain) + (s.objectDetail == preset.objects) +
           (s.textureQuality == preset.textures) + (s.effectsQuality == preset.effects);
}

} // namespace

void VaelGraphicsQuality::ApplyPreset(VaelUserSettings& settings, int preset) {
    if (preset < Low || preset > Ultra) return;
    const Preset& values = Presets[size_t(preset)];
    settings.graphicsPreset = preset;
    settings.renderScale = values.renderScale;
    settings.upscaler = values.upscaler;
    settings.antiAliasing = values.antiAliasing;
    settings.shadowQuality = values.shadows;
    settings.terrainDetail = values.terrain;
    settings.objectDetail = values.objects;
    settings.textureQuality = values.textures;
    settings.effectsQuality = values.effects;
}

int VaelGraphicsQuality::Matching(const VaelUserSettings& settings) {
    for (int preset = Low; preset <= Ultra; preset++) {
        if (Shared(settings, Presets[size_t(preset)]) == 8) return preset;
    }
    return Custom;
}

int VaelGraphicsQuality::Nearest(const VaelUserSettings& settings) {
    auto fewer = [&](const Preset& a, const Preset& b) { return Shared(settings, a) < Shared(settings, b); };
    return int(std::max_element(Presets.begin(), Presets.end(), fewer) - Presets.begin());
}

float VaelGraphicsQuality::ShadowDistance(int level) {
    const ShadowLevel& shadows = At(Shadows, level);
    return Application::Mobile() ? shadows.mobileDistance : shadows.distance;
}
int VaelGraphicsQuality::ShadowCascadeCount(int level) { return At(Shadows, level).cascades; }
int VaelGraphicsQuality::ShadowResolution(int level) { return At(Shadows, level).resolution; }
int VaelGraphicsQuality::LampShadowAtlas(int level) { return At(Shadows, level).lampAtlas; }
Softness VaelGraphicsQuality::SoftShadows(int level) { return At(Shadows, level).softness; }

float VaelGraphicsQuality::TerrainScale(int level) {
    return At(Application::Mobile() ? MobileTerrainScales : TerrainScales, level);
}

float VaelGraphicsQuality::MeshLodThreshold(int level) { return At(Objects, level).lodThreshold; }
float VaelGraphicsQuality::CapsuleDistanceScale(int level) { return At(Objects, level).capsuleScale; }
float VaelGraphicsQuality::DetailCullRatio(int level) { return At(Objects, level).cullRatio; }
float VaelGraphicsQuality::DetailCullDistance(int level) { return At(Objects, level).cullNear; }
float VaelGraphicsQuality::BeltMotionPixels(int level) { return At(Objects, level).motionPixels; }

int VaelGraphicsQuality::Detect() {
    const ApplicationFacts& facts = Application::Facts();
    if (Application::Mobile() || Integrated(facts.graphicsName)) return Low;
    // Some drivers don't say how much memory the card has. The processor and the computer's memory decide
    // then.
    int video = facts.videoMemoryMegabytes > 0 ? facts.videoMemoryMegabytes : 6000;
    if (video < 3000 || facts.systemMemoryMegabytes < 7000 || facts.processorCount < 4) return Low;
    if (video < 6000 || facts.systemMemoryMegabytes < 12000 || facts.processorCount < 8) return Medium;
    return High;
}

bool VaelGraphicsQuality::Integrated(std::string_view device) {
    std::string name(device);
    for (char& letter : name) letter = char(std::tolower(uint8_t(letter)));
    auto has = [&](std::string_view part) { return name.find(part) != name.npos; };
    auto matches = [&](const char* pattern) { return std::regex_search(name, std::regex(pattern)); };

    if (has("microsoft basic render") || has("llvmpipe") || has("swiftshader") || has("amd custom gpu"))
        return true;
    if (matches("^nv[0-9a-f]+$")) return true; // names that the slow open-source driver gives NVIDIA cards
    if (has("intel")) return !matches(R"(arc\S*\s+[ab]\d{3})"); // except Intel's graphics cards
    if (!has("radeon")) return false;
    // Mesa calls many laptops' graphics "AMD Radeon Graphics (renoir, ...)", but also cards that are new to
    // Debian. Only the chip tells them apart.
    if (matches(R"(\b(carrizo|stoney|renoir|rembrandt|raphael|phoenix|gfx(1036|1103|115[023])))"))
        return true;
    if (has("(tm) graphics") || name.ends_with("radeon graphics")) return true;
    if (matches(R"(\bvega\b)") && !has("rx vega")) return true; // "vega20" is a large card's chip
    return matches(R"(radeon(\(tm\))?\s+\d{3}m\b)");
}
