#pragma once
#include "engine/physics/Body.h"

#include <BulletCollision/CollisionShapes/btCompoundShape.h>
#include <BulletDynamics/Dynamics/btRigidBody.h>

#include <optional>

namespace engine {

/// A body as the simulation holds it. For this folder.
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
    /// Where its centre of mass and main axes lie, seen from the object. The library moves this frame, we the
    /// object.
    btTransform balance = btTransform::getIdentity();
    btVector3 inertia{1, 1, 1}; ///< of one kilogram, about the main axes
    std::vector<Collider*> colliders;
    bool running = false;

    float mass = 1, damping = 0, spinDamping = 0.05f, largestSpin = 7, partingSpeed = 10;
    std::optional<Vec3> centreOfMass; ///< set by hand
    bool kinematic = false, frozenRotation = false, continuous = false;

    Pose before, now;           ///< of the object, after the last two steps
    Pose shown;                 ///< what the object answered when it was placed last
    std::optional<Pose> target; ///< of a kinematic body, for the next step
    bool between = false;       ///< the object shows a pose between two steps
    bool nested = false;        ///< another body sits on an object above
    bool heard = false;         ///< somebody listens to its touches
    btScalar thinnest = 0;      ///< half the smallest side of its thickest solid, in metres
    btVector3 middle{0, 0, 0};  ///< of that solid, seen from the centre of mass
    uint64_t pass = 0;          ///< in which it was shown last

    btTransform InSimulation(const Pose& pose) const;
    Pose FromSimulation() const;
    /// Shows a pose of the simulation on the object.
    void Show(const Pose& pose);
    /// Hands the mass, the inertia and the kind of the body to the library.
    void ApplyMass();
    void ApplyDamping();
};

} // namespace engine
