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

/// Makes its object solid, or a trigger, which only notices bodies. It follows the object's pose, scale and
/// layer. With a `Body` on the object or above, it is a part of that body; without one it stands still, which
/// costs nothing per step however many there are. The base of the box, sphere, capsule and mesh colliders.
class Collider : public Component {
    COMPONENT(Collider);

public:
    ~Collider() override;

    bool Trigger() const { return trigger; }
    void SetTrigger(bool on);
    const PhysicsMaterial& Material() const { return material; }
    void SetMaterial(const PhysicsMaterial& surface) { material = surface; }

    /// Returns the body that carries it: the nearest running one on its object or above, or null if it stands
    /// still by itself.
    Body* AttachedBody() const;

    /// For triggers: raised in every physics step for each solid collider of a body that is inside, even if
    /// the body sleeps, and once more, with `Phase::End`, when it has left.
    Event<const Touch&>& Touched();

    /// The collider's bounding box in the world; empty while it isn't running or has no shape.
    Bounds WorldBounds() const;
    /// The point of this collider that is nearest to `point`. It is `point` itself if that lies inside, or if
    /// this collider is a triangle mesh, isn't running or has no shape.
    Vec3 ClosestPoint(DVec3 point) const;
    /// Casts a ray against this collider alone, whatever its layer.
    bool RayCast(DVec3 from, Vec3 direction, float length, RayHit& hit) const;
    /// Whether this collider, which must be convex, would overlap `other` if this collider's object were at
    /// the given pose. If so, `direction` and `depth` return a movement of this collider that would part
    /// them. From a triangle mesh, several such movements may be needed.
    bool Penetrates(DVec3 position, Quat rotation, const Collider& other, Vec3& direction,
                    float& depth) const;

    /// Makes two colliders pass through each other, or with `ignore` false, touch again. Queries find both as
    /// before.
    static void Ignore(Collider& a, Collider& b, bool ignore = true);

    // Only meant for this folder
    /// What the simulation keeps of it, up to date after `PhysicsWorld::Sync`. Null while it isn't running or
    /// has no shape.
    ColliderPart* Part() const { return part.get(); }
    bool Ignores(const Collider& other) const;
    bool Heard() const { return touched && !touched->Empty(); }

protected:
    Collider();

    /// The collision shape that a derived class makes for the simulation.
    struct Form {
        btCollisionShape* shape = nullptr; ///< newly allocated; null when there is nothing to touch yet
        Vec3 centre{0};                    ///< in the object's space
        std::shared_ptr<const void> keeps; ///< data that the shape needs, kept as long as the shape
    };
    virtual Form MakeForm(Vec3 scale) const = 0;
    /// Derived classes call this when their form changes.
    void Changed();

    void OnEnabled() override { Changed(); }
    void OnDisabled() override;

private:
    friend class PhysicsWorld;

    PhysicsMaterial material;
    bool trigger = false, changed = false;
    std::unique_ptr<ColliderPart> part;
    std::unique_ptr<Event<const Touch&>> touched;
    std::vector<Ref<Collider>> ignored; // only older colliders; newer ones list this one
};

} // namespace engine
