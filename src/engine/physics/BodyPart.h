#pragma once
#include "engine/physics/Body.h"

#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <optional>

namespace engine {

/// What the simulation keeps of a body. Only meant for this folder.
struct BodyPart {
    struct Pose {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
        bool operator==(const Pose&) const = default;
        bool Finite() const {
            return std::isfinite(position.x + position.y + position.z + rotation.x + rotation.y + rotation.z +
                                 rotation.w);
        }
    };

    explicit BodyPart(Body& body);

    Body& body;
    btCompoundShape shape;
    btRigidBody rigid;
    /// The centre of mass and the principal axes of inertia, as seen from the object. The library's poses are
    /// those of this point and these axes, ours are those of the object.
    btTransform balance = btTransform::getIdentity();
    btVector3 inertia{1, 1, 1}; ///< for one kilogram, about the principal axes
    std::vector<Collider*> colliders;
    bool running = false;

    float mass = 1, damping = 0, spinDamping = 0.05f, largestSpin = 7, partingSpeed = 10;
    std::optional<Vec3> centreOfMass; ///< none unless `SetCentreOfMass` has set it
    bool kinematic = false, frozenRotation = false, continuous = false;

    Pose before, now;           ///< the object's poses after the last two steps
    Pose shown;                 ///< the object's pose as it was placed last, to notice when code sets another
    std::optional<Pose> target; ///< where a kinematic body moves in the next step
    bool between = false;       ///< whether the object is drawn between the poses `before` and `now`
    bool nested = false;        ///< whether an object above it has a body, too
    bool heard = false;         ///< whether `Touched` has handlers
    btScalar thinnest = 0;      ///< half the smallest side of its thickest solid collider, in metres
    btVector3 middle{0, 0, 0};  ///< the middle of that thickest collider, as seen from the centre of mass
    uint64_t pass = 0;          ///< which call of `PhysicsWorld::ShowPoses` last handled the body

    btTransform InSimulation(const Pose& pose) const;
    Pose FromSimulation() const;
    /// Moves the object, but not the body, to this pose.
    void Show(const Pose& pose);
    /// Passes the mass, the inertia and whether the body is kinematic to the library.
    void ApplyMass();
    void ApplyDamping();
};

} // namespace engine
