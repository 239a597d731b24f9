#include "play/conveyors/machines/VaelMachineBelt.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/WorldBelts.h"

#include <algorithm>
#include <limits>

// Metres. A capsule no longer needs the arm once it is less than `Passed` before the hinge. A capsule that
// leaves on the other side can be in the arm's way from `ClearBefore` before the arm's tip until `Passed`
// beyond the hinge.
static constexpr float CapsuleRadius = 0.2f, Passed = 0.05f, ClearBefore = 0.2f;
static constexpr float SwingSeconds = 0.07f;

void VaelMachineBelt::OnStart() {
    world = Object().InParents<VaelWorld>();
    machine = StructureMark::Of(Object());
    if (slats) {
        slats->values.Set("_SlatPitch", pitch);
        slats->values.Set("_SlatEnd", end);
    }
}

void VaelMachineBelt::LateUpdate() {
    if (!slats || !slats->Seen()) return;
    slats->values.Set("_SlatPhase", float(FloorMod(Time::Now() * BeltTraffic::Speed, double(pitch))));
    if (!selector || !world) return;
    crossings.clear();
    FindCrossings();
    target = Steer(crossings, target);
    angle = SmoothDamp(angle, target, velocity, SwingSeconds, Time::Delta());
    selector.Turn(Up, angle);
}

void VaelMachineBelt::FindCrossings() {
    const VaelDepotSnapshot* structure = world->structures.Find(machine);
    if (!structure) return;
    const auto& ports = BuildCatalogue::Find(structure->kind)->beltPorts;
    for (int input = 0; input < BeltWay::Ports; input++) {
        for (int output = 0; output < BeltWay::Ports; output++) {
            BeltWay way(machine, input, output);
            const BeltTraffic::Lane* lane = world->belts.Traffic().Find(way);
            if (!lane || lane->riders.empty() || size_t(output) >= ports.size()) continue;
            for (const BeltTraffic::Rider& rider : lane->riders) {
                Vec3 at = Object().PointToLocal(world->belts.Path(way)->Point(rider.distance));
                crossings.push_back({at.x, at.z, ports[size_t(output)].position.x});
            }
        }
    }
}

/// The arm turns for the capsule that reaches the hinge first. While a capsule that leaves on the other side
/// is in its way, the arm keeps its direction.
float VaelMachineBelt::Steer(std::span<const Crossing> capsules, float now) const {
    Vec3 hinge = selector.position;
    float tip = hinge.z + selectorTip.y;
    auto sideOf = [&](const Crossing& capsule) { return capsule.port < hinge.x ? 0 : selectorSwing; };
    auto swept = [&](const Crossing& capsule) {
        float share = Clamp01((hinge.z - capsule.z) / std::max(hinge.z - tip, 0.01f));
        return std::abs(capsule.x - hinge.x) < std::abs(selectorTip.x) * share + CapsuleRadius;
    };
    float wanted = now, first = -std::numeric_limits<float>::infinity();
    for (const Crossing& capsule : capsules) {
        if (capsule.z <= first || capsule.z > hinge.z - Passed || (capsule.z > tip && !swept(capsule)))
            continue;
        first = capsule.z;
        wanted = sideOf(capsule);
    }
    bool blocked = std::ranges::any_of(capsules, [&](const Crossing& capsule) {
        return sideOf(capsule) != wanted && capsule.z > tip - ClearBefore && capsule.z < hinge.z + Passed &&
               swept(capsule);
    });
    return blocked ? now : wanted;
}
