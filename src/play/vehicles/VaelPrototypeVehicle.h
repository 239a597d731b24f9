#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/physics/Touch.h"
#include "play/player/walker/Ride.h"
#include "play/vehicles/VaelVehiclePassenger.h"
#include "play/vehicles/drive/VehicleAutopilot.h"
#include "play/vehicles/drive/VehicleControls.h"
#include "play/vehicles/drive/VehicleDrive.h"
#include "play/vehicles/drive/VehicleFlip.h"
#include "play/vehicles/drive/VehicleSprings.h"
#include "play/vehicles/drive/VehicleSweep.h"
#include "rules/records/StorageId.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"

#include <optional>
#include <span>

class VaelAuthoredVehicleView;
class VaelVehicleLights;
class VaelWorld;

/// A vehicle that this machine runs: a body on sprung wheels that drives on the outside of the moon, sweeps,
/// and carries capsules. On the root of its model; whoever made it places it first and then calls
/// `Initialize`.
class VaelPrototypeVehicle final : public Ride {
    COMPONENT(VaelPrototypeVehicle, Ride);

public:
    /// All of them, in the order in which they were made.
    static std::span<const Ref<VaelPrototypeVehicle>> All();

    /// `storage` names its hopper, and its record in the world if it has one.
    void Initialize(VaelWorld& world, int row, StorageId storage);
    /// Lets go of its driver, passengers and cargo. Call it before the vehicle is destroyed.
    void PrepareRemoval();
    /// Puts it there, standing still: when it is delivered, called back or set upright.
    void PutAt(DVec3 position, Quat rotation);

    // What it is
    int Row() const override { return row; }
    const VaelPrototypeCatalog::Item& Spec() const { return *VaelPrototypeCatalog::Vehicle(row); }
    StorageId Storage() const override { return storage; }
    VaelWorld* World() const { return world.Get(); }
    VaelAuthoredVehicleView* View() const;
    PlayerId Player() const; ///< who runs it: the player at this machine

    // How it drives
    bool IsDriven() const { return driven; } ///< by the player at this machine
    Vec3 Velocity() const override;
    float Speed() const { return Length(Velocity()); }
    float ForwardSpeed() const;
    float TopSpeed() const { return Spec().speed * factors.speed; } ///< without boost
    float Steering() const { return drive.Steering(); }             ///< −1 to 1
    bool Grounded() const { return springs.Grounded(); }
    bool InAir() const { return springs.InAir(); }
    bool OffGround() const { return springs.OffGround(); } ///< nothing touches it, if only for a moment
    bool Drifting() const { return drive.Drifting(); }
    bool Boosting() const;
    bool BoostOn() const { return boostOn; }
    bool Cleaning() const { return sweep.Cleaning(); }
    bool WorkOn() const { return workOn; } ///< the sweeper is switched on, whether or not it reaches dust
    bool OnAutopilot() const { return autopilot.On(); }
    bool CruiseOn() const { return cruise.has_value(); }
    bool LightsOn() const;
    bool Upright() const override;
    float WheelTravel(int wheel) const { return springs.Travel(wheel); } ///< metres that it is pressed in

    // Its hopper
    double DustKilograms() const;
    double DustCapacityKg() const;
    bool DustFull() const;
    float CleaningWidth() const; ///< metres
    bool SuctionAdjustable() const;
    int Suction() const { return suction; } ///< the intake's setting, 0 to 4: wider is slower

    /// What the upgrades make of it; 1 each without any.
    struct Factors {
        float speed = 1, boost = 1.35f, unload = 1;
        bool cruise = false;
        int suction = 0, lights = 0; ///< levels
    };
    Factors factors;

    // The player at this machine
    Answer Enter(VaelWalker& player) override;
    Answer Board(VaelWalker& player) override { return VaelVehiclePassenger::Board(player, *this); }
    void Exit();      ///< the player gets out beside it
    void MoveCargo(); ///< loads the capsules near it, or unloads them beside it
    /// Says one sentence to its driver; does nothing while nobody drives.
    void Tell(std::string_view text) const;
    bool Overturned() const override { return flip.Overturned(); }
    bool Flipping() const override { return flip.Running(); }
    void FlipUpright() override;
    DVec3 CameraPivot() const override;
    DVec3 ExitSpot() const override;

    /// Lets code steer it from now on, as in tests and trials; none gives it back to the player.
    void Steer(std::optional<VehicleControls> controls);

    void PhysicsStep();
    void Update();

protected:
    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend VehicleSweep;

    void SetUpBody();
    bool WaitsForGround();
    void RescueFromBelow();
    void ReadPedals();
    void SlipAlong();
    void ReadDriver();
    void ReadSwitches();
    void SwitchWork();
    void FollowAutopilot();
    void MoveArm(bool up);
    bool Sweeps() const;
    void ChangeSuction(int step);
    void ReadFlipKeys();
    void HoldSpeed();
    void LeaveWheel();
    void GetOut(Vec3 push);
    void ShowMotion();
    void Touched(const Touch& touch);
    void KnockCapsulesAside();
    VehicleDrive::Figures Figures() const;

    Ref<VaelWorld> world;
    Ref<Body> body;
    Ref<VaelVehicleLights> lights;
    Ref<VaelWalker> driver;
    StorageId storage;
    int row = 0;
    bool ready = false, driven = false;

    VehicleControls controls;
    std::optional<VehicleControls> steered;
    double nextDepthCheck = 0;
    bool slips = false; ///< its body has no friction now
    bool boostOn = false, workOn = false;
    std::optional<float> cruise; ///< the throttle that is held for the player
    bool raisingCruise = false;
    uint64_t leftAt = 0; ///< the frame in which the player got out: the same press doesn't let them in again
    int suction = VaelVehicleUpgrades::SuctionNormal;
    float flipHeld = 0; ///< seconds for which its key has been held
    double nextFlipHint = 0, nextFullNotice = 0;

    Vec3 lastVelocity{0};       ///< before it hit anything in this step
    std::vector<CapsuleId> hit; ///< capsules, since the last frame
    VehicleSprings springs;
    VehicleDrive drive;
    VehicleFlip flip;
    VehicleSweep sweep;
    VehicleAutopilot autopilot;
    Ref<SceneObject> arm; ///< of lifts and loaders
    float armUp = 0;      ///< 0 to 1
    bool waiting = false; ///< held still, because what it would stand on isn't solid yet
    float nearFor = 0;    ///< seconds for which somebody has been near
};
