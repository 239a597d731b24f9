#include "play/conveyors/machines/VaelSolarPanelView.h"
#include "engine/maths/Scalar.h"
#include "world/conveyors/VaelProductionState.h"

static constexpr float YawSpeed = 6, TiltSpeed = 3; // degrees per second

void VaelSolarPanelView::Rest() {
    SetLevel(chargeLights, 0);
    yaw = 0;
    tilt = restTilt;
    Track();
}

void VaelSolarPanelView::Animate(const VaelProductionState& state, float seconds) {
    if (batteryKwh > 0) SetLevel(chargeLights, float(state.charge) / batteryKwh);
    if (!head) return;
    // At rest the head faces −z.
    Vec3 sun = Object().DirectionToLocal(state.sunAim);
    float target = sun.x * sun.x + sun.z * sun.z < 1e-6f ? 0 : std::atan2(-sun.x, -sun.z) * RadiansToDegrees;
    float left = WrapDegrees(target - yaw);
    yaw = WrapDegrees(yaw + Clamp(left, -YawSpeed * seconds, YawSpeed * seconds));
    tilt = MoveTowards(tilt, state.trackerTilt > 0 ? state.trackerTilt : restTilt, TiltSpeed * seconds);
    Track();
}

void VaelSolarPanelView::Track() {
    head.Turn(Up, yaw);
    array.Turn(Right, restTilt - tilt);
    PointAt(actuatorBarrel, actuatorRod, barrelRestDirection);
    PointAt(actuatorRod, actuatorBarrel, rodRestDirection);
}

void VaelSolarPanelView::PointAt(const MovingPart& half, const MovingPart& other, Vec3 restDirection) {
    if (!half || !other || !half->Parent()) return;
    Vec3 way =
        half->Parent()->DirectionToLocal(Normalize(Vec3(other->ExactPosition() - half->ExactPosition())));
    half->SetLocalRotation(FromTo(restDirection, way) * half.rotation);
}
