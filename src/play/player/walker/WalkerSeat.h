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
    /// Seats a passenger, who sees out of their own eyes if they did so on foot, else from behind the
    /// vehicle. Call it again with the same seat when the vehicle's object has been replaced: the passenger's
    /// view stays.
    void RideAlong(SceneObject& where, SceneObject& vehicle);
    void Leave();

    void Follow(); ///< call it in the late update, when the vehicle has moved
    void Turn(Vec2 degrees);

    struct Eye {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
    };
    Eye FirstPerson() const;
    Eye Behind(); ///< call it once a frame: it also eases the camera's distance

    Ride* Vehicle() const; ///< the vehicle in which the player sits, or null

    Ref<SceneObject> seat;
    Ref<Ride> driven;
    bool atEyes = false;

private:
    void Sit(SceneObject& where, float pitch);
    void Frame(SceneObject& vehicle);
    void FollowDriver(Vec3 up);

    VaelWalker& walker;
    Ref<SceneObject> root; ///< the vehicle's own object
    Quat seatBefore{1, 0, 0, 0};
    Vec3 focus{0}; ///< the point that a passenger's camera looks at, in the vehicle's space
    Vec3 ahead{0}; ///< the vehicle's direction along the ground, eased
    // Metres: the camera's full distance, its distance now, and, for a driver, how far `focus` is above
    // `Ride::CameraPivot`. Degrees: the camera's pitch, and its turn away from `ahead`.
    float distance = 6, room = 6, lift = 0, pitch = 25, yaw = 0;
    /// Unscaled time at which the player last turned the camera.
    double turnedAt = -99;
};
