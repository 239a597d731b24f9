#pragma once
#include "engine/core/Event.h"
#include "engine/physics/Touch.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {

class Collider;
struct BodyPart;

/// Moves its object by physics, as one solid thing with the colliders on the object and below it, except
/// those that belong to another body below. There is no gravity: code that wants a body to fall adds an
/// acceleration in every physics step. A kinematic body is moved by code alone, and pushes the others.
///
/// During a physics step the object is where the body is; between steps it is drawn between its last two
/// poses. Setting the object's pose puts the body there at once.
class Body final : public Component {
    COMPONENT(Body);

public:
    Body();
    ~Body() override;

    // Properties
    bool Kinematic() const;
    void SetKinematic(bool on);
    float Mass() const;
    void SetMass(float kilograms);
    /// Sets how fast speed and spin fade by themselves, as rates per second. 0 and 0.05 by default.
    void SetDamping(float linear, float angular);
    void SetLargestSpin(float radiansPerSecond); ///< 7 by default
    /// Sets the greatest speed at which the body is pushed out of things that it overlaps, in metres per
    /// second. 10 by default.
    void SetPartingSpeed(float speed);
    void FreezeRotation(bool on); ///< keeps contacts and forces from turning the body
    /// Keeps the body from passing through thin things when it is fast. For thrown and small bodies.
    void SetContinuous(bool on);
    /// Sets the centre of mass, in the object's space. By default it follows from the colliders. The inertia
    /// stays the same.
    void SetCentreOfMass(Vec3 local);

    // Motion
    Vec3 Position() const { return Vec3(ExactPosition()); } ///< after the last physics step, not as drawn
    DVec3 ExactPosition() const;
    Quat Rotation() const;
    Vec3 CentreOfMass() const; ///< in the world
    Vec3 Velocity() const;     ///< of the centre of mass, in metres per second
    void SetVelocity(Vec3 velocity);
    Vec3 Spin() const; ///< radians per second about the world's axes
    void SetSpin(Vec3 spin);
    Vec3 VelocityAt(Vec3 point) const; ///< how fast the body moves at this point in the world

    /// Forces and accelerations act in the next physics step, and wake the body.
    void AddForce(Vec3 newtons);
    void AddForceAt(Vec3 newtons, Vec3 point);
    void AddAcceleration(Vec3 acceleration);
    /// Changes the velocity at once.
    void AddVelocity(Vec3 change) { SetVelocity(Velocity() + change); }

    /// Moves a kinematic body to a pose during the next physics step: it is drawn smoothly, and pushes
    /// whatever is in its path. Puts any other body there at once.
    void MoveTo(DVec3 position, Quat rotation);

    /// Whether the body sleeps: after lying still for half a second, it costs almost nothing until something
    /// touches, pushes or moves it.
    bool Asleep() const;
    void Wake();

    // Colliders and what they touch
    /// The body's running colliders that have a shape, in no particular order.
    const std::vector<Collider*>& Colliders() const;
    /// Reports what the body's solid colliders touch: `Touch` explains when.
    Event<const Touch&> Touched;

    /// Only meant for this folder: what the simulation keeps of the body.
    BodyPart* Part() const { return part.get(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::unique_ptr<BodyPart> part;
};

} // namespace engine
