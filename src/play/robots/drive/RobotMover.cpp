#include "play/robots/drive/RobotMover.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/CapsuleCollider.h"
#include "world/building/StructureMark.h"

namespace {

constexpr float PersonalSpace = 0.1f; // metres added to an astronaut's radius

/// Returns an upright cylinder about as large as a box that is aligned with the world's axes.
RobotMover Around(const Bounds& box, Vec3 up) {
    Vec3 half = box.Extents();
    float high = Dot(half, glm::abs(up)), whole = Dot(half, half);
    return {box.Centre(), std::sqrt(std::max(whole - high * high, 0.0f) / 2), Length(box.Centre()) - high};
}

} // namespace

void RobotMover::Find(std::vector<RobotMover>& found) {
    found.clear();
    ForEachRunning<Body>([&](const Body& body) {
        if (body.Colliders().empty() || StructureMark::Of(body.Object())) return;
        Vec3 up = Normalize(body.Position());
        if (auto* person = body.Object().Get<CapsuleCollider>()) {
            float half = person->Height() / 2;
            found.push_back(
                {body.Position(), person->Radius() + PersonalSpace, Length(body.Position()) - half});
            return;
        }
        Bounds box;
        for (const Collider* part : body.Colliders()) {
            if (!part->Trigger()) box.Add(part->WorldBounds());
        }
        if (!box.Empty()) found.push_back(Around(box, up));
    });
}
