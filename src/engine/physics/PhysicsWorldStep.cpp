#include "engine/core/Log.h"
#include "engine/physics/BulletMaths.h"
#include "engine/physics/ContactRules.h"
#include "engine/physics/NarrowPhase.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <LinearMath/btTransformUtil.h>

namespace engine {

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
    touches.Tell();
}

void PhysicsWorld::FinishStep(BodyPart& body) {
    btRigidBody& rigid = body.rigid;
    if (body.target) {
        body.now = *body.target;
        body.target.reset();
        rigid.setWorldTransform(body.InSimulation(body.now));
        simulation->world.updateSingleAabb(&rigid);
        return PlaceTriggers(body);
    }
    if (!rigid.isActive()) return;
    BodyPart::Pose pose = body.FromSimulation();
    if (!pose.Finite() || !IsFinite(rigid.getLinearVelocity()) || !IsFinite(rigid.getAngularVelocity())) {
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
        if (body.continuous) StopAtObstacles(body);
    }
    body.now = body.FromSimulation();
    simulation->world.updateSingleAabb(&rigid);
    PlaceTriggers(body);
}

// A body that moved further than a quarter of its thickness in one step may have jumped over a thin wall: it
// goes back to the first thing that a ball inside it would have met. The next step finds it touching that
// thing, and lets it bounce. The ball must not stick out of the body. Otherwise it would stop at things that
// the body doesn't touch: nothing would take the body's speed, and it would stand still.
void PhysicsWorld::StopAtObstacles(BodyPart& body) {
    btTransform pose = body.rigid.getWorldTransform();
    btVector3 start = body.InSimulation(body.before) * body.middle, way = pose * body.middle - start;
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
    pose.setOrigin(pose.getOrigin() - way * (1 - nearest.fraction));
    body.rigid.setWorldTransform(pose);
}

void PhysicsWorld::ShowPoses(float fraction) {
    pass++;
    for (BodyPart* body : bodies) ShowPose(*body, fraction);
}

// Places the bodies of parent objects first: each takes along the objects below it, which are then put at the
// poses of their own bodies.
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

} // namespace engine
