#pragma once
#include "engine/physics/Body.h"

class btGeneric6DofSpring2Constraint;

namespace engine {

/// Ties the body of its object to another one at the object's origin, as the bones of a skeleton are: from
/// the pose in which it starts, the body may turn only so far. The two bodies pass through each other.
class Joint final : public Component {
    COMPONENT(Joint);

public:
    /// In degrees. Twist turns about the limb's axis, to either side by its own limit; the two swings tilt
    /// it.
    struct Limits {
        float lowestTwist = 0, highestTwist = 0;
        float swing = 0,
              sideSwing = 0; ///< about the swing axis, and about the axis across both; less than 90
    };

    /// The axes are directions in the world, across each other.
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
    DVec3 anchorInOther{0}; // where both stood when they were tied
    Quat frameInOwn, frameInOther;
    std::unique_ptr<btGeneric6DofSpring2Constraint> tie;
};

} // namespace engine
