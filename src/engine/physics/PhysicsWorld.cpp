#include "engine/physics/PhysicsWorld.h"
#include "engine/core/Log.h"
#include "engine/physics/BulletMaths.h"
#include "engine/physics/NarrowPhase.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btPolyhedralConvexShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>
#include <LinearMath/btTransformUtil.h>

#include <algorithm>

extern btShapePairCallback gCompoundCompoundChildShapePairCallback;

namespace engine {
namespace {

/// Who may touch whom: still things and triggers need a body to meet.
enum Group { Still = 1, Free = 2, Kinematic = 4, Noticing = 8 };
constexpr int Meets(int group) {
    return group == Free        ? Still | Free | Kinematic | Noticing
           : group == Still     ? Free
           : group == Kinematic ? Free | Noticing
                                : Free | Kinematic;
}

// Told apart by the index that the library keeps for us.
constexpr int IsBody = 1;

// In metres: nearer surfaces count as touching.
constexpr btScalar TouchGap = 0.01;
// Surfaces that slide slower than this, in metres a second, hold each other by their static friction.
constexpr btScalar SlidingSpeed = 0.05;
// Smaller objects have no shape: some are shrunk to nothing to hide them.
constexpr float SmallestScale = 1e-4f;
// A body that stays this still relative to its carrier hasn't moved; below are rounding errors.
constexpr btScalar SmallestMove = 1e-5;

btScalar Combined(Combine first, Combine second, btScalar a, btScalar b) {
    switch (std::max(first, second)) {
    case Combine::Average:
        return (a + b) / 2;
    case Combine::Minimum:
        return std::min(a, b);
    case Combine::Multiply:
        return a * b;
    default:
        return std::max(a, b);
    }
}

bool IsFinite(const btVector3& v) {
    return std::isfinite(v.x()) && std::isfinite(v.y()) && std::isfinite(v.z());
}
bool IsFinite(const btTransform& t) {
    return IsFinite(t.getOrigin()) && IsFinite(t.getBasis()[0]) && IsFinite(t.getBasis()[1]) &&
           IsFinite(t.getBasis()[2]);
}
bool IsFinite(const BodyPart::Pose& pose) {
    return std::isfinite(pose.position.x + pose.position.y + pose.position.z) &&
           std::isfinite(pose.rotation.x + pose.rotation.y + pose.rotation.z + pose.rotation.w);
}

bool Near(const btTransform& a, const btTransform& b) {
    return (a.getOrigin() - b.getOrigin()).length2() < SmallestMove * SmallestMove &&
           (a.getBasis()[0] - b.getBasis()[0]).length2() + (a.getBasis()[1] - b.getBasis()[1]).length2() <
               SmallestMove * SmallestMove;
}

bool ScaleChanged(Vec3 now, Vec3 before) {
    return LengthSquared(now - before) > 1e-8f * LengthSquared(before);
}

/// A collider's shape as seen from its body's object.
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
    world.setGravity({0, 0, 0});
    world.getSolverInfo().m_numIterations = 12;
    world.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;
    gDeactivationTime = 0.5;
    gContactAddedCallback = TouchAdded;
    gCompoundChildShapePairCallback = MayTouch;
    gCompoundCompoundChildShapePairCallback = MayTouch;
}

// ---- what bodies and colliders report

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

// ---- carrying over

void PhysicsWorld::Sync() {
    if (inside == 0 && used) { // a fresh start, so that the same scene gives the same steps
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
    if (Body* body = moved.Get<Body>(); body && body->Running()) Follow(*body->Part());
    moved.ForEach<Collider>([&](Collider& collider) {
        if (collider.part)
            Follow(collider);
        else
            Change(collider); // its scale may have been too small for a shape
    });
}

// Only what code has set is taken over: a body that is merely turned keeps moving smoothly.
void PhysicsWorld::Follow(BodyPart& body) {
    SceneObject& object = body.body.Object();
    SceneObject* parent = object.Parent();
    body.nested = parent && parent->InParents<Body>();
    BodyPart::Pose set{object.ExactPosition(), object.Rotation()};
    if (set == body.shown) return;
    if (!IsFinite(set)) {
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
        // With known faces a box lands on all its corners at once; without them it tumbles from one to the
        // next.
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

// Makes one thing of a body's solids. Its mass is spread evenly over their boxes.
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
    if (whole > 0) {
        btVector3 low, high;
        body.shape.getAabb(btTransform::getIdentity(), low, high);
        btVector3 size = (high - low) / 2;
        body.thinnest = std::min({size.x(), size.y(), size.z()});
        if (!body.kinematic) {
            for (int i = 0; i < shares.size(); i++) shares[i] /= whole;
            body.shape.calculatePrincipalAxisTransform(&shares[0], body.balance, body.inertia);
        }
    }
    if (body.centreOfMass) body.balance.setOrigin(ToBullet(DVec3(*body.centreOfMass * object.Scale())));
    btTransform fromObject = body.balance.inverse();
    for (int i = 0; i < body.shape.getNumChildShapes(); i++) {
        body.shape.updateChildTransform(i, fromObject * body.shape.getChildTransform(i), false);
    }
    body.shape.recalculateLocalAabb();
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

/// Puts the body at its present pose without giving it a speed.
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

// Also when it is tied already: the centre of mass, from which the library sees the joint, may have moved.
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
    btVector3 low(limits.lowestTwist, -limits.sideSwing, -limits.swing),
        high(limits.highestTwist, limits.sideSwing, limits.swing);
    // It counts angles the other way round.
    joint.tie->setAngularLowerLimitReversed(low * SIMD_RADS_PER_DEG);
    joint.tie->setAngularUpperLimitReversed(high * SIMD_RADS_PER_DEG);
    joint.tie->setOverrideNumSolverIterations(24); // with 12, a falling man's joints open by 4 cm
    simulation->world.addConstraint(joint.tie.get(), true);
}

void PhysicsWorld::Untie(Joint& joint) {
    if (!joint.tie) return;
    simulation->world.removeConstraint(joint.tie.get());
    joint.tie.reset();
}

// Still things stay out of the library's list of objects, which it walks in every step, and are asleep from
// the start.
void PhysicsWorld::PutIn(ColliderPart& part) {
    bool trigger = part.collider.Trigger();
    btCollisionObject& object = part.object;
    if (part.carrier) object.setWorldTransform(part.carrier->rigid.getWorldTransform() * part.inCarrier);
    object.setCollisionShape(part.shape.get());
    object.setUserPointer(&part);
    object.setActivationState(trigger ? DISABLE_DEACTIVATION
                                      : ISLAND_SLEEPING); // an active trigger notices sleepers
    if (trigger)
        object.setCollisionFlags(object.getCollisionFlags() | btCollisionObject::CF_NO_CONTACT_RESPONSE);
    btVector3 low, high;
    part.shape->getAabb(object.getWorldTransform(), low, high);
    int group = trigger ? Noticing : Still;
    object.setBroadphaseHandle(simulation->broadphase.createProxy(
        low, high, part.shape->getShapeType(), &object, group, Meets(group), &simulation->dispatcher));
    inside++;
    used = true;
    if (!trigger) WakeIn(low, high);
}

void PhysicsWorld::TakeOut(ColliderPart& part) {
    btBroadphaseProxy* proxy = part.object.getBroadphaseHandle();
    if (!part.collider.Trigger()) WakeIn(proxy->m_aabbMin, proxy->m_aabbMax);
    simulation->broadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &simulation->dispatcher);
    simulation->broadphase.destroyProxy(proxy, &simulation->dispatcher);
    part.object.setBroadphaseHandle(nullptr);
    inside--;
}

// Sleeping bodies would hang in the air when the ground under them goes.
void PhysicsWorld::WakeIn(const btVector3& low, const btVector3& high) {
    for (BodyPart* body : bodies) {
        const btBroadphaseProxy* proxy = body->rigid.getBroadphaseProxy();
        if (proxy && !body->rigid.isActive() &&
            TestAabbAgainstAabb2(low, high, proxy->m_aabbMin, proxy->m_aabbMax)) {
            body->rigid.activate(true);
        }
    }
}

// ---- the step

btScalar PhysicsWorld::Solver::solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                                             const btContactSolverInfo& info) {
    for (int i = 0; i < m_tmpSolverBodyPool.size(); i++) {
        btSolverBody& solved = m_tmpSolverBodyPool[i];
        if (!solved.m_originalBody) continue;
        btScalar most = static_cast<const BodyPart*>(solved.m_originalBody->getUserPointer())->partingSpeed;
        btScalar speed = solved.internalGetPushVelocity().length();
        if (speed <= most) continue;
        solved.internalGetPushVelocity() *= most / speed;
        solved.internalGetTurnVelocity() *= most / speed;
    }
    return btSequentialImpulseConstraintSolver::solveGroupCacheFriendlyFinish(bodies, count, info);
}

void PhysicsWorld::Step(float seconds) {
    Sync();
    for (BodyPart* body : bodies) {
        body->before = body->now;
        body->heard = !body->body.Touched.Empty();
        if (!body->kinematic) continue;
        btVector3 speed(0, 0, 0), spin(0, 0, 0);
        if (body->target) {
            btTransformUtil::calculateVelocity(body->rigid.getWorldTransform(),
                                               body->InSimulation(*body->target), seconds, speed, spin);
            body->rigid.activate(true);
        }
        body->rigid.setLinearVelocity(speed);
        body->rigid.setAngularVelocity(spin);
    }
    simulation->world.stepSimulation(seconds, 0);
    for (BodyPart* body : bodies) FinishStep(*body);
    ShowPoses(1);
    TellTouches();
}

void PhysicsWorld::FinishStep(BodyPart& body) {
    btRigidBody& rigid = body.rigid;
    if (body.target)
        rigid.setWorldTransform(body.InSimulation(*body.target));
    else if (!rigid.isActive())
        return;
    body.target.reset();
    BodyPart::Pose pose = body.FromSimulation();
    if (!IsFinite(pose) || !IsFinite(rigid.getLinearVelocity()) || !IsFinite(rigid.getAngularVelocity())) {
        LogErrorOnce(Format("\"{}\" moved in a way that is not a number, and was stopped.",
                            body.body.Object().Name()));
        rigid.setLinearVelocity({0, 0, 0});
        rigid.setAngularVelocity({0, 0, 0});
        return Place(body);
    }
    if (!body.kinematic) {
        btScalar spin = rigid.getAngularVelocity().length();
        if (spin > body.largestSpin)
            rigid.setAngularVelocity(rigid.getAngularVelocity() * (body.largestSpin / spin));
        if (body.continuous) StopAtObstacles(body, body.InSimulation(body.before).getOrigin());
    }
    body.now = body.FromSimulation();
    simulation->world.updateSingleAabb(&rigid);
    PlaceTriggers(body);
}

// A body that went further than it is thick may have jumped over a thin wall: it goes back to the first thing
// that a ball of its size would have met. The next step finds it touching, and lets it bounce.
void PhysicsWorld::StopAtObstacles(BodyPart& body, const btVector3& start) {
    btVector3 way = body.rigid.getWorldTransform().getOrigin() - start;
    if (way.length() < body.thinnest / 2 || body.shape.getNumChildShapes() == 0) return;
    btSphereShape ball(body.thinnest * 0.8);
    btTransform at(btQuaternion::getIdentity(), start);
    btVector3 size(ball.getRadius(), ball.getRadius(), ball.getRadius());
    Meeting nearest;
    ForColliders(start, way, -size, size, [&](const ColliderPart& part) {
        if (part.collider.Trigger() || part.carrier == &body) return;
        if (!MayTouch(body.shape.getChildShape(0), part.shape.get())) return;
        MeetShape(ball, at, way, part, nearest);
    });
    if (nearest.fraction == 1) return;
    btTransform stopped = body.rigid.getWorldTransform();
    stopped.setOrigin(start + way * nearest.fraction);
    body.rigid.setWorldTransform(stopped);
}

void PhysicsWorld::ShowPoses(float fraction) {
    pass++;
    for (BodyPart* body : bodies) ShowPose(*body, fraction);
}

// Bodies above come first: they carry the objects below along, which then return to their own bodies' poses.
void PhysicsWorld::ShowPose(BodyPart& body, float fraction) {
    if (body.pass == pass || !body.rigid.getBroadphaseProxy()) return;
    body.pass = pass;
    if (body.nested) {
        SceneObject* parent = body.body.Object().Parent();
        if (Body* above = parent ? parent->InParents<Body>() : nullptr; above && above->Running())
            ShowPose(*above->Part(), fraction);
    }
    bool moves = body.now != body.before;
    if (!moves && !body.between && (!body.nested || body.kinematic)) return;
    body.between = moves && fraction < 1;
    if (!body.between) return body.Show(body.now);
    body.Show({body.before.position + (body.now.position - body.before.position) * double(fraction),
               Slerp(body.before.rotation, body.now.rotation, fraction)});
}

// ---- touches

bool PhysicsWorld::MayTouch(const btCollisionShape* first, const btCollisionShape* second) {
    const ColliderPart* a = ColliderPart::Of(first);
    const ColliderPart* b = ColliderPart::Of(second);
    if (!a || !b) return true; // a whole body; its colliders are asked one by one
    if (a->carrier && a->carrier == b->carrier) return false;
    if (a->collider.Number() < b->collider.Number()) std::swap(a, b);
    for (const Ref<Collider>& ignored : a->collider.ignored) {
        if (ignored == &b->collider) return false;
    }
    return true;
}

bool PhysicsWorld::TouchAdded(btManifoldPoint& point, const btCollisionObjectWrapper* first, int firstPart,
                              int firstIndex, const btCollisionObjectWrapper* second, int secondPart,
                              int secondIndex) {
    auto partOf = [](const btCollisionObjectWrapper* wrapper) {
        while (wrapper && !wrapper->m_shape->getUserPointer())
            wrapper = wrapper->m_parent; // from a triangle to its mesh
        return wrapper ? ColliderPart::Of(wrapper->m_shape) : nullptr;
    };
    ColliderPart* a = partOf(first);
    ColliderPart* b = partOf(second);
    if (!a || !b) return false;

    bool trigger = a->collider.Trigger() || b->collider.Trigger();
    if (!trigger) {
        // Inner edges of a mesh would trip what slides over them. The library looks for them in still meshes
        // only.
        if (first->m_shape->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE && !a->carrier) {
            btAdjustInternalEdgeContacts(point, first, second, firstPart, firstIndex);
        }
        if (second->m_shape->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE && !b->carrier) {
            btAdjustInternalEdgeContacts(point, second, first, secondPart, secondIndex);
        }
        auto speedAt = [](const ColliderPart& part, const btVector3& at) {
            if (!part.carrier) return btVector3(0, 0, 0);
            const btRigidBody& rigid = part.carrier->rigid;
            return rigid.getVelocityInLocalPoint(at - rigid.getWorldTransform().getOrigin());
        };
        btVector3 speed = speedAt(*a, point.m_positionWorldOnA) - speedAt(*b, point.m_positionWorldOnB);
        bool slides = (speed - point.m_normalWorldOnB * speed.dot(point.m_normalWorldOnB)).length2() >
                      SlidingSpeed * SlidingSpeed;
        const PhysicsMaterial& one = a->collider.material;
        const PhysicsMaterial& other = b->collider.material;
        point.m_combinedFriction = Combined(one.frictionCombine, other.frictionCombine,
                                            slides ? one.dynamicFriction : one.staticFriction,
                                            slides ? other.dynamicFriction : other.staticFriction);
        point.m_combinedRestitution =
            Combined(one.bounceCombine, other.bounceCombine, one.bounce, other.bounce);
    }

    if (point.getDistance() > (trigger ? 0 : TouchGap)) return false;
    auto tell = [trigger](ColliderPart& own, ColliderPart& other) {
        bool heard = trigger
                         ? own.collider.Trigger() && own.collider.touched && !own.collider.touched->Empty()
                         : own.carrier && own.carrier->heard;
        if (heard)
            Get().newContacts.push_back(
                {own.collider, other.collider, own.collider.Number(), other.collider.Number()});
    };
    tell(*a, *b);
    tell(*b, *a);
    return false;
}

void PhysicsWorld::TellTouches() {
    auto byKey = [](const Contact& a, const Contact& b) { return a.Key() < b.Key(); };
    std::sort(newContacts.begin(), newContacts.end(), byKey);
    auto end = std::unique(newContacts.begin(), newContacts.end(),
                           [](auto& a, auto& b) { return a.Key() == b.Key(); });
    newContacts.erase(end, newContacts.end());

    struct Told {
        Contact contact;
        Touch::Phase phase;
    };
    std::vector<Told> told;
    for (const Contact& contact : newContacts) {
        bool known = std::binary_search(contacts.begin(), contacts.end(), contact, byKey);
        told.push_back({contact, known ? Touch::Phase::Stay : Touch::Phase::Begin});
    }
    std::vector<Contact> paused;
    for (const Contact& contact : contacts) {
        if (std::binary_search(newContacts.begin(), newContacts.end(), contact, byKey)) continue;
        Collider* own = contact.own;
        Collider* other = contact.other;
        if (!own || !other || !own->part || !other->part) continue;
        auto rests = [](const ColliderPart& part) {
            return !part.carrier || !part.carrier->rigid.isActive();
        };
        if (!own->trigger && rests(*own->part) && rests(*other->part))
            paused.push_back(contact);
        else
            told.push_back({contact, Touch::Phase::End});
    }
    contacts.swap(newContacts);
    newContacts.clear();
    contacts.insert(contacts.end(), paused.begin(), paused.end());
    std::sort(contacts.begin(), contacts.end(), byKey);

    for (const Told& touch : told) { // each call may change anything
        Collider* own = touch.contact.own;
        Collider* other = touch.contact.other;
        if (!own || !other || !own->part) continue;
        if (own->trigger)
            (*own->touched)({touch.phase, *own, *other});
        else if (own->part->carrier)
            own->part->carrier->body.Touched({touch.phase, *own, *other});
    }
}

// ---- finding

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
    // Those found are only looked at once the library's tree is at rest: a caller's filter may run queries
    // itself.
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
