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

/// Keeps the physics library's world in step with the scene: collects the scene's changes and applies them
/// all before the next query or step. Only meant for this folder, and for the main thread.
class PhysicsWorld {
public:
    static PhysicsWorld& Get();

    // Called by bodies, colliders and joints
    void Add(BodyPart& body);
    void Remove(BodyPart& body);
    void Change(BodyPart& body); ///< after its colliders, a joint, its centre of mass or `kinematic` changed
    void MoveTo(BodyPart& body, const BodyPart::Pose& pose);
    void Change(Collider& collider);
    void Remove(Collider& collider);
    void Add(Joint& joint);
    void Remove(Joint& joint);
    /// Makes the library check anew what a collider touches.
    void ForgetTouch(ColliderPart& part);

    /// Applies the scene's changes to the library's world.
    void Sync();
    void Step(float seconds);
    /// Puts every body's object where it was between the last two steps: `fraction` 0 is the earlier one, 1
    /// the later.
    void ShowPoses(float fraction);

    /// Calls `call` for each collider that a moving box may meet. `low` and `high` are the moving box's
    /// corners relative to `from`, and `way` is its whole movement: zero for a box at rest. For a ray, both
    /// corners are zero.
    void ForColliders(const btVector3& from, const btVector3& way, const btVector3& low,
                      const btVector3& high, FunctionRef<void(const ColliderPart&)> call);

    Touches touches;

private:
    /// Lets `Step` set the speed of kinematic bodies while they are still at their old places. The library
    /// could compute it only once they are at their new ones. It would then look for touches there, and
    /// whatever they carry would float ahead of them.
    struct World : btDiscreteDynamicsWorld {
        using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;
        void saveKinematicState(btScalar) override {}
    };
    /// Limits how fast overlapping bodies are pushed apart: see `Body::SetPartingSpeed`.
    struct Solver : btSequentialImpulseConstraintSolver {
        btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                               const btContactSolverInfo& info) override;
    };
    /// The library's world and what it is made of.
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
    int inside = 0;    // number of bodies, triggers and still colliders in the simulation
    bool used = false; // whether the simulation has ever held any

    std::vector<BodyPart*> bodies; // in the order in which they were enabled
    std::vector<Joint*> joints;
    std::vector<Ref<Collider>> changed;
    std::vector<BodyPart*> unassembled;
    std::vector<const btBroadphaseProxy*> found;
    uint64_t pass = 0;
};

} // namespace engine
