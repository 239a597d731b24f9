#include "play/leisure/VaelWorkshopDoor.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "play/capsules/stations/VaelCollectorDoor.h"

void VaelWorkshopDoor::OnCreated() {
    if (Collider* trigger = Object().Get<Collider>()) trigger->Touched().Add(this, &VaelWorkshopDoor::Notice);
}

void VaelWorkshopDoor::OnEnabled() {
    presence = -1e9;
    amount = 0;
    placed = -1;
}

void VaelWorkshopDoor::Notice(const Touch& touch) {
    if (VaelCollectorDoor::MeansSomebody(touch)) presence = Time::Now();
}

void VaelWorkshopDoor::PhysicsStep() {
    if (!leftLeaf || !rightLeaf) return;
    float target = Time::Now() - presence <= double(holdSeconds) ? 1.0f : 0.0f;
    amount = MoveTowards(amount, target, Time::PhysicsDelta() / openingSeconds);
    if (amount == placed) return;
    placed = amount;
    const auto& pose = Object().World();
    Vec3 aside = Right * (travel * Smoothstep(amount));
    leftLeaf->MoveTo(pose.position + DVec3(pose.basis * (leftClosed - aside)), pose.rotation);
    rightLeaf->MoveTo(pose.position + DVec3(pose.basis * (rightClosed + aside)), pose.rotation);
}
