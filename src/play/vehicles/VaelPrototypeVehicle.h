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

/// A vehicle that this computer runs: a body on sprung wheels that drives, sweeps and carries capsules. On
/// the root of its model, which must be placed before `Initialize` is called.
class VaelPrototypeVehicle final : public Ride {
    COMPONENT(VaelPrototypeVehicle, Ride);

public:
    /// All vehicles that this computer runs, in the order in which they were made.
    static std::span<const Ref<VaelPrototypeVehicle>> All();

    /// `row` is its row in `VaelPrototypeCatalog::Vehicles`. `storage` is the id of its hopper, and of its
    /// record in the world if it has one.
    void Initialize(VaelWorld& world, int row, StorageId storage);
    /// Lets the driver out, stops the autopilot and sets down the capsules, before the vehicle is removed.
    void PrepareRemoval();
    /// Places the vehicle there, standing still. A position below the ground is raised to it.
    void PutAt(DVec3 position, Quat rotation);

    // What it is
    int Row() const override { return row; }
    const VaelPrototypeCatalog::Item& Spec() const { return *VaelPrototypeCatalog::Vehicle(row); }
    StorageId Storage() const override { return storage; }
    VaelWorld* World() const { return world.Get(); }
    VaelAuthoredVehicleView* View() const;
    PlayerId Player() const; ///< this computer's player, who runs the vehicle

    // How it drives
    bool IsDriven() const { return driven; } ///< by this computer's player
    Vec3 Velocity() const override;
    float Speed() const { return Length(Velocity()); }
    float ForwardSpeed() const;
    float TopSpeed() const { return Spec().speed * factors.speed; } ///< without boost
    float Steering() const { return drive.Steering(); }             ///< −1 to 1
    bool Grounded() const { return springs.Grounded(); }
    bool InAir() const { return springs.InAir(); }
    bool OffGround() const { return springs.OffGround(); } ///< unlike `InAir`, also during short hops
    bool Drifting() const { return drive.Drifting(); }
    bool Boosting() const;
    bool BoostOn() const { return boostOn; }
    bool Cleaning() const { return sweep.Cleaning(); }
    bool WorkOn() const { return workOn; } ///< the sweeper is switched on, whether or not it reaches dust
    bool OnAutopilot() const { return autopilot.On(); }
    bool CruiseOn() const { return cruise.has_value(); }
    bool LightsOn() const;
    bool Upright() const override;
    /// Metres by which a wheel is above its rest position.
    float WheelTravel(int wheel) const { return springs.Travel(wheel); }

    // Its hopper and intake
    double DustKilograms() const;
    double DustCapacityKg() const;
    bool DustFull() const;
    float CleaningWidth() const; ///< metres
    bool SuctionAdjustable() const;
    /// The intake's setting, 0 to 4. Higher ones clean a wider lane; those above 1 slow the vehicle while it
    /// cleans.
    int Suction() const { return suction; }

    /// The effects of its upgrades. `speed`, `boost` and `unload` are factors.
    struct Factors {
        float speed = 1, boost = 1.35f, unload = 1;
        bool cruise = false;
        int suction = 0, lights = 0; ///< levels of these upgrades
    };
    Factors factors;

    // For this computer's player
    Answer Enter(VaelWalker& player) override;
    Answer Board(VaelWalker& player) override { return VaelVehiclePassenger::Board(player, *this); }
    void Exit();      ///< the player gets out beside it
    void MoveCargo(); ///< loads the capsules near it, or unloads them beside it
    /// Shows a message to its driver; does nothing while nobody drives.
    void Tell(std::string_view text) const;
    bool Overturned() const override { return flip.Overturned(); }
    bool Flipping() const override { return flip.Running(); }
    void FlipUpright() override;
    DVec3 CameraPivot() const override;
    DVec3 ExitSpot() const override;

    /// Steers it by code from now on, as the autopilot and tests do. `{}` gives the controls back to the
    /// player.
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
    bool slips = false; ///< whether its body has no friction now
    bool boostOn = false, workOn = false;
    std::optional<float> cruise; ///< the throttle that is held for the player
    bool raisingCruise = false;
    int suction = VaelVehicleUpgrades::SuctionNormal;
    float flipHeld = 0; ///< seconds for which the flip key has been held
    double nextFlipHint = 0, nextFullNotice = 0;

    Vec3 lastVelocity{0};       ///< its velocity before the collisions of the last physics step
    std::vector<CapsuleId> hit; ///< capsules that it has hit since the last frame
    VehicleSprings springs;
    VehicleDrive drive;
    VehicleFlip flip;
    VehicleSweep sweep;
    VehicleAutopilot autopilot;
    Ref<SceneObject> arm; ///< the bucket or fork that the vehicle raises; null if it has none
    float armUp = 0;      ///< 0 to 1
    /// Whether it is held still: the ground below it isn't solid yet, or it is parked and no observer of the
    /// ground has been near for long enough.
    bool waiting = false;
    float nearFor = 0; ///< while it is parked: seconds for which an observer of the ground has been near
};
