#pragma once
#include "Game.h"
#include "play/crew/PoseTrack.h"
#include "play/player/walker/Ride.h"
#include "rules/vehicles/VehicleState.h"

class VaelWorld;
namespace engine {
class Body;
}

/// A vehicle that this machine doesn't run: parked by somebody, or driven by a crewmate. It moves to where it
/// is reported, pushes what is in its way and carries whoever stands on it. On the root of its model.
class VaelRemoteVehicle final : public Ride {
    COMPONENT(VaelRemoteVehicle, Ride);

public:
    void Initialize(VaelWorld& world, int row, StorageId storage);

    /// The vehicle as the world has it while nobody drives. Relative to the world's centre.
    void Park(Vec3 position, Quat rotation, bool lights);
    /// What its driver's machine says; `sent` is in seconds of that machine's clock.
    void Receive(const VehicleState& state, double sent, std::string_view driver);

    int Row() const override { return row; }
    StorageId Storage() const override { return storage; }
    std::string Label() const override;
    std::string Driver() const override { return Driven() ? driver : std::string(); }
    Answer Enter(VaelWalker& player) override;
    Answer Board(VaelWalker& player) override;
    Vec3 Velocity() const override;

    bool Driven() const;

    void PhysicsStep();
    void Update();

private:
    Ref<VaelWorld> world;
    Ref<Body> body;
    StorageId storage;
    int row = 0;
    std::string driver;
    VehicleState latest;
    PoseTrack track;
    double heard = -99; ///< when its driver was last heard from; unscaled time
    DVec3 parked{0};
    Quat parkedTurn{1, 0, 0, 0};
    bool lit = false; ///< as its driver left it
};
