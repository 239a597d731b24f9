#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/maths/Rotation.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <optional>

namespace engine {
class Light;
class Material;
class Reader;
class Writer;
} // namespace engine
class VaelWorld;

/// Drives the sky: where the sun, the Earth and the stars stand, and the light that they give by day and by
/// night. Its clock counts from 1970, so it is the same on all computers; a guest's follows the host's. In a
/// scene without a world only the Earth turns.
class VaelSolarSystem final : public Component {
    COMPONENT(VaelSolarSystem);

public:
    // Set by the scene before the component is enabled. Angles are in degrees.
    std::shared_ptr<Material> skyMaterial;
    Ref<Light> sunlight;
    float earthDegreesPerSecond = 0.2f; ///< in scenes without a world
    float earthStartingLongitude = 0;
    Vec3 earthDirection{0, 0.2133f, -0.977f};
    float earthLitFraction = -1; ///< without a world; if negative, it follows from the sun's direction
    float earthAngularRadius = 4.12f;
    float sunAngularRadius = 0.55f;
    float sunDiscBrightness = 8;
    float lunarDaySeconds = 3600;
    float earthshineIntensity = 0.45f; ///< at full Earth
    float nightAmbient = 0.32f;        ///< the light from everywhere, without the Earth's
    float fullEarthAmbient = 0.18f;    ///< what a full Earth adds to it
    Colour nightTint{0.82f, 0.88f, 1};
    float nightLight = 0.5f; ///< scales all light of the night

    // The time of day: 0 to 1; at 0 the sun stands beside the Earth
    float LunarTime() const;
    /// Moves this computer's clock to a time of the current day.
    void SetLunarTime(float fraction);
    /// Moves the clock to a number of lunar days since 1970. The same number always shows the same stars.
    void SetDays(double days);
    float StarAngle() const; ///< degrees
    static Vec3 SunDirectionAt(float lunarTime);

    bool LunarDay() const { return lunarDay; } ///< whether there is a time of day: false without a world
    float EarthAngle() const { return earthAngle; }
    float SunHeight() const { return sunHeight; } ///< above the viewer's horizon, degrees

    // The clock that drives the sky: seconds since 1970, unless it was moved or its speed was changed
    static double LocalClock();
    static double Clock(); ///< for a guest, the host's clock once it is known
    static float TimeSpeed();
    static void SetTimeSpeed(float speed); ///< 0 stops the sky; the clock doesn't jump
    static void WriteCrewClock(Writer& writer);
    static void ApplyCrewClock(Reader& reader);

    // Set by the game's ending
    /// Where the sun is shown; if none, it stands where the clock puts it.
    static std::optional<Vec3>& SunShown();
    static float& EarthGone(); ///< above 0 the Earth isn't drawn, and at 1 it gives no light

    /// 0 at night and high above the ground, 1 by day near the ground. Also 1 while the camera is in a lit
    /// hall.
    static float& Daylight();

    static void ResetState();

    void LateUpdate();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Ambient {
        Colour sky, equator, ground;
    };
    /// What the viewer sees of the sun and the Earth.
    struct Sight {
        Vec3 up;
        float surface;    ///< 1 near the ground, 0 high above it
        float sunVisible; ///< 0 below the horizon, 1 above
        float earthUp;    ///< the same for the Earth
        float earthPhase; ///< the share of it that is lit
        float inside = 0; ///< 1 in a lit hall
        float distance;   ///< metres from the moon's centre to the eye
    };

    double Days() const;
    void RunLunarCycle();
    Sight SightOf(Vec3 earth) const;
    static float Follow(float light, float target);
    bool SunReaches(DVec3 eye) const;
    bool HillsShadeBeside(DVec3 eye, Vec3 up) const;
    void ShineSun(const Sight& sight, float time);
    void ShineEarth(const Sight& sight, Vec3 earth);
    void LightSurroundings(const Sight& sight);
    Colour Night(Colour day, float share) const;
    void FeedSky();
    void DrawGlare() const;

    std::shared_ptr<Material> runtimeSky, previousSky, glare;
    Ref<Light> previousSun, earthshine;
    Ref<VaelWorld> world;
    float sunIntensity = 0, fillIntensity = 0; ///< what the scene has set
    Ambient day;                               ///< what the scene has set
    Vec3 skySun{0, 1, 0};
    Quat starTurn{1, 0, 0, 0};
    float earthAngle = 0, sunHeight = 0;
    float risen = 1, bright = 1; ///< 0 to 1: how far the sun has risen; how used eyes are to daylight
    float sunlit = 0;            ///< 0 in a hill's shadow, 1 in sunlight; changes as slowly as eyes adapt
    float nextLook = 0;          ///< seconds until hills are checked again
    /// Seconds until the height of the ground below is read again, and that height: metres from the moon's
    /// centre.
    float nextGround = 0, groundBelow = 0;
    bool lunarDay = false, sunReaches = false;
};
