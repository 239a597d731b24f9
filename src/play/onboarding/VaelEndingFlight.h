#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

/// The paths of the camera and the sun in the film at the end. The camera flies from the player to where it
/// sees the moon and the Earth side by side. Seconds count from the film's start.
class VaelEndingFlight {
public:
    struct Eye {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
        float fieldOfView = 60, nearPlane = 0.03f;
    };
    /// `from` is the camera's view at the film's start, `moon` and `radius` are the moon's middle and radius;
    /// `earth` and `sun` are the directions in which they stand.
    VaelEndingFlight(const Eye& from, DVec3 moon, float radius, Vec3 earth, Vec3 sun);

    Eye At(float seconds) const;
    Vec3 SunAt(float seconds) const;

    Vec3 Earth() const { return earth; }
    Vec3 LastSun() const { return sunTo; }

private:
    DVec3 Place(float seconds) const;

    Eye start;
    DVec3 moon;
    float radius;
    Vec3 earth, above; ///< `above` is up in the last picture
    Vec3 toMoon;       ///< the moon's direction from the camera's last place
    Vec3 sunFrom, sunHigh, sunTo;
};
