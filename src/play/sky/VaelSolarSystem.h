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
/// night. Time comes from a clock that all machines share, since it counts from 1970; a guest follows their
/// host's. In a scene without a world only the Earth turns.
class VaelSolarSystem final : public Component {
    COMPONENT(VaelSolarSystem);

public:
    // What the scene sets before the component wakes. Angles are degrees.
    std::shared_ptr<Material> skyMaterial;
    Ref<Light> sunlight;
    float earthDegreesPerSecond = 0.2f; ///< in scenes without a world
    float earthStartingLongitude = 0;
    Vec3 earthDirection{0, 0.2133f, -0.977f};
    float earthLitFraction = -1; ///< in scenes without a world; negative: as the sun stands
    float earthAngularRadius = 4.12f;
    float sunAngularRadius = 0.55f;
    float sunDiscBrightness = 8;
    float lunarDaySeconds = 3600;
    float earthshineIntensity = 0.45f; ///< at full Earth
    float nightAmbient = 0.32f;        ///< without the Earth
    float fullEarthAmbient = 0.18f;    ///< what a full Earth adds
    Colour nightTint{0.82f, 0.88f, 1};
    float nightLight = 0.5f; ///< scales all light of the night

    // The time of day: 0 to 1; at 0 the sun stands beside the Earth
    float LunarTime() const;
    /// Moves this machine's clock to a time of the day; whole days don't count.
    void SetLunarTime(float fraction);
    /// Moves it to a day since 1970 and a time of that day: the same number always shows the same stars.
    void SetDays(double days);
    float StarAngle() const; ///< degrees
    static Vec3 SunDirectionAt(float lunarTime);

    bool LunarDay() const { return lunarDay; } ///< the sky follows the time of the day
    float EarthAngle() const { return earthAngle; }
    float SunHeight() const { return sunHeight; } ///< above the viewer's horizon, degrees

    // The clock that drives the sky, in seconds since 1970 at ordinary speed
    static double LocalClock();
    static double Clock(); ///< the host's for a guest who knows it
    static float TimeSpeed();
    static void SetTimeSpeed(float speed); ///< 0 stops the sky; the clock doesn't jump
    static void WriteCrewClock(Writer& writer);
    static void ApplyCrewClock(Reader& reader);

    // Set by the ending
    static std::optional<Vec3>& SunShown(); ///< where the sun is shown instead of where it should be
    static float& EarthGone();              ///< above 0 it isn't seen any more, at 1 it gives no light

    static float& Daylight(); ///< how much of the day's light reaches the camera, 0 to 1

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
        float distance;   ///< metres of the eye from the moon's centre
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
    float sunIntensity = 0, fillIntensity = 0; ///< as authored
    Ambient day;                               ///< as authored
    Vec3 skySun{0, 1, 0};
    Quat starTurn{1, 0, 0, 0};
    float earthAngle = 0, sunHeight = 0;
    float risen = 1, bright = 1; ///< how far the sun has risen, and how well eyes see by its light, 0 to 1
    float sunlit = 0;   ///< 0 where hills keep the sun away, 1 in its light; eyes take a moment for it
    float nextLook = 0; ///< seconds until they are asked again
    float nextGround = 0, groundBelow = 0; ///< seconds until it is found again; metres from the middle
    bool lunarDay = false, sunReaches = false;
};
