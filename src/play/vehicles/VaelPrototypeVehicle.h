#pragma once
#include "Game.h"
#include "play/player/walker/Ride.h"
#include "rules/records/StorageId.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

#include <array>
#include <span>

class VaelAuthoredVehicleView;
class VaelWorld;

/// A vehicle that this machine runs: a body on sprung wheels that drives on the outside of the moon, sweeps,
/// and carries capsules. On the root of its model; whoever made it places it first and then calls
/// `Initialize`.
class VaelPrototypeVehicle final : public Ride {
    COMPONENT(VaelPrototypeVehicle, Ride);

public:
    /// Every live one, in the order in which they were made.
    static std::span<const Ref<VaelPrototypeVehicle>> All();

    /// `storage` names its hopper, and its record in the world if it has one.
    void Initialize(VaelWorld& world, int row, StorageId storage);
    /// Lets go of its driver, passengers and cargo. Before it is destroyed.
    void PrepareRemoval();
    /// Stands still there from now on: delivered, called back, set upright.
    void PutAt(DVec3 position, Quat rotation);

    // What it is
    int Row() const override { return row; }
    const VaelPrototypeCatalog::Item& Spec() const { return *VaelPrototypeCatalog::Vehicle(row); }
    StorageId Storage() const { return storage; }
    VaelWorld* World() const { return world.Get(); }
    VaelAuthoredVehicleView* View() const; ///< none for a model without one

    // How it drives
    bool IsDriven() const { return driven; } ///< by the player at this machine
    Vec3 Velocity() const override;
    float Speed() const { return Length(Velocity()); }
    float ForwardSpeed() const;
    float Steering() const { return steering; } ///< −1 to 1
    bool Grounded() const { return grounded; }
    bool InAir() const { return inAir; }
    bool Drifting() const { return drifting; }
    bool Boosting() const { return boosting; }
    bool Cleaning() const { return cleaning; }
    float WheelTravel(int wheel) const; ///< metres that a wheel is pressed in
    double DustKilograms() const;
    double DustCapacityKg() const;

    /// What the bought levels make of it; 1 each without any.
    struct Factors {
        float speed = 1, boost = 1.35f, unload = 1;
        bool cruise = false;
        int suction = 0, lights = 0; ///< levels
    };
    Factors factors;

private:
    Ref<VaelWorld> world;
    StorageId storage;
    int row = 0;
    bool driven = false, grounded = false, inAir = false, drifting = false, boosting = false,
         cleaning = false;
    float steering = 0;
};
