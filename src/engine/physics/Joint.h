#pragma once
#include "engine/physics/Body.h"

class btGeneric6DofSpring2Constraint;

namespace engine {

/// Ties its object's body to another body at the object's origin, like two bones of a skeleton. The body may
/// turn only within limits from the pose in which the joint was enabled. The two bodies pass through each
/// other.
class Joint final : public Component {
    COMPONENT(Joint);

public:
    /// How far the body may turn, in degrees. It twists about the twist axis, from `lowestTwist` to
    /// `highestTwist`. It swings to either side by up to `swing` about the swing axis, and by up to
    /// `sideSwing`, which must be below 90, about the axis at right angles to both.
    struct Limits {
        float lowestTwist = 0, highestTwist = 0;
        float swing = 0, sideSwing = 0;
    };

    /// The two axes are directions in the world, at right angles to each other.
    Joint(Body& to, Vec3 twistAxis, Vec3 swingAxis, Limits limits);
    ~Joint() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class PhysicsWorld;

    Ref<Body> to;
    Vec3 twistAxis, swingAxis;
    Limits limits;
    DVec3 anchorInOther{0}; // metres from the other object's origin, along that object's axes
    // The joint's axes as seen from the two objects
    Quat frameInOwn, frameInOther;
    std::unique_ptr<btGeneric6DofSpring2Constraint> tie;
};

} // namespace engine
