#include "play/menus/VaelMenuStage.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float Glide = 1.6f; // how quickly the camera moves to another place: share of the way per second

VaelMenuStage::Shot Between(const VaelMenuStage::Shot& a, const VaelMenuStage::Shot& b, float share) {
    float eased = Smoothstep(share);
    return {Lerp(a.position, b.position, eased), Lerp(a.across, b.across, eased),
            Lerp(a.pitch, b.pitch, eased)};
}

} // namespace

// Aims the camera so that the astronaut stands beside the menu, whatever the window's shape.
Quat VaelMenuStage::Aim(const Shot& shot) const {
    float side = std::tan(view->fieldOfView / 2 * DegreesToRadians) * view->Aspect();
    float turn = std::atan2(-shot.position.x, -shot.position.z) - std::atan(shot.across * side);
    return AxisTurn(Up, turn * RadiansToDegrees) * AxisTurn(Right, shot.pitch);
}

void VaelMenuStage::LateUpdate() {
    if (!view) return;
    float step = Glide * Time::UnscaledDelta(), t = float(Time::Unscaled());
    toPanel = MoveTowards(toPanel, panelOpen, step);
    toCloseUp = MoveTowards(toCloseUp, lookEdited, step);
    Shot shot = Between(Between(home, panel, toPanel), closeUp, toCloseUp);

    Vec3 shift(std::sin(0.21f * t), 0.6f * std::sin(0.17f * t + 1.3f), 0);
    Quat tilt =
        AxisTurn(Up, sway * 8 * std::sin(0.11f * t)) * AxisTurn(Right, sway * 6 * std::sin(0.13f * t + 0.4f));
    Quat rotation = Aim(shot);
    view->Object().SetPose(DVec3(shot.position + rotation * shift * sway), rotation * tilt);
}
