#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/capsules/CatcherPoints.h"
#include "rules/records/Ids.h"

#include <limits>

class VaelWorld;

/// A capsule catcher: its hatches open for a capsule that the big sweeper has fired, its lift takes the
/// capsule down, and the capsule rolls out below. Sits on the catcher's model. Lengths are in metres, places
/// in the model's space.
class VaelCapsuleCatcher final : public Component {
    COMPONENT(VaelCapsuleCatcher);

public:
    // The model's moving parts, and where they and the capsule go
    Ref<SceneObject> hatchLeft, hatchRight, lift;
    Vec3 hatchLeftOpen{-0.72f, 0, 0}, hatchRightOpen{0.72f, 0, 0}; ///< how far they slide
    Vec3 liftRest = catcher::LiftRest;
    float liftLevel = 0.8f; ///< metres above the lift's rest, where the lift waits for the hatches to close
    Vec3 exitTo{0, 0.98f, -2.1f};
    float curtainZ = -1.8f; ///< the exit's curtain: a capsule that reaches it is removed

    enum class Phase { Idle, Opening, Open, Lowering, Closing, Settling, Rolling };

    /// From now on it opens for each arrival that is booked at this structure.
    void Setup(VaelWorld& world, StructureId id);
    /// Takes over a capsule that has landed on the lift at its booked time.
    void Catch(SceneObject& capsule, double arrival);
    Phase Doing() const { return phase; }

    void Update();

private:
    void FreePlayer() const;
    void Enter(Phase next);
    void Pose(float dip = 0);

    Ref<VaelWorld> world;
    StructureId id;
    Phase phase = Phase::Idle;
    /// Seconds since the phase began; how far the hatches are open, 0 to 1; metres from the lift's rest up to
    /// the lift.
    float phaseTime = 0, hatch = 0, rise = 0;
    double waitingFor = std::numeric_limits<double>::infinity();
    DVec3 leftRest{0}, rightRest{0};
    Ref<SceneObject> carried;
};
