#include "play/vehicles/view/VehicleHoses.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"

#include <array>

namespace {

constexpr float GulpSpeed = 2, GulpGap = 1.3f, GulpWidth = 0.22f; // speed in m/s, the others in metres
// How far a gulp widens the hose, how far the hose narrows between gulps, and how much it trembles: shares of
// its radius.
constexpr float Bulge = 0.55f, Squeeze = 0.08f, Buzz = 0.012f;
constexpr int Samples = 160;
constexpr float Room = 0.25f; // metres by which the mesh's box grows, so that it holds the swollen hose

} // namespace

void VehicleHose::SetUp() {
    if (!part || path.size() < 2 || envelope.size() != path.size() || !skins.empty()) return;
    for (size_t i = 1; i < path.size(); i++) length += Distance(path[i - 1], path[i]);
    for (MeshRenderer* renderer : part->AllInChildren<MeshRenderer>()) {
        if (!renderer->mesh) continue;
        Skin& skin = skins.emplace_back();
        skin.renderer = renderer;
        skin.mesh = std::make_shared<Mesh>(renderer->mesh->name + " (suction)", renderer->mesh->Data());
        Bounds box = skin.mesh->Box();
        box.Grow(Room / 2);
        skin.mesh->SetBox(box);
        renderer->mesh = skin.mesh;
        skin.rest = skin.mesh->Data().positions;
        Measure(skin, renderer->Object());
    }
}

void VehicleHose::Measure(Skin& skin, const SceneObject& object) const {
    for (Vec3 vertex : skin.rest) {
        Vec3 point = part->PointToLocal(object.PointToWorld(vertex)), out(0);
        float nearest = 1e30f, at = 0, before = 0;
        for (size_t i = 1; i < path.size(); i++) {
            Vec3 way = path[i] - path[i - 1];
            float t = Clamp01(Dot(point - path[i - 1], way) / std::max(Dot(way, way), 1e-8f));
            Vec3 away = point - (path[i - 1] + way * t);
            if (Length(away) < nearest) {
                nearest = Length(away);
                at = before + t * Length(way);
                out = away * Lerp(envelope[i - 1], envelope[i], t);
            }
            before += Length(way);
        }
        skin.along.push_back(at);
        skin.outwards.push_back(object.DirectionToLocal(part->DirectionToWorld(out)));
    }
}

void VehicleHose::Pump(float speed, float pumped) {
    if (skins.empty()) return;
    relaxed = false;
    std::array<float, Samples + 1> gulps;
    for (int i = 0; i <= Samples; i++) {
        float at = length * float(i) / Samples, cycle = (at - pumped * GulpSpeed) / GulpGap;
        float x = (cycle - std::floor(cycle) - 0.5f) * GulpGap / GulpWidth;
        gulps[size_t(i)] =
            speed * ((Bulge + Squeeze) * std::exp(-x * x) - Squeeze + Buzz * std::sin(7 * at + 41 * pumped));
    }
    float scale = Samples / std::max(length, 0.01f);
    for (Skin& skin : skins) {
        if (!skin.renderer || !skin.renderer->Seen()) continue;
        std::vector<Vec3> now = skin.rest;
        for (size_t i = 0; i < now.size(); i++) {
            float place = skin.along[i] * scale;
            size_t sample = std::min(size_t(place), size_t(Samples - 1));
            now[i] += skin.outwards[i] * Lerp(gulps[sample], gulps[sample + 1], place - float(sample));
        }
        skin.mesh->SetPositions(std::move(now));
    }
}

void VehicleHose::Relax() {
    if (relaxed) return;
    relaxed = true;
    for (Skin& skin : skins) skin.mesh->SetPositions(skin.rest);
}
