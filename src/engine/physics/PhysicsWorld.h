#pragma once
#include "engine/physics/BodyPart.h"
#include "engine/physics/ColliderPart.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Touches.h"
#include "engine/tasks/Parallel.h"

#include <BulletCollision/BroadphaseCollision/btDbvtBroadphase.h>
#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>
#include <BulletDynamics/ConstraintSolver/btSequentialImpulseConstraintSolver.h>
#include <BulletDynamics/Dynamics/btDiscreteDynamicsWorld.h>

namespace engine {

/// Keeps the physics library's world in step with the scene. What changes in the scene is noted and carried
/// over in one go before the next query or step. For this folder; main thread only.
class PhysicsWorld {
public:
    static PhysicsWorld& Get();

    // Told by bodies and colliders
    void Add(BodyPart& body);
    void Remove(BodyPart& body);
    void Change(BodyPart& body); ///< its mass or kind
    void MoveTo(BodyPart& body, const BodyPart::Pose& pose);
    void Change(Collider& collider);
    void Remove(Collider& collider);
    void Add(Joint& joint);
    void Remove(Joint& joint);
    /// Two colliders that may have touched no longer do, or do again.
    void ForgetTouch(ColliderPart& part);

    /// Carries over what has changed in the scene.
    void Sync();
    void Step(float seconds);
    /// Shows all bodies between the last two steps; 1 is the last one.
    void ShowPoses(float fraction);

    /// Calls for each collider whose box meets the way of a box; a resting box has none, a ray no size.
    void ForColliders(const btVector3& from, const btVector3& way, const btVector3& low,
                      const btVector3& high, FunctionRef<void(const ColliderPart&)> call);

    Touches touches;

private:
    /// Lets us set the speed of bodies that code moves. The library would put them at their new places before
    /// it looks for touches, and what they carry would float ahead of them.
    struct World : btDiscreteDynamicsWorld {
        using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
        void saveKinematicState(btScalar) override {}
    };
    /// Lets bodies that overlap part gently instead of shooting away.
    struct Solver : btSequentialImpulseConstraintSolver {
        btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                               const btContactSolverInfo& info) override;
    };
    /// The library's own objects.
    struct Simulation {
        Simulation();
        btDefaultCollisionConfiguration configuration;
        btCollisionDispatcher dispatcher{&configuration};
        btDbvtBroadphase broadphase;
        Solver solver;
        World world{&dispatcher, &broadphase, &solver, &configuration};
    };

    void Follow(SceneObject& moved);
    void Follow(BodyPart& body);
    void Follow(Collider& collider);
    void Rebuild(Collider& collider);
    void Assemble(BodyPart& body);
    void Measure(BodyPart& body);
    void Place(BodyPart& body);
    void PlaceTriggers(BodyPart& body);
    void FinishStep(BodyPart& body);
    void StopAtObstacles(BodyPart& body);
    void ShowPose(BodyPart& body, float fraction);
    void Tie(Joint& joint);
    void Untie(Joint& joint);
    void PutIn(ColliderPart& part);
    void TakeOut(ColliderPart& part);
    void WakeIn(const btVector3& low, const btVector3& high);

    std::unique_ptr<Simulation> simulation = std::make_unique<Simulation>();
    int inside = 0;    // objects in the simulation
    bool used = false; // it was not always empty

    std::vector<BodyPart*> bodies; // in the order in which they came
    std::vector<Joint*> joints;
    std::vector<Ref<Collider>> changed;
    std::vector<BodyPart*> unassembled;
    std::vector<const btBroadphaseProxy*> found;
    uint64_t pass = 0;
};

} // namespace engine
