#include "play/capsules/stations/VaelCollectorDoor.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/walker/VaelWalker.h"

namespace {
constexpr double HoldSeconds = 1.25; // seconds for which the door stays open after everybody has left
} // namespace

void VaelCollectorDoor::OnCreated() {
    Collider* trigger = Object().Get<Collider>();
    if (!trigger) return;
    trigger->Touched().Add([this](const Touch& touch) {
        if (MeansSomebody(touch)) presence = Time::Now();
    });
}

bool VaelCollectorDoor::MeansSomebody(const Touch& touch) {
    Body* body = touch.other.AttachedBody();
    if (!body || touch.phase == Touch::Phase::End) return false;
    const auto* walker = body->Object().Get<VaelWalker>();
    return (walker && walker->Running()) ||
           std::ranges::any_of(FindAll<VaelRemotePlayer>(),
                               [&](auto* crewmate) { return crewmate->Solid() == &touch.other; });
}

void VaelCollectorDoor::PhysicsStep() {
    if (!frame) return;
    float target = Time::Now() - presence < HoldSeconds ? 1.0f : 0.0f;
    amount = MoveTowards(amount, target, Time::PhysicsDelta() / std::max(openingSeconds, 0.1f));
    if (amount == placed) return;
    placed = amount;
    const auto& pose = frame->World();
    for (size_t i = 0; i < leaves.size(); i++) {
        if (!leaves[i]) continue;
        Vec3 at = Lerp(closedPositions[i], openPositions[i], Smoothstep(0, 1, amount));
        leaves[i]->MoveTo(pose.position + DVec3(pose.basis * at), pose.rotation);
    }
}
