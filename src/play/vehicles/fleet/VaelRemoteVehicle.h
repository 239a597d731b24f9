#pragma once
#include "Game.h"
#include "play/crew/PoseTrack.h"
#include "play/player/walker/Ride.h"
#include "rules/vehicles/VehicleState.h"

class VaelWorld;
namespace engine {
class Body;
}

/// A vehicle that this computer doesn't run: a parked one, or one that a crewmate drives. It moves to where
/// it is reported, pushes what is in its way, and carries players who stand on it. On the root of its model.
class VaelRemoteVehicle final : public Ride {
    COMPONENT(VaelRemoteVehicle, Ride);

public:
    void Initialize(VaelWorld& world, int row, StorageId storage);

    /// Sets where the vehicle stands while nobody drives it, relative to the world's centre, and whether its
    /// lights are on.
    void Park(Vec3 position, Quat rotation, bool lights);
    /// Applies a report from the driver's computer. `sent` is in seconds on that computer's clock.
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
    double heard = -99; ///< when the driver's last report came, in unscaled time
    DVec3 parked{0};
    Quat parkedTurn{1, 0, 0, 0};
    bool lit = false; ///< whether its lights are on
};
