#pragma once
#include "engine/core/Event.h"
#include "engine/maths/Bounds.h"
#include "engine/physics/PhysicsMaterial.h"
#include "engine/physics/Touch.h"
#include "engine/scene/Component.h"

class btCollisionShape;

namespace engine {

class Body;
struct ColliderPart;
struct RayHit;

/// Makes its object solid, or a trigger that only notices. It follows the object's pose, scale and layer.
/// With a `Body` on the object or above, all colliders below that body are one solid thing; without one it
/// stands still, which costs nothing per step however many there are. The base of the box, sphere, capsule
/// and mesh colliders.
class Collider : public Component {
    COMPONENT(Collider);

public:
    ~Collider() override;

    bool Trigger() const { return trigger; }
    void SetTrigger(bool on);
    const PhysicsMaterial& Material() const { return material; }
    void SetMaterial(const PhysicsMaterial& surface) { material = surface; }

    /// The body that carries it: the nearest on its object or above; none when it stands still by itself.
    Body* AttachedBody() const;

    /// For triggers: told in every physics step of each body's collider inside, also of one that sleeps.
    Event<const Touch&>& Touched();

    /// The box round it in the world; empty while it isn't running or has no shape.
    Bounds WorldBounds() const;
    /// The nearest point of its solid to a point in the world, which is the point itself when inside. Not for
    /// triangles.
    Vec3 ClosestPoint(DVec3 point) const;
    /// A ray against this collider alone, whatever its layer.
    bool RayCast(DVec3 from, Vec3 direction, float length, RayHit& hit) const;
    /// Whether this convex collider would overlap another one if its object stood at a pose, and the shortest
    /// way out.
    bool Penetrates(DVec3 position, Quat rotation, const Collider& other, Vec3& direction,
                    float& depth) const;

    /// Two colliders that pass through each other, until told otherwise. Queries find both as before.
    static void Ignore(Collider& a, Collider& b, bool ignore = true);

    // For this folder
    /// Its place in the simulation, up to date after `PhysicsWorld::Sync`. None while it isn't running or has
    /// no shape.
    ColliderPart* Part() const { return part.get(); }
    bool Ignores(const Collider& other) const;
    bool Heard() const { return touched && !touched->Empty(); }

protected:
    Collider();

    /// What a kind of collider hands to the simulation.
    struct Form {
        btCollisionShape* shape = nullptr; ///< new; none when there is nothing to touch yet
        Vec3 centre{0};                    ///< in the object's space
        std::shared_ptr<const void> keeps; ///< lives as long as the shape
    };
    virtual Form MakeForm(Vec3 scale) const = 0;
    /// To be called when the form changes.
    void Changed();

    void OnEnabled() override { Changed(); }
    void OnDisabled() override;

private:
    friend class PhysicsWorld;

    PhysicsMaterial material;
    bool trigger = false, changed = false;
    std::unique_ptr<ColliderPart> part;
    std::unique_ptr<Event<const Touch&>> touched;
    std::vector<Ref<Collider>> ignored; // older colliders; younger ones remember this one
};

} // namespace engine
