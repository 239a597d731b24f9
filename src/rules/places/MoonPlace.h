#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

/// A position on the moon with the directions up and ahead, both 1 long; ahead is level. Used to place
/// whatever stands, sits or drives. The moon's centre is the scene's origin.
struct MoonPlace {
    MoonPlace() = default;
    /// Makes `ahead` level. If it points straight up or down, any level direction is taken.
    explicit MoonPlace(DVec3 position, Vec3 ahead = Forward);

    static Vec3 UpAt(DVec3 position);

    Vec3 Right() const { return Cross(up, ahead); }
    Quat Rotation() const { return Look(ahead, up); }
    /// The point that lies so many metres to the right, up and ahead.
    DVec3 Offset(Vec3 metres) const;

    /// This place moved to `there`. The direction ahead turns with the moon's curve, so that it stays level.
    MoonPlace MovedTo(DVec3 there) const;
    void Face(Vec3 way);      ///< turns `ahead` towards `way`, unless that is vertical
    void Turn(float degrees); ///< to the right

    DVec3 position{0};
    Vec3 up{0, 1, 0}, ahead{0, 0, 1};
};
