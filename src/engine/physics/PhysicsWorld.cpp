#include "engine/physics/PhysicsWorld.h"
#include "engine/core/Log.h"
#include "engine/physics/BulletMaths.h"
#include "engine/physics/ContactRules.h"

#include <BulletCollision/CollisionShapes/btPolyhedralConvexShape.h>
#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>

#include <algorithm>

namespace engine {
namespace {

/// The kinds of objects in the library's world. `Meets` returns which kinds an object of the given kind can
/// touch: still colliders touch only free bodies, triggers only bodies.
enum Group { Still = 1, Free = 2, Kinematic = 4, Noticing = 8 };
constexpr int Meets(int group) {
    return group == Free        ? Still | Free | Kinematic | Noticing
           : group == Still     ? Free
           : group == Kinematic ? Free | Noticing
                                : Free | Kinematic;
}

// The library's objects have this user index if they are bodies, not colliders.
constexpr int IsBody = 1;

// Objects whose scale isn't above this on every axis get no collision shape: some are shrunk to nothing to
// hide them.
constexpr float SmallestScale = 1e-4f;
// Metres, and radians for turns. Smaller moves of a collider relative to its body are rounding errors, and
// ignored.
constexpr btScalar SmallestMove = 1e-5;

bool Near(const btTransform& a, const btTransform& b) {
    return (a.getOrigin() - b.getOrigin()).length2() < SmallestMove * SmallestMove &&
           (a.getBasis()[0] - b.getBasis()[0]).length2() + (a.getBasis()[1] - b.getBasis()[1]).length2() <
               SmallestMove * SmallestMove;
}

bool ScaleChanged(Vec3 now, Vec3 before) {
    return LengthSquared(now - before) > 1e-8f * LengthSquared(before);
}

/// Returns the pose of a collider's shape relative to its body's object, in metres.
btTransform SeenFrom(const SceneObject& bodyObject, const ColliderPart& part) {
    Vec3 position = part.centre;
    Quat rotation{1, 0, 0, 0};
    for (const SceneObject* object = &part.collider.Object(); object != &bodyObject;
         object = object->Parent()) {
        position = object->LocalPosition() + object->LocalRotation() * (object->LocalScale() * position);
        rotation = object->LocalRotation() * rotation;
    }
    return ToBullet(DVec3(position * bodyObject.Scale()), rotation);
}

btTransform InWorld(const ColliderPart& part) {
    const SceneObject::WorldPose& pose = part.collider.Object().World();
    return ToBullet(pose.position + DVec3(pose.basis * part.centre), pose.rotation);
}

} // namespace

PhysicsWorld& PhysicsWorld::Get() {
    static auto* world = new PhysicsWorld;
    return *world;
}

PhysicsWorld::Simulation::Simulation() {
    world.setForceUpdateAllAabbs(false);
    // Otherwise each step would re-sort 1 % of all still colliders once one was added.
    broadphase.m_fupdates = 0;
    world.setGravity({0, 0, 0});
    world.getSolverInfo().m_numIterations = 12;
    world.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    gDeactivationTime = 0.5;
    UseContactRules();
}

// Calls from bodies, colliders and joints

void PhysicsWorld::Add(BodyPart& body) {
    bodies.push_back(&body);
    unassembled.push_back(&body);
    body.running = true;
    body.body.Object().WatchPose(Watch::Physics, true);
    for (Collider* collider : body.body.Object().AllInChildren<Collider>()) Change(*collider);
}

void PhysicsWorld::Remove(BodyPart& body) {
    while (!body.colliders.empty()) {
        Collider& collider = *body.colliders.back();
        Remove(collider);
        Change(collider);
    }
    for (Joint* joint : joints) {
        if (joint->to == &body.body || &joint->Object() == &body.body.Object()) Untie(*joint);
    }
    if (body.between) body.Show(body.now);
    body.between = body.running = false;
    std::erase(bodies, &body);
    std::erase(unassembled, &body);
    if (!body.rigid.getBroadphaseProxy()) return;
    simulation->world.removeRigidBody(&body.rigid);
    inside--;
}

void PhysicsWorld::Change(BodyPart& body) {
    if (body.running && std::find(unassembled.begin(), unassembled.end(), &body) == unassembled.end())
        unassembled.push_back(&body);
}

void PhysicsWorld::MoveTo(BodyPart& body, const BodyPart::Pose& pose) {
    Sync();
    if (body.kinematic) {
        body.target = pose;
        if (pose == body.now) body.target.reset(); // a body that stays where it is may sleep
        return;
    }
    body.now = pose;
    Place(body);
    body.rigid.activate();
    if (!body.between) body.Show(pose);
}

void PhysicsWorld::Change(Collider& collider) {
    if (collider.changed || !collider.Running()) return;
    collider.changed = true;
    changed.push_back(collider);
}

void PhysicsWorld::Remove(Collider& collider) {
    if (!collider.part) return;
    ColliderPart& part = *collider.part;
    if (part.object.getBroadphaseHandle()) TakeOut(part);
    if (BodyPart* carrier = part.carrier) {
        std::erase(carrier->colliders, &collider);
        carrier->shape.removeChildShape(part.shape.get());
        ForgetTouch(part);
        Change(*carrier);
    }
    collider.part.reset();
}

void PhysicsWorld::Add(Joint& joint) {
    joints.push_back(&joint);
    if (Body* body = joint.Object().Get<Body>()) Change(*body->Part());
}

void PhysicsWorld::Remove(Joint& joint) {
    Untie(joint);
    std::erase(joints, &joint);
}

void PhysicsWorld::ForgetTouch(ColliderPart& part) {
    btCollisionObject& object = part.SolidOfBody() ? part.carrier->rigid : part.object;
    btBroadphaseProxy* proxy = object.getBroadphaseHandle();
    if (!proxy) return;
    simulation->broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &simulation->dispatcher);
    object.activate();
}

// Applying the scene's changes

void PhysicsWorld::Sync() {
    // An emptied simulation is replaced, so that the same scene always gives the same steps.
    if (inside == 0 && used) {
        simulation = std::make_unique<Simulation>();
        used = false;
    }
    for (SceneObject* moved : SceneObject::TakeMoved(Watch::Physics)) Follow(*moved);
    for (size_t i = 0; i < changed.size(); i++) {
        if (Collider* collider = changed[i]) Rebuild(*collider);
    }
    changed.clear();
    if (unassembled.empty()) return;
    for (BodyPart* body : unassembled) Assemble(*body);
    unassembled.clear();
    for (Joint* joint : joints) Tie(*joint);
}

void PhysicsWorld::Follow(SceneObject& moved) {
    Body* body = moved.Get<Body>();
    bool runs = body && body->Running();
    if (runs) Follow(*body->Part());
    moved.ForEach<Collider>([&](Collider& collider) {
        runs |= collider.Running();
        if (collider.part)
            Follow(collider);
        else if (collider.Running())
            Change(collider); // its scale may have been too small for a shape
    });
    if (!runs) moved.WatchPose(Watch::Physics, false); // a body or collider enabled later turns it on again
}

// Gives the body only the part of its object's pose that code has set: if that is the rotation alone, the
// position keeps moving smoothly.
void PhysicsWorld::Follow(BodyPart& body) {
    SceneObject& object = body.body.Object();
    SceneObject* parent = object.Parent();
    body.nested = parent && parent->InParents<Body>();
    BodyPart::Pose set{object.ExactPosition(), object.Rotation()};
    if (set == body.shown) return;
    if (!set.Finite()) {
        LogErrorOnce(
            Format("\"{}\" was given a pose that is not a number, and stays where it is.", object.Name()));
        return body.Show(body.now);
    }
    if (set.position != body.shown.position) body.now.position = body.before.position = set.position;
    if (set.rotation != body.shown.rotation) body.now.rotation = body.before.rotation = set.rotation;
    body.shown = set;
    body.target.reset();
    Place(body);
    body.rigid.activate(true);
}

void PhysicsWorld::Follow(Collider& collider) {
    ColliderPart& part = *collider.part;
    Body* body = collider.AttachedBody();
    if ((body ? body->Part() : nullptr) != part.carrier ||
        ScaleChanged(collider.Object().Scale(), part.scale))
        return Change(collider);
    if (part.carrier) {
        btTransform seen = part.carrier->balance.inverse() * SeenFrom(body->Object(), part);
        if (Near(seen, part.inCarrier)) return;
        part.inCarrier = seen;
        btCompoundShape& shape = part.carrier->shape;
        for (int i = 0; i < shape.getNumChildShapes(); i++) {
            if (shape.getChildShape(i) == part.shape.get()) shape.updateChildTransform(i, seen);
        }
        Place(*part.carrier);
        return part.carrier->rigid.activate(true);
    }
    btTransform to = InWorld(part);
    if (to == part.object.getWorldTransform()) return;
    if (!IsFinite(to)) return Change(collider);
    btVector3 low, high;
    part.shape->getAabb(part.object.getWorldTransform(), low, high);
    if (!collider.Trigger()) WakeIn(low, high);
    part.object.setWorldTransform(to);
    part.shape->getAabb(to, low, high);
    simulation->broadphase.setAabb(part.object.getBroadphaseHandle(), low, high, &simulation->dispatcher);
    if (!collider.Trigger()) WakeIn(low, high);
}

void PhysicsWorld::Rebuild(Collider& collider) {
    collider.changed = false;
    Remove(collider);
    if (!collider.Running()) return;
    SceneObject& object = collider.Object();
    object.WatchPose(Watch::Physics, true);
    Vec3 scale = object.Scale();
    if (!(std::min({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}) > SmallestScale)) return;
    Collider::Form form = collider.MakeForm(scale);
    if (!form.shape) return;
    collider.part = std::make_unique<ColliderPart>(collider);
    ColliderPart& part = *collider.part;
    part.shape.reset(form.shape);
    part.keeps = std::move(form.keeps);
    part.centre = form.centre;
    part.scale = scale;
    part.shape->setUserPointer(&part);
    if (Body* body = collider.AttachedBody()) {
        part.carrier = body->Part();
        // Once its faces are computed, a box that lands flat touches the ground with four corners at once,
        // instead of tumbling from one to the next.
        if (part.shape->isPolyhedral())
            static_cast<btPolyhedralConvexShape*>(form.shape)->initializePolyhedralFeatures();
        part.carrier->colliders.push_back(&collider);
        return Change(*part.carrier);
    }
    part.object.setWorldTransform(InWorld(part));
    if (IsFinite(part.object.getWorldTransform())) return PutIn(part);
    LogErrorOnce(
        Format("\"{}\" stands at a place that is not a number, where nothing can touch it.", object.Name()));
    collider.part.reset();
}

/// Measures the body's thickest solid collider. A box round all of them won't do, since there may be gaps
/// between them. Nor will the library's own box round a hull: it is four centimetres too large on each side.
void PhysicsWorld::Measure(BodyPart& body) {
    body.thinnest = 0;
    for (int i = 0; i < body.shape.getNumChildShapes(); i++) {
        auto& solid = static_cast<const btConvexShape&>(*body.shape.getChildShape(i));
        btVector3 low, high, lowest, highest;
        for (int axis = 0; axis < 3; axis++) {
            btVector3 way(0, 0, 0);
            way[axis] = 1;
            solid.project(btTransform::getIdentity(), way, low[axis], high[axis], lowest, highest);
        }
        btVector3 half = (high - low) / 2;
        btScalar thinnest = std::min({half.x(), half.y(), half.z()});
        if (thinnest <= body.thinnest) continue;
        body.thinnest = thinnest;
        body.middle = body.shape.getChildTransform(i) * (low + half);
    }
}

// Joins a body's solid colliders into one shape, and puts the body into the simulation. Its mass is shared
// out among the colliders by the volume of their bounding boxes.
void PhysicsWorld::Assemble(BodyPart& body) {
    const SceneObject& object = body.body.Object();
    while (int count = body.shape.getNumChildShapes()) body.shape.removeChildShapeByIndex(count - 1);
    btAlignedObjectArray<btScalar> shares;
    btScalar whole = 0;
    for (Collider* collider : body.colliders) {
        ColliderPart& part = *collider->part;
        part.inCarrier = SeenFrom(object, part);
        if (collider->Trigger() || (!body.kinematic && !part.shape->isConvex())) continue;
        btVector3 low, high;
        part.shape->getAabb(btTransform::getIdentity(), low, high);
        btVector3 size = high - low;
        shares.push_back(std::max(size.x() * size.y() * size.z(), btScalar(1e-9)));
        whole += shares[shares.size() - 1];
        body.shape.addChildShape(part.inCarrier, part.shape.get());
    }
    body.balance.setIdentity();
    if (whole > 0 && !body.kinematic) {
        for (int i = 0; i < shares.size(); i++) shares[i] /= whole;
        body.shape.calculatePrincipalAxisTransform(&shares[0], body.balance, body.inertia);
    }
    if (body.centreOfMass) body.balance.setOrigin(ToBullet(DVec3(*body.centreOfMass * object.Scale())));
    btTransform fromObject = body.balance.inverse();
    for (int i = 0; i < body.shape.getNumChildShapes(); i++) {
        body.shape.updateChildTransform(i, fromObject * body.shape.getChildTransform(i), false);
    }
    body.shape.recalculateLocalAabb();
    if (!body.kinematic) Measure(body);
    for (Collider* collider : body.colliders)
        collider->part->inCarrier = fromObject * collider->part->inCarrier;

    if (body.rigid.getBroadphaseProxy()) {
        simulation->world.removeRigidBody(&body.rigid);
    } else {
        body.shown = body.now = body.before = {object.ExactPosition(), object.Rotation()};
        body.nested = object.Parent() && object.Parent()->InParents<Body>();
        inside++;
        used = true;
    }
    body.ApplyMass();
    body.rigid.setUserIndex(IsBody);
    int group = body.kinematic ? Kinematic : Free;
    body.rigid.setWorldTransform(body.InSimulation(body.now));
    simulation->world.addRigidBody(&body.rigid, group, Meets(group));
    Place(body);
    body.rigid.activate(true);
    for (Collider* collider : body.colliders) {
        if (collider->Trigger() && !collider->part->object.getBroadphaseHandle()) PutIn(*collider->part);
    }
}

/// Puts the library's body at the pose `now`. The jump doesn't change its speed.
void PhysicsWorld::Place(BodyPart& body) {
    body.rigid.setWorldTransform(body.InSimulation(body.now));
    body.rigid.setInterpolationWorldTransform(body.rigid.getWorldTransform());
    body.rigid.updateInertiaTensor();
    if (!body.rigid.getBroadphaseProxy()) return;
    simulation->world.updateSingleAabb(&body.rigid);
    PlaceTriggers(body);
}

void PhysicsWorld::PlaceTriggers(BodyPart& body) {
    for (Collider* collider : body.colliders) {
        ColliderPart& part = *collider->part;
        if (!part.object.getBroadphaseHandle()) continue;
        part.object.setWorldTransform(body.rigid.getWorldTransform() * part.inCarrier);
        btVector3 low, high;
        part.shape->getAabb(part.object.getWorldTransform(), low, high);
        simulation->broadphase.setAabb(part.object.getBroadphaseHandle(), low, high, &simulation->dispatcher);
    }
}

// Ties a joint, or updates one that is tied already: the library needs its place relative to the bodies'
// centres of mass, which may have moved.
void PhysicsWorld::Tie(Joint& joint) {
    Body* own = joint.Object().Get<Body>();
    Body* other = joint.to;
    if (!own || !other || !own->Running() || !other->Running()) return;
    btTransform inOwn = own->Part()->balance.inverse() * ToBullet(DVec3(0), joint.frameInOwn);
    btTransform inOther =
        other->Part()->balance.inverse() * ToBullet(joint.anchorInOther, joint.frameInOther);
    if (joint.tie) return joint.tie->setFrames(inOther, inOwn);
    joint.tie = std::make_unique<btGeneric6DofSpring2Constraint>(other->Part()->rigid, own->Part()->rigid,
                                                                 inOther, inOwn);
    const Joint::Limits& limits = joint.limits;
    btVector3 low(limits.lowestTwist, -limits.sideSwing, -limits.swing);
    btVector3 high(limits.highestTwist, limits.sideSwing, limits.swing);
    // The library counts these angles in the opposite direction, hence `Reversed`.
    joint.tie->setAngularLowerLimitReversed(low * SIMD_RADS_PER_DEG);
    joint.tie->setAngularUpperLimitReversed(high * SIMD_RADS_PER_DEG);
    joint.tie->setOverrideNumSolverIterations(24); // with 12, a falling figure's joints open by 4 cm
    simulation->world.addConstraint(joint.tie.get(), true);
}

void PhysicsWorld::Untie(Joint& joint) {
    if (!joint.tie) return;
    simulation->world.removeConstraint(joint.tie.get());
    joint.tie.reset();
}

// Adds a trigger, or a collider without a body. Neither goes into the library's list of objects, since it
// walks through that list in every step. Still colliders always sleep.
void PhysicsWorld::PutIn(ColliderPart& part) {
    bool trigger = part.collider.Trigger();
    btCollisionObject& object = part.object;
    if (part.carrier) object.setWorldTransform(part.carrier->rigid.getWorldTransform() * part.inCarrier);
    object.setCollisionShape(part.shape.get());
    object.setUserPointer(&part);
    object.setActivationState(ISLAND_SLEEPING);
    if (trigger) {
        object.setActivationState(DISABLE_DEACTIVATION); // to notice sleeping bodies too
        object.setCollisionFlags(object.getCollisionFlags() | btCollisionObject::CF_NO_CONTACT_RESPONSE);
    }
    btVector3 low, high;
    part.shape->getAabb(object.getWorldTransform(), low, high);
    int group = trigger ? Noticing : Still;
    // A trigger whose `Touched()` was never called is only there for queries.
    int meets = trigger && !part.collider.touched ? 0 : Meets(group);
    object.setBroadphaseHandle(simulation->broadphase.createProxy(
        low, high, part.shape->getShapeType(), &object, group, meets, &simulation->dispatcher));
    inside++;
    used = true;
    if (!trigger) WakeIn(low, high);
}

void PhysicsWorld::TakeOut(ColliderPart& part) {
    btBroadphaseProxy* proxy = part.object.getBroadphaseHandle();
    // Vehicles stand on springs, so their bodies may be up to a metre away from what carries them.
    btVector3 metre(1, 1, 1);
    if (!part.collider.Trigger()) WakeIn(proxy->m_aabbMin - metre, proxy->m_aabbMax + metre);
    simulation->broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &simulation->dispatcher);
    simulation->broadphase.destroyProxy(proxy, &simulation->dispatcher);
    part.object.setBroadphaseHandle(nullptr);
    inside--;
}

// Wakes the sleeping bodies in a box: they would hang in the air when the ground under them goes. A few
// bodies are checked one by one; among many, the library's search tree finds them sooner.
void PhysicsWorld::WakeIn(const btVector3& low, const btVector3& high) {
    constexpr size_t Few = 64;
    auto wake = [&](const btBroadphaseProxy& proxy, btCollisionObject& object) {
        if (!object.isActive() && TestAabbAgainstAabb2(low, high, proxy.m_aabbMin, proxy.m_aabbMax))
            object.activate(true);
    };
    if (bodies.size() <= Few) {
        for (BodyPart* body : bodies) {
            if (auto* proxy = body->rigid.getBroadphaseProxy()) wake(*proxy, body->rigid);
        }
        return;
    }
    struct Callback : btBroadphaseAabbCallback {
        FunctionRef<void(const btBroadphaseProxy&, btCollisionObject&)> call;
        explicit Callback(decltype(call) call) : call(call) {}
        bool process(const btBroadphaseProxy* proxy) override {
            auto& object = *static_cast<btCollisionObject*>(proxy->m_clientObject);
            if (object.getUserIndex() == IsBody) call(*proxy, object);
            return true;
        }
    } callback(wake);
    simulation->broadphase.aabbTest(low, high, callback);
}

// Finding colliders

void PhysicsWorld::ForColliders(const btVector3& from, const btVector3& way, const btVector3& low,
                                const btVector3& high, FunctionRef<void(const ColliderPart&)> call) {
    struct Callback : btBroadphaseRayCallback {
        std::vector<const btBroadphaseProxy*>& found;
        explicit Callback(std::vector<const btBroadphaseProxy*>& found) : found(found) {}
        bool process(const btBroadphaseProxy* proxy) override {
            found.push_back(proxy);
            return true;
        }
    } callback(found);
    size_t first = found.size();
    btScalar length = way.length();
    if (length == 0) {
        simulation->broadphase.aabbTest(from + low, from + high, callback);
    } else {
        for (int i = 0; i < 3; i++) {
            btScalar direction = way[i] / length;
            callback.m_rayDirectionInverse[i] = direction == 0 ? btScalar(BT_LARGE_FLOAT) : 1 / direction;
            callback.m_signs[i] = callback.m_rayDirectionInverse[i] < 0;
        }
        callback.m_lambda_max = length;
        simulation->broadphase.rayTest(from, from + way, callback, low, high);
    }
    // Runs `call` only after the search of the library's tree has ended, since `call` may run queries itself.
    size_t last = found.size();
    for (size_t i = first; i < last; i++) {
        const auto* object = static_cast<const btCollisionObject*>(found[i]->m_clientObject);
        if (object->getUserIndex() != IsBody) {
            call(*static_cast<const ColliderPart*>(object->getUserPointer()));
            continue;
        }
        for (Collider* collider : static_cast<const BodyPart*>(object->getUserPointer())->colliders) {
            if (!collider->Trigger()) call(*collider->part);
        }
    }
    found.resize(first);
}

} // namespace engine
