#pragma once
#include "play/robots/sweeper/VaelLaunchCapsule.h"
#include "play/robots/sweeper/VaelOrveltMotion.h"

#include <memory>
#include <string>

/// What the big sweeper has beyond other robots: a sprung body, pads on hoses that sweep under it, and the
/// capsule that it fires. On its model's root; metres and degrees.
class VaelOrveltRig final : public Component {
    COMPONENT(VaelOrveltRig);

public:
    static constexpr int ControlsPerHose = 7, BonesPerHose = 12;

    // The model sets these
    Ref<SceneObject> body;
    Vec3 bodyRest{0};
    Ref<SceneObject> doorLeft, doorRight;
    Vec3 doorAxisLeft{0, 0, 1}, doorAxisRight{0, 0, 1};
    float doorOpenLeft = 118, doorOpenRight = -118;
    std::vector<Ref<SceneObject>> pads;
    std::vector<Vec3> padRest;
    std::vector<float> padYaw; ///< of each pad's bumper against the pad
    std::vector<Vec3> hoseControls;
    std::vector<Ref<SceneObject>> hoseBones;
    std::shared_ptr<const VaelOrveltMotion> motion;
    float motionRate = 1;
    float padSize = 0.88f, padHeight = 0.3f;

    std::string capsuleTemplate; ///< path of the model that is fired
    Ref<VaelLaunchCapsule> boreCapsule;
    Vec3 seat{0}, raised{0}; ///< where it stands, and where it leaves
    double launchKilograms = 20;
};
