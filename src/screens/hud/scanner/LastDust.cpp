#include "screens/hud/scanner/LastDust.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

namespace {

constexpr float From = 0.7f, Fully = 0.85f; // progress between which the lights fade in
constexpr int Across = 26;                  // cells in each direction, enough for any region
constexpr int Probes = 4; // points examined in each direction of a cell, which shows at most one light
constexpr int CellsPerFrame = 20;
constexpr float Seen = 0.5f; // least share of a place's dust that must be left for a light
constexpr float Height = 0.7f, Width = 0.05f, Strength = 2.5f;

/// Two upright strips that cross, so that a light is visible from all sides.
std::shared_ptr<Mesh> MakeLight() {
    MeshData data;
    for (Vec3 side : {Right, Forward}) {
        auto first = uint32_t(data.positions.size());
        for (float x : {-Width / 2, Width / 2}) {
            for (float y : {0.0f, Height}) {
                data.positions.push_back(side * x + Up * y);
                data.uvs.push_back({0, y});
                data.colours.emplace_back(1, 1, 1, y > 0 ? 0 : 1);
            }
        }
        for (uint32_t corner : {0u, 1u, 3u, 0u, 3u, 2u}) data.indices.push_back(first + corner);
    }
    return std::make_shared<Mesh>("Last dust", std::move(data));
}

} // namespace

void LastDust::Draw(const VaelWorld& world, int where, float progress, const Colour& colour, float opacity) {
    if (region != where) *this = {};
    region = where;
    float shown = opacity * Smoothstep(InverseLerp(From, Fully, progress));
    if (region < 0 || shown <= 0) return;
    Search(world);
    if (standing.empty()) return;

    DVec3 middle = world.Object().ExactPosition();
    DVec3 origin =
        middle + DVec3(world.sections.Regions()->Centers()[size_t(region)] * world.settings.radius);
    std::vector<Mat4> places;
    Bounds bounds;
    for (Vec3 spot : standing) {
        Vec3 at(middle + DVec3(spot) - origin), up = Normalize(spot);
        places.push_back(Compose(at, FromTo(Up, up), Vec3(1)));
        bounds.Add(at);
        bounds.Add(at + up * Height);
    }
    static const auto mesh = MakeLight();
    static const auto light = std::make_shared<Material>("Vael/ScanLight");
    light->Set("_Color", colour.WithAlpha(Strength * shown));
    DrawInstances({.mesh = mesh,
                   .material = light,
                   .matrices = places,
                   .origin = origin,
                   .bounds = bounds,
                   .options = {.castShadows = CastShadows::Off}});
}

void LastDust::Search(const VaelWorld& world) {
    const VaelRegions& regions = *world.sections.Regions();
    const VaelTerrain& terrain = *world.ground.Terrain();
    Vec3 centre = regions.Centers()[size_t(region)];
    Vec3 x = Normalize(Cross(centre, std::abs(centre.y) > 0.9f ? Forward : Up)), y = Cross(centre, x);
    // These are the points at which the section's progress is measured. Between others, a narrow strip of
    // dust could keep the section open without a light.
    float radius = world.settings.radius, spacing = world.settings.regionProgressSpacing;
    for (int end = std::min(next + CellsPerFrame, Across * Across); next < end; next++) {
        Vec2 corner = (Vec2(next % Across, next / Across) - Across / 2.0f) * float(Probes);
        Vec3 dustiest(0);
        float most = 0;
        for (int probe = 0; probe < Probes * Probes; probe++) {
            Vec2 at = (corner + Vec2(probe % Probes, probe / Probes) + 0.5f) * spacing;
            Vec3 place = Normalize(centre * radius + x * at.x + y * at.y);
            if (regions.Nearest(place, region) != region) continue;
            float left = world.dust.RemainingAt(place);
            if (left < Seen || left <= most || terrain.Dust(place) < VaelDustLayer::Thinnest) continue;
            most = left;
            dustiest = place;
        }
        if (most > 0) found.push_back(dustiest);
    }
    if (next < Across * Across) return;
    next = 0;
    standing.clear();
    for (Vec3 place : found) {
        Vec3 normal, ground = world.dust.BedrockPoint(world.Object().Position() + place * radius, normal);
        standing.push_back(ground - world.Object().Position() + place * world.dust.VisibleHeight(ground));
    }
    found.clear();
}
