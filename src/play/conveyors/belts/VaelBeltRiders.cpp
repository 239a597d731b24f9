#include "play/conveyors/belts/VaelBeltRiders.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "services/settings/VaelGameSettings.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"

#include <algorithm>

namespace {

constexpr float Farthest = 200; // metres to a belt up to which its riders are drawn, at the usual settings
constexpr float LevelEnds[] = {12, 45, 90, 1e9f}; // metres up to which each level of detail is drawn
// With software rendering, each level of detail ends this many times nearer.
constexpr float Sooner = 6;
constexpr float Margin = 2; // metres added round a belt when checking whether to draw its riders

Mat4 PlaceOf(const VaelConveyorPath::Pose& pose, Vec3 from) {
    return {Vec4(pose.right, 0), Vec4(pose.up, 0), Vec4(pose.forward, 0), Vec4(pose.position - from, 1)};
}

} // namespace

VaelBeltRiders::Batch& VaelBeltRiders::BatchOf(const StillLook* look) {
    auto found = std::ranges::find(batches, look, &Batch::look);
    return found != batches.end() ? *found : batches.emplace_back(Batch{.look = look});
}

void VaelBeltRiders::Update() {
    const Camera* camera = Camera::Main();
    auto* capsules = Object().Get<VaelCanisterStreaming>();
    VaelWorld& world = *Object().Get<VaelWorld>();
    std::span<const BeltTraffic::Busy> lanes = world.belts.Traffic().BusyLanes();
    drawn = 0;
    if (!camera || !capsules || lanes.empty()) return;
    for (Batch& batch : batches) {
        for (auto& places : batch.places) places.clear();
    }
    DVec3 eyeExactly = camera->Object().ExactPosition();
    Vec3 eye(eyeExactly), ahead = camera->Object().ForwardAxis();
    const float farthest = Farthest * VaelGameSettings::CapsuleDistanceScale,
                sooner = Graphics::Software() ? Sooner : 1;
    for (const BeltTraffic::Busy& lane : lanes) {
        const VaelConveyorPath& course = *world.belts.Path(lane.way);
        Vec3 middle = (course.Start() + course.End()) * 0.5f - eye;
        float half = course.Length() / 2 + Margin, distance = Length(middle) - half;
        if (distance > farthest || Dot(middle, ahead) < -half) continue;
        for (const BeltTraffic::Rider& rider : lane.lane->riders) {
            const VaelDroppedCanister* capsule = world.capsules.Find(rider.capsule);
            if (!capsule || capsules->Find(rider.capsule)) continue;
            VaelConveyorPath::Pose pose = course.Frame(rider.distance);
            pose.position += pose.up * BeltRiding::RideHeight;
            VaelCanisterStreaming::Looks looks = capsules->LooksOf(capsule->cargo);
            size_t level = 0;
            while (Distance(pose.position, eye) * sooner > LevelEnds[level]) level++;
            drawn++;
            if (looks.shell) {
                BatchOf(looks.shell.get()).places[level].push_back(PlaceOf(pose, eye));
                pose.position += pose.right * looks.fillingPlace.x + pose.up * looks.fillingPlace.y +
                                 pose.forward * looks.fillingPlace.z;
                pose.up *= std::max(CapsuleFill(*capsule), 0.002f);
            }
            if (looks.filling) BatchOf(looks.filling.get()).places[level].push_back(PlaceOf(pose, eye));
        }
    }
    for (const Batch& batch : batches) Draw(batch, DVec3(eye));
}

void VaelBeltRiders::Draw(const Batch& batch, DVec3 eye) {
    for (const StillPiece& piece : batch.look->pieces) {
        for (int level = 0; level < Levels; level++) {
            const auto& places = batch.places[level];
            if (places.empty()) continue;
            matrices.clear();
            Bounds bounds;
            for (const Mat4& place : places) {
                matrices.push_back(place * piece.place);
                bounds.Add(Vec3(place[3]) - Vec3(1));
                bounds.Add(Vec3(place[3]) + Vec3(1));
            }
            DrawInstances({.mesh = piece.mesh,
                           .part = piece.part,
                           .material = piece.material,
                           .matrices = matrices,
                           .origin = eye,
                           .bounds = bounds,
                           .level = std::min(level, piece.mesh->Levels() - 1),
                           .options = piece.options});
        }
    }
}
