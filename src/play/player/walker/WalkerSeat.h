#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Rotation.h"

class Ride;
class VaelWalker;
namespace engine {
class SceneObject;
}

/// The player in a vehicle: keeps them on their seat, and their camera behind the vehicle or at their eyes.
/// Owned by the walker.
class WalkerSeat {
public:
    explicit WalkerSeat(VaelWalker& walker) : walker(walker) {}

    void Drive(SceneObject& where);
    /// A passenger looks out of their eyes or from behind, as they did on foot. Calling it again with the
    /// same seat only follows another view of the vehicle.
    void RideAlong(SceneObject& where, SceneObject& vehicle);
    void Leave();

    void Follow(); ///< after each frame: the vehicle has moved
    void Turn(Vec2 degrees);

    struct Eye {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
    };
    Eye FirstPerson() const;
    Eye Behind(); ///< once a frame

    Ride* Vehicle() const; ///< in which the player sits

    Ref<SceneObject> seat;
    Ref<Ride> driven;
    bool atEyes = false;

private:
    void Sit(SceneObject& where, float pitch);
    void Frame(SceneObject& vehicle);
    void FollowDriver(Vec3 up);

    VaelWalker& walker;
    Ref<SceneObject> root; ///< of the vehicle
    Quat seatBefore{1, 0, 0, 0};
    // The camera: degrees, metres, and an unscaled time
    Vec3 focus{0}; ///< in the vehicle's space
    Vec3 ahead{0}; ///< along the ground: the vehicle's direction, eased
    float distance = 6, room = 6, lift = 0, pitch = 25, yaw = 0;
    double turnedAt = -99;
};
