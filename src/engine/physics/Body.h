#pragma once
#include "engine/core/Event.h"
#include "engine/physics/Touch.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {

class Collider;
struct BodyPart;

/// Moves its object by physics, as one solid thing with all colliders on it and below. There is no gravity:
/// whoever owns the body adds its accelerations in every physics step. A kinematic body is moved by code
/// alone and pushes the others.
///
/// Within a physics step the object stands at the body's pose; between steps it is drawn between the last
/// two. Setting the object's pose places the body there at once; `MoveTo` moves it within the next step.
class Body final : public Component {
    COMPONENT(Body);

public:
    Body();
    ~Body() override;

    // What it is
    bool Kinematic() const;
    void SetKinematic(bool on);
    float Mass() const;
    void SetMass(float kilograms);
    /// How fast speed and spin fade by themselves, each as a rate a second. At first 0 and 0.05.
    void SetDamping(float linear, float angular);
    void SetLargestSpin(float radiansPerSecond); ///< 7 at first
    /// How fast it leaves something that it overlaps, in metres a second. 10 at first.
    void SetPartingSpeed(float speed);
    void FreezeRotation(bool on); ///< contacts and forces don't turn it
    /// Never passes through thin things, however fast it is. For thrown and small bodies.
    void SetContinuous(bool on);
    /// The point at which the body balances, in the object's space. From its colliders unless set by hand,
    /// which keeps the inertia.
    void SetCentreOfMass(Vec3 local);

    // How it moves
    Vec3 Position() const { return Vec3(ExactPosition()); } ///< of the last physics step, not the drawn one
    DVec3 ExactPosition() const;
    Quat Rotation() const;
    Vec3 CentreOfMass() const; ///< in the world
    Vec3 Velocity() const;     ///< of the centre of mass, metres a second
    void SetVelocity(Vec3 velocity);
    Vec3 Spin() const; ///< radians a second about the world's axes
    void SetSpin(Vec3 spin);
    Vec3 VelocityAt(Vec3 point) const; ///< of its matter at a point in the world

    /// Act in the next step, and wake the body.
    void AddForce(Vec3 newtons);
    void AddForceAt(Vec3 newtons, Vec3 point);
    void AddAcceleration(Vec3 acceleration);
    /// Acts at once.
    void AddVelocity(Vec3 change) { SetVelocity(Velocity() + change); }

    /// Takes the pose within the next step, drawn without a jump. A kinematic body pushes what is in its way.
    void MoveTo(DVec3 position, Quat rotation);

    /// A body that lies still for half a second falls asleep and costs nothing. Touching, pushing or setting
    /// it wakes it.
    bool Asleep() const;
    void Wake();

    /// The body's colliders that run, in no set order.
    const std::vector<Collider*>& Colliders() const;
    /// Told in every physics step of what its solid colliders touch.
    Event<const Touch&> Touched;

    /// For this folder: its place in the simulation.
    BodyPart* Part() const { return part.get(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::unique_ptr<BodyPart> part;
};

} // namespace engine
