#include "play/capsules/catcher/VaelCapsuleCatcher.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCatchers.h"

namespace {

// Seconds. The hatches open `OpenLead` before a capsule arrives, and close if it is `GiveUp` late. The lift
// begins to rise `LiftDelay` after the hatches begin to open.
constexpr double OpenLead = 2.4, GiveUp = 8;
constexpr float HatchSeconds = 0.8f, LiftDelay = 0.3f, DipSeconds = 0.35f;
// Metres, and metres per second. The lift gives way by `Dip` when a capsule lands on it. A capsule that rolls
// out is removed at the curtain, or within `There` of the exit if that comes first.
constexpr float Dip = 0.06f, RiseSpeed = 2.6f, SinkSpeed = 2.2f, SettleSpeed = 1, RollSpeed = 1.2f;
constexpr float There = 0.01f;

} // namespace

void VaelCapsuleCatcher::Setup(VaelWorld& caughtIn, StructureId structure) {
    world = caughtIn;
    id = structure;
    if (hatchLeft) leftRest = DVec3(hatchLeft->LocalPosition());
    if (hatchRight) rightRest = DVec3(hatchRight->LocalPosition());
    Pose();
}

/// Puts this computer's player beside the catcher if they are in its shaft: a crewmate may have built it
/// where the player had left the game, or a vehicle may have thrown them in through the exit.
void VaelCapsuleCatcher::FreePlayer() const {
    const VaelWalker* player = LocalPlayer();
    if (player && !player->Knocked())
        VehicleStand::LetOut(*world, Object(), {catcher::ShaftLow, catcher::ShaftHigh});
}

void VaelCapsuleCatcher::Enter(Phase next) {
    phase = next;
    phaseTime = 0;
}

void VaelCapsuleCatcher::Pose(float dip) {
    float open = Smoothstep(hatch);
    if (hatchLeft) hatchLeft->SetLocalPosition(leftRest + DVec3(hatchLeftOpen * open));
    if (hatchRight) hatchRight->SetLocalPosition(rightRest + DVec3(hatchRightOpen * open));
    if (lift) lift->SetLocalPosition(DVec3(liftRest + Up * (rise - dip)));
}

void VaelCapsuleCatcher::Catch(SceneObject& capsule, double arrival) {
    if (carried) carried->Destroy();
    carried = capsule;
    capsule.SetParent(lift ? lift.Get() : &Object(), Keep::WorldPose);
    if (lift) capsule.SetLocalPose(DVec3(Up * catcher::Seat), Quat(1, 0, 0, 0));
    if (world) world->catchers.ForgetCatch(id, arrival);
    waitingFor = std::numeric_limits<double>::infinity();
    Enter(Phase::Lowering);
}

void VaelCapsuleCatcher::Update() {
    if (!world) return;
    FreePlayer();
    float seconds = Time::Delta();
    double now = Time::Now();
    phaseTime += seconds;
    switch (phase) {
    case Phase::Idle:
        if (double next = world->catchers.NextCatch(id, now - GiveUp); next - now < OpenLead) {
            waitingFor = next;
            Enter(Phase::Opening);
        }
        break;
    case Phase::Opening:
        hatch = MoveTowards(hatch, 1, seconds / HatchSeconds);
        if (phaseTime > LiftDelay) rise = MoveTowards(rise, catcher::LiftTop, RiseSpeed * seconds);
        if (hatch >= 1 && rise >= catcher::LiftTop) Enter(Phase::Open);
        break;
    case Phase::Open:
        if (now <= waitingFor + GiveUp) break;
        world->catchers.ForgetCatch(id, waitingFor); // the capsule isn't coming
        Enter(Phase::Closing);
        break;
    case Phase::Lowering:
        if (phaseTime < DipSeconds) return Pose(Dip * std::sin(Pi * phaseTime / DipSeconds));
        rise = MoveTowards(rise, liftLevel, SinkSpeed * seconds);
        if (rise == liftLevel) Enter(Phase::Closing);
        break;
    case Phase::Closing:
        hatch = MoveTowards(hatch, 0, seconds / HatchSeconds);
        if (!carried) rise = MoveTowards(rise, 0, SinkSpeed * seconds);
        if (hatch <= 0) Enter(carried ? Phase::Settling : Phase::Idle);
        break;
    case Phase::Settling:
        rise = MoveTowards(rise, 0, SettleSpeed * seconds);
        if (rise > 0) break;
        if (carried) carried->SetParent(&Object(), Keep::WorldPose);
        Enter(Phase::Rolling);
        break;
    case Phase::Rolling:
        if (!carried) {
            Enter(Phase::Idle);
            break;
        }
        Vec3 place = MoveTowards(carried->LocalPosition(), exitTo, RollSpeed * seconds);
        carried->SetLocalPosition(DVec3(place));
        if (place.z <= curtainZ || Distance(place, exitTo) < There) {
            carried->Destroy();
            carried = nullptr;
        }
        break;
    }
    Pose();
}
