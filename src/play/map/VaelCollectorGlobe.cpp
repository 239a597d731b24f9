#include "play/map/VaelCollectorGlobe.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Rotation.h"
#include "rules/regions/VaelRegions.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"

#include <cmath>

namespace {

constexpr float Tilt = 68; // degrees: the crater of the first station leans towards who looks
constexpr double RefreshSeconds = 0.5;
constexpr int MapSize = 1024, LeastReach = 3; // texels: a single section must be seen, too

// The moon unfolded to a square, with the first station in its middle: the shader does the same.
Vec2 Unfold(Vec3 way) {
    way /= std::abs(way.x) + std::abs(way.y) + std::abs(way.z);
    Vec2 at(way.x, way.z);
    if (way.y < 0)
        at = {std::copysign(1 - std::abs(way.z), way.x), std::copysign(1 - std::abs(way.x), way.z)};
    return at * 0.5f + 0.5f;
}

std::vector<uint8_t> Paint(const VaelRegions& regions, std::span<const VaelRegionState> states) {
    std::vector<uint8_t> texels(size_t(MapSize) * MapSize);
    int reach = std::max(int(std::lround(MapSize / std::sqrt(float(regions.Count())) / 2)), LeastReach);
    for (size_t region = 0; region < states.size(); region++) {
        if (states[region] != VaelRegionState::Completed) continue;
        glm::ivec2 middle(Unfold(regions.Centers()[region]) * float(MapSize));
        for (int y = std::max(middle.y - reach, 0); y <= std::min(middle.y + reach, MapSize - 1); y++) {
            for (int x = std::max(middle.x - reach, 0); x <= std::min(middle.x + reach, MapSize - 1); x++)
                texels[size_t(y) * MapSize + size_t(x)] = 255;
        }
    }
    return texels;
}

} // namespace

void VaelCollectorGlobe::OnStart() {
    world = Object().InParents<VaelWorld>();
    if (!displayRenderer || !globeMaterial) return;
    TextureInfo info{.width = MapSize, .height = MapSize, .format = TextureFormat::R8};
    sections = std::make_shared<Texture>("clean sections on a globe", info);
    auto own = std::make_shared<Material>(*globeMaterial);
    own->Set("_Sections", sections);
    displayRenderer->SetMaterial(own);
}

void VaelCollectorGlobe::Update() {
    if (!world) return;
    angle = std::fmod(angle + float(Time::Delta()) * spinDegreesPerSecond, 360.0f);
    Object().SetLocalRotation(AxisTurn(Up, angle) * AxisTurn(Right, Tilt));
    if (Time::Unscaled() < nextRefresh || !displayRenderer || !displayRenderer->Seen()) return;
    nextRefresh = Time::Unscaled() + RefreshSeconds;
    Refresh();
}

void VaelCollectorGlobe::Refresh() {
    const auto& regions = world->sections.Regions();
    int completed = world->sections.CompletedCount();
    if (!regions || completed == shown) return;
    shown = completed;
    if (sections)
        sections->SetTexels<uint8_t>(0, 0, MapSize, MapSize, Paint(*regions, world->sections.States()));
    if (!readout) return;
    int dusty = std::max(regions->Count() - world->sections.EmptyCount(), 1);
    std::string words(VaelLoc::T("{0} SECTORS CLEAN"));
    constexpr std::string_view Small = "<size=45%><color=#F2EDE4DB>", End = "</color></size>";
    std::string figure = std::string(End) + NumberText(completed, "#,0") + std::string(Small);
    if (size_t at = words.find("{0}"); at != std::string::npos) words.replace(at, 3, figure);
    readout->SetText(std::string(Small) + words + std::string(End) + "\n<color=#FF9A48>" +
                     NumberText(100.0 * completed / dusty, "0.000") + "%</color>");
}
