#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

/// A point on the moon with its up and a way ahead, which is level and 1 long. Whatever stands, sits or
/// drives is placed with it. The moon's middle is the scene's origin.
struct MoonPlace {
    MoonPlace() = default;
    /// The way ahead is levelled; one that points to the sky gives any.
    explicit MoonPlace(DVec3 position, Vec3 ahead = Forward);

    static Vec3 UpAt(DVec3 position);

    Vec3 Right() const { return Cross(up, ahead); }
    Quat Rotation() const { return Look(ahead, up); }
    /// Metres right, up and ahead of it.
    DVec3 Offset(Vec3 metres) const;

    /// This place moved there, with the way ahead kept as the ground curves.
    MoonPlace MovedTo(DVec3 there) const;
    void Face(Vec3 way);      ///< along the ground; not towards the sky
    void Turn(float degrees); ///< to the right

    DVec3 position{0};
    Vec3 up{0, 1, 0}, ahead{0, 0, 1};
};
