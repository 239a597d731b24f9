#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

/// The path of the camera in the film at the end, from the player's eyes out to where the moon and the Earth
/// stand side by side, and that of the sun meanwhile. Seconds count from the film's start.
class VaelEndingFlight {
public:
    struct Eye {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
        float fieldOfView = 60, nearPlane = 0.03f;
    };
    /// From these eyes; the moon's middle and radius, and where the Earth and the sun stand.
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
    Vec3 toMoon;       ///< from where the last picture is taken
    Vec3 sunFrom, sunHigh, sunTo;
};
