#include "play/capsules/stations/VaelStationLighting.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "rules/numbers/LightBits.h"

namespace {
// A face belongs to the hall if the point this many metres in front of it is in the hall.
constexpr float BeforeFace = 0.15f;
} // namespace

void VaelStationLighting::KeepInside(SceneObject& building) {
    for (Light* lamp : building.AllInChildren<Light>()) {
        const SceneObject* group = lamp->Object().Parent();
        if (group && group->Name() == "Interior lights")
            lamp->mask = light_bit::Building | light_bit::Indoors | light_bit::OwnBody;
    }
    const auto* hall = building.InChildren<VaelCollectorInteriorGrade>();
    if (!hall) return;
    for (Renderer* renderer : building.AllInChildren<Renderer>()) {
        uint32_t& mask = renderer->options.lightMask;
        auto* part = mask & light_bit::Building ? dynamic_cast<MeshRenderer*>(renderer) : nullptr;
        if (part) {
            if (part->mesh && !LooksIn(*part, *hall))
                mask = (mask & ~light_bit::Building) | light_bit::Outside | light_bit::Facade;
        } else if (hall->Weight(DVec3(renderer->WorldBounds().Centre())) >= 0.5f) {
            // Without this, the sun would light chairs on a dark floor.
            mask = (mask & ~light_bit::Outside) | light_bit::Indoors;
        }
    }
}

bool VaelStationLighting::LooksIn(const MeshRenderer& part, const VaelCollectorInteriorGrade& hall) {
    auto [place, isNew] = known.try_emplace(part.mesh.get(), true);
    if (!isNew) return place->second;
    const MeshData& mesh = part.mesh->Data();
    const SceneObject::WorldPose& pose = part.Object().World();
    int in = 0, out = 0;
    for (int piece = 0; piece < part.mesh->Parts(); piece++) {
        MeshData::Part range = part.mesh->Range(piece);
        for (uint32_t i = range.first; i < range.first + range.count; i += 3) {
            const uint32_t* corner = &mesh.indices[i];
            Vec3 middle(0), normal(0);
            for (int k = 0; k < 3; k++) {
                middle += mesh.positions[corner[k]] / 3.0f;
                normal += mesh.normals[corner[k]];
            }
            Vec3 before = middle + Normalize(normal) * BeforeFace;
            bool inside = hall.Weight(pose.position + DVec3(pose.basis * before)) >= 0.5f;
            (inside ? in : out)++;
        }
    }
    return place->second = in > out;
}
