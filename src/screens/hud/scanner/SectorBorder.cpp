#include "screens/hud/scanner/SectorBorder.h"
#include "engine/core/Time.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "rules/regions/VaelRegions.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"

#include <algorithm>
#include <utility>

namespace {
constexpr float Height = 0.4f, Root = 0.06f; // metres above the dust, and into it
constexpr float Step = 0.6f;                 // most metres between neighbouring points of the border
constexpr size_t SettledPerFrame = 4;
constexpr float FadeRate = 3; // per second
} // namespace

void SectorBorder::Draw(const VaelWorld& world, int region, const Colour& colour, float opacity) {
    auto known = std::ranges::find(veils, region, &Veil::region);
    if (known == veils.end()) Raise(*std::ranges::min_element(veils, {}, &Veil::shown), world, region);
    for (Veil& veil : veils) {
        bool wanted = veil.region == region && region >= 0;
        veil.shown = MoveTowards(veil.shown, wanted ? 1 : 0, FadeRate * Time::UnscaledDelta());
        if (!veil.mesh || veil.shown * opacity <= 0) continue;
        if (Settle(veil, world, SettledPerFrame)) veil.mesh->SetPositions(veil.positions);
        static const auto light = std::make_shared<Material>("Vael/ScanLight");
        ShaderValues values;
        values.Set("_Color", colour.WithAlpha(veil.shown * opacity));
        DMat4 place(1);
        place[3] = DVec4(veil.centre, 1);
        DrawMesh(veil.mesh, 0, light, place, {.castShadows = CastShadows::Off}, &values);
    }
}

void SectorBorder::Raise(Veil& veil, const VaelWorld& world, int region) {
    veil = {.region = region};
    if (region < 0) return;
    const VaelRegions& regions = *world.sections.Regions();
    veil.centre =
        world.Object().ExactPosition() + DVec3(regions.Centers()[size_t(region)] * world.settings.radius);

    MeshData data;
    float along = 0;
    auto add = [&](Vec3 direction) {
        veil.way.push_back(direction);
        data.uvs.insert(data.uvs.end(), {{along, -Root}, {along, Height}});
        data.colours.insert(data.colours.end(), {Vec4(1), Vec4(1, 1, 1, 0)});
    };
    std::vector<Vec3> corners = regions.Corners(region);
    for (size_t i = 0; i < corners.size(); i++) {
        Vec3 from = corners[i], to = corners[(i + 1) % corners.size()];
        float length = Distance(from, to) * world.settings.radius;
        int steps = std::max(int(std::ceil(length / Step)), 1);
        for (int k = 0; k < steps; k++, along += length / float(steps))
            add(Normalize(Lerp(from, to, float(k) / float(steps))));
    }
    add(corners[0]);
    for (uint32_t i = 0; i + 1 < veil.way.size(); i++) {
        uint32_t a = i * 2, b = a + 2;
        data.indices.insert(data.indices.end(), {a, a + 1, b + 1, a, b + 1, b});
    }
    veil.positions.resize(veil.way.size() * 2);
    Settle(veil, world, veil.way.size());
    data.positions = veil.positions;
    veil.mesh = std::make_shared<Mesh>("Sector border", std::move(data));
}

bool SectorBorder::Settle(Veil& veil, const VaelWorld& world, size_t places) {
    bool moved = false;
    DVec3 middle = world.Object().ExactPosition();
    for (; places > 0; places--, veil.next = (veil.next + 1) % veil.way.size()) {
        Vec3 up = veil.way[veil.next], normal;
        Vec3 ground = world.dust.BedrockPoint(Vec3(middle) + up * world.settings.radius, normal);
        Vec3 foot = Vec3(DVec3(ground) - veil.centre) + up * world.dust.VisibleHeight(ground);
        Vec3 root = foot - up * Root;
        if (std::exchange(veil.positions[veil.next * 2], root) == root) continue;
        veil.positions[veil.next * 2 + 1] = foot + up * Height;
        moved = true;
    }
    return moved;
}
