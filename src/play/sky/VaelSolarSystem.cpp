#include "play/sky/VaelSolarSystem.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Window.h"
#include "play/culling/VaelCollectorInteriorGrade.h"
#include "play/sky/SkyParts.h"
#include "rules/numbers/LightBits.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelSharedClock.h"
#include "world/VaelWorld.h"
#include "world/conveyors/WorldMachines.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr Vec3 SpinAxis{-0.62171f, 0.73608f, 0.26769f};     // about which sun and stars turn
constexpr Vec3 NewEarthSun{-0.06534f, 0.29184f, -0.95423f}; // where the sun stands at the start of a day
constexpr double EarthTurnsPerLunarDay = 28.53, StarTurnsPerLunarDay = 1.0808489644901165;
// How often the sunlight's direction changes per day. In between, shadows needn't be drawn anew.
constexpr float SunSteps = 3600;
// Between these heights, in metres above the moon's radius, the horizon gradually stops hiding the sun and
// the Earth
constexpr float GroundLight = 150, Space = 400;
constexpr float LeastLight = 0.001f; // below it a light is switched off
// When the sun's upper edge is this many degrees below the horizon, shadows by earthlight have their full
// strength
constexpr float EarthShadowDegrees = 3;
constexpr float GlareWidth = 0.28f; // half the width of the glare's square, which is drawn 1 m from the eye
constexpr float GlareInView = 0.3f; // least cosine of the angle between sun and view at which glare is drawn
// The picture's exposure at night, for eyes that are used to the dark: with a full Earth, and with a new one
constexpr float FullEarthExposure = 3.6f, NewEarthExposure = 6.5f;
// Degrees above the horizon. While the sun is lower than this, eyes in the shade get used to the dark, and
// earthlight gradually replaces the light that fills shadows by day
constexpr float LowSun = 12;
// Seconds between two checks for hills that hide the sun, and how fast eyes adapt: change per second
constexpr float LookGap = 0.5f, EyesRate = 0.4f;
// How fast the light follows the sun that the ending moves: change per second
constexpr float ShownDawnRate = 0.6f;
constexpr float GroundGap = 0.1f;         // seconds between two readings of the ground's height
constexpr float GroundThrowsBack = 0.12f; // share of the sun's light that the ground reflects
constexpr float FastestClock = 10000;     // the highest speed that is accepted from a host
constexpr double LatestClock = 1e12;      // seconds; the highest value that is accepted from a host

struct SkyState {
    double clockOffset = 0;
    float clockSpeed = 1;

    // The host's clock: at `crewStamp` of the shared time, it showed `crewValue`
    double crewStamp = 0, crewValue = 0;
    float crewSpeed = 1;
    std::optional<uint64_t> crewHost; ///< whose clock it is

    std::optional<Vec3> sunShown;
    float earthGone = 0, daylight = 1;
};

SkyState& State() {
    static SkyState state;
    return state;
}

float Fraction(double x) { return float(FloorMod(x, 1.0)); }
float Elevation(Vec3 direction, Vec3 up) {
    return std::asin(Clamp(Dot(direction, up), -1.0f, 1.0f)) * RadiansToDegrees;
}

/// Turns a light so that it comes from a direction.
void Aim(Light& light, Vec3 from, Vec3 up) {
    light.Object().SetRotation(Look(-from, std::abs(Dot(from, up)) > 0.99f ? Forward : up));
}

void SetIntensity(Light& light, float intensity, bool on) {
    light.intensity = intensity;
    light.SetEnabled(on);
}

Light* FindEarthshine(const Light* sunlight) {
    for (Light* light : FindAll<Light>()) {
        if (light != sunlight && light->kind == Light::Kind::Sun && light->Object().Name() == "Earthshine")
            return light;
    }
    return nullptr;
}

} // namespace

// Time

double VaelSolarSystem::LocalClock() {
    return State().clockOffset + Time::UtcSeconds() * double(State().clockSpeed);
}

double VaelSolarSystem::Clock() {
    const SkyState& state = State();
    if (!VaelCrew::Joined() || state.crewHost != VaelCrew::HostId() || !VaelSharedClock::Ready())
        return LocalClock();
    return state.crewValue + (VaelSharedClock::Now() - state.crewStamp) * double(state.crewSpeed);
}

float VaelSolarSystem::TimeSpeed() { return State().clockSpeed; }

void VaelSolarSystem::SetTimeSpeed(float speed) {
    double now = Clock();
    State().clockSpeed = std::max(speed, 0.0f);
    State().clockOffset = now - Time::UtcSeconds() * double(State().clockSpeed);
}

void VaelSolarSystem::WriteCrewClock(Writer& writer) {
    writer.Double(VaelSharedClock::Now());
    writer.Double(LocalClock());
    writer.Float(State().clockSpeed);
}

void VaelSolarSystem::ApplyCrewClock(Reader& reader) {
    double stamp = reader.Double(), value = reader.Double();
    float speed = reader.Float();
    if (!(std::abs(stamp) < LatestClock && std::abs(value) < LatestClock) ||
        !(speed >= 0 && speed <= FastestClock))
        return;
    SkyState& state = State();
    state.crewStamp = stamp;
    state.crewValue = value;
    state.crewSpeed = speed;
    state.crewHost = VaelCrew::HostId();
}

double VaelSolarSystem::Days() const { return Clock() / double(std::max(lunarDaySeconds, 1.0f)); }
float VaelSolarSystem::LunarTime() const { return Fraction(Days()); }
float VaelSolarSystem::StarAngle() const { return Fraction(Days() * StarTurnsPerLunarDay) * 360; }

void VaelSolarSystem::SetLunarTime(float fraction) {
    SetDays(std::floor(Days()) + double(Fraction(double(fraction))));
}

void VaelSolarSystem::SetDays(double days) {
    State().clockOffset += (days - Days()) * double(std::max(lunarDaySeconds, 1.0f));
}

Vec3 VaelSolarSystem::SunDirectionAt(float lunarTime) {
    return AxisTurn(SpinAxis, lunarTime * 360) * NewEarthSun;
}

std::optional<Vec3>& VaelSolarSystem::SunShown() { return State().sunShown; }
float& VaelSolarSystem::EarthGone() { return State().earthGone; }
float& VaelSolarSystem::Daylight() { return State().daylight; }
void VaelSolarSystem::ResetState() { State() = {}; }

// Beginning, each frame, end

void VaelSolarSystem::OnEnabled() {
    if (!skyMaterial || !sunlight) return;
    Environment& around = Environment::Current();
    previousSky = around.sky;
    previousSun = around.sun;
    runtimeSky = std::make_shared<Material>(*skyMaterial);
    runtimeSky->name = skyMaterial->name + " (celestial runtime)";
    around.sky = runtimeSky;
    around.skyParts = SkyParts::Make();
    around.sun = sunlight;
    glare = std::make_shared<Material>("Vael/SunGlare");
    earthAngle = earthStartingLongitude;
    sunlight->casterMask |= light_bit::OwnBody; // in first person, players see their shadow but no body

    world = FindFirst<VaelWorld>();
    lunarDay = world != nullptr;
    if (world) {
        earthshine = FindEarthshine(sunlight);
        sunIntensity = sunlight->intensity;
        fillIntensity = earthshine ? earthshine->intensity : 0;
        day = {around.ambientSky, around.ambientEquator, around.ambientGround};
        RunLunarCycle();
    }
    FeedSky();
}

void VaelSolarSystem::LateUpdate() {
    if (!runtimeSky || !sunlight) return;
    if (world)
        RunLunarCycle();
    else
        earthAngle = FloorMod(earthAngle + earthDegreesPerSecond * Time::Delta(), 360.0f);
    FeedSky();
    DrawGlare();
}

void VaelSolarSystem::OnDisabled() {
    if (!runtimeSky) return;
    Environment& around = Environment::Current();
    if (std::exchange(lunarDay, false)) { // the world may be gone by now
        around.ambientSky = day.sky;
        around.ambientEquator = day.equator;
        around.ambientGround = day.ground;
        if (sunlight) SetIntensity(*sunlight, sunIntensity, true);
        around.exposure = 1;
        if (earthshine) {
            SetIntensity(*earthshine, fillIntensity, true);
            earthshine->shadows = LightShadows::Off;
        }
        GlobalValues().Set("_VaelNightDim", 0.0f);
        Daylight() = 1;
    }
    if (around.sky == runtimeSky) {
        around.sky = previousSky;
        around.skyParts.clear();
    }
    if (around.sun == sunlight || around.sun == earthshine) around.sun = previousSun;
    runtimeSky.reset();
}

// The light of a lunar day

void VaelSolarSystem::RunLunarCycle() {
    float time = LunarTime();
    Vec3 earth = Normalize(earthDirection);
    skySun = SunShown().value_or(SunDirectionAt(time));
    earthAngle = FloorMod(float(double(time) * EarthTurnsPerLunarDay * 360) + earthStartingLongitude, 360.0f);
    starTurn = AxisTurn(SpinAxis, StarAngle());
    world->machines.sun = SunDirectionAt(time);

    Sight sight = SightOf(earth);
    sight.sunVisible = risen = Follow(risen, sight.sunVisible);
    ShineSun(sight, time);
    if (earthshine) ShineEarth(sight, earth);
    LightSurroundings(sight);
}

/// While the ending moves the sun, which may then rise within a second, the light follows it more slowly.
float VaelSolarSystem::Follow(float light, float target) {
    return SunShown() ? MoveTowards(light, target, ShownDawnRate * Time::Delta()) : target;
}

VaelSolarSystem::Sight VaelSolarSystem::SightOf(Vec3 earth) const {
    float radius = world->settings.radius;
    Vec3 centre = world->Object().Position(), eye = centre + Vec3(0, radius, 0);
    Sight sight;
    if (const Camera* camera = Camera::Main()) {
        eye = camera->Object().Position();
        sight.inside = VaelCollectorInteriorGrade::Inside(camera->Object().ExactPosition());
    }
    sight.up = Normalize(eye - centre);
    sight.distance = Distance(eye, centre);
    sight.surface = Smoothstep(InverseLerp(radius + Space, radius + GroundLight, Distance(eye, centre)));
    sight.sunVisible =
        Smoothstep(InverseLerp(-sunAngularRadius, sunAngularRadius, Elevation(skySun, sight.up)));
    sight.earthUp = Smoothstep((Elevation(earth, sight.up) + 1) / 3);
    sight.earthPhase = (1 - Dot(skySun, earth)) * 0.5f * (1 - Clamp01(EarthGone()));
    return sight;
}

void VaelSolarSystem::ShineSun(const Sight& sight, float time) {
    sunHeight = Elevation(skySun, sight.up);
    Aim(*sunlight, SunShown().value_or(SunDirectionAt(std::floor(time * SunSteps) / SunSteps)), SpinAxis);
    float share = Lerp(1.0f, sight.sunVisible, sight.surface);
    SetIntensity(*sunlight, share * sunIntensity, share > LeastLight);
}

void VaelSolarSystem::ShineEarth(const Sight& sight, Vec3 earth) {
    // By night, and while the sun only skims the ground, this light comes from the Earth. By day, near the
    // ground, it fills the shadows, from the side away from the sun.
    float dayShare = sight.surface * std::min(sight.sunVisible, Smoothstep(sunHeight / LowSun));
    Vec3 side = ProjectOnPlane(-skySun, sight.up);
    if (LengthSquared(side) <= 1e-4f) side = ProjectOnPlane(Forward, sight.up);
    Vec3 fill = Normalize(sight.up * 0.6f + Normalize(side));
    Aim(*earthshine, Slerp(earth, fill, dayShare), sight.up);

    float night =
        Lerp(1.0f, sight.earthUp, sight.surface) * sight.earthPhase * earthshineIntensity * nightLight;
    float intensity = Lerp(night, fillIntensity, dayShare);
    SetIntensity(*earthshine, intensity, intensity > LeastLight);

    // Only one of these two lights throws shadows: once the sun has set, the Earth.
    bool sunIsDown = !sunlight->Enabled();
    earthshine->shadows = sunIsDown ? sunlight->shadows : LightShadows::Off;
    earthshine->shadowStrength = Smoothstep((-sunAngularRadius - sunHeight) / EarthShadowDegrees);
    Environment::Current().sun = sunIsDown ? earthshine : sunlight;
}

/// Whether no hill within 800 m stands between `eye` and the sun.
bool VaelSolarSystem::SunReaches(DVec3 eye) const {
    // Metres, and the factor from one checked distance to the next
    constexpr float Nearest = 4, Farthest = 800, Growth = 1.2f;
    const VaelTerrain* terrain = world->ground.Terrain().get();
    if (!terrain) return true; // before the world has started
    Vec3 from(eye - world->Object().ExactPosition());
    for (float away = Nearest; away < Farthest; away *= Growth) {
        Vec3 point = from + skySun * away;
        if (Length(point) < Length(terrain->Point(Normalize(point)))) return false;
    }
    return true;
}

/// Whether a hill hides the sun from any of four points 50 m away.
bool VaelSolarSystem::HillsShadeBeside(DVec3 eye, Vec3 up) const {
    // Metres: how far away the checked points are, and how high above the ground
    constexpr float Beside = 50, Above = 3;
    DVec3 centre = world->Object().ExactPosition();
    Vec3 right = Normalize(ProjectOnPlane(skySun, up)), ahead = Cross(right, up);
    for (Vec3 way : {right, -right, ahead, -ahead}) {
        Vec3 there = Normalize(Vec3(eye - centre) + way * Beside);
        if (!SunReaches(centre + DVec3(there) * double(world->ground.MeshGround(there) + Above))) return true;
    }
    return false;
}

void VaelSolarSystem::LightSurroundings(const Sight& sight) {
    Daylight() = Follow(Daylight(), std::max(sight.inside, sight.surface * Smoothstep((sunHeight + 3) / 9)));
    float share = nightLight * (nightAmbient + sight.earthUp * sight.earthPhase * fullEarthAmbient);
    Environment& around = Environment::Current();
    if ((nextGround -= Time::Delta()) <= 0) {
        nextGround = GroundGap;
        groundBelow = world->ground.MeshGround(sight.up);
    }
    around.eyeHeight = sight.distance - groundBelow;
    float dark = Lerp(NewEarthExposure, FullEarthExposure, Smoothstep(sight.earthPhase / 0.5f));
    if (const Camera* camera = Camera::Main(); camera && (nextLook -= Time::Delta()) <= 0) {
        nextLook = LookGap;
        DVec3 eye = camera->Object().ExactPosition();
        sunReaches = sight.sunVisible > 0 && SunReaches(eye);
        around.hillsShade = !sunReaches || HillsShadeBeside(eye, sight.up);
    }
    sunlit = MoveTowards(sunlit, sunReaches ? sight.sunVisible : 0, EyesRate * Time::Delta());
    bright = Follow(bright, std::max(Smoothstep(sunHeight / LowSun), Smoothstep(sunlit)));
    float outside = Lerp(1.0f, Lerp(dark, 1.0f, bright), sight.surface);
    around.exposure = Lerp(outside, 1.0f, sight.inside);
    runtimeSky->Set("_ThroughWindow", outside / around.exposure);
    around.ambientSky = Night(day.sky, share);
    // The light from below is what the ground reflects: little, where neither sun nor Earth shines on it. By
    // day it lights the shaded sides of everything that stands there. Walls get half of it.
    Vec4 thrownBack =
        sunlight->colour.Linear() * (sunlight->intensity * GroundThrowsBack * (1 - sight.inside) *
                                     std::max(std::sin(sunHeight * DegreesToRadians), 0.0f));
    auto add = [](Colour colour, Vec4 light) { return Colour::FromLinear(colour.Linear() + light); };
    around.ambientEquator = add(Night(day.equator, share), thrownBack * 0.5f);
    around.ambientGround =
        add(Night(day.ground, share * Lerp(0.3f, 1.0f, sight.earthUp * sight.earthPhase)), thrownBack);
    GlobalValues().Set("_VaelNightDim", (1 - Daylight()) * (1 - nightLight));
}

Colour VaelSolarSystem::Night(Colour dayColour, float share) const {
    return Lerp((dayColour * nightTint * share).WithAlpha(dayColour.a), dayColour, Daylight());
}

// The picture of the sky

void VaelSolarSystem::FeedSky() {
    Vec3 earth = LengthSquared(earthDirection) > 0.001f ? Normalize(earthDirection) : Forward;
    Vec3 sun = world ? skySun : -sunlight->Object().ForwardAxis(), earthLight = sun;
    if (!world && earthLitFraction >= 0) {
        float degrees = std::acos(Clamp(2 * earthLitFraction - 1, -1.0f, 1.0f)) * RadiansToDegrees;
        Vec3 axis = Cross(-earth, sun);
        earthLight = AxisTurn(LengthSquared(axis) > 1e-6f ? axis : SpinAxis, degrees) * -earth;
    }

    Material& sky = *runtimeSky;
    sky.Set("_Coarse", CurrentGraphicsSettings().ScaleFor(Window::Size()) < 0.8f);
    sky.Set("_EarthRotation", earthAngle / 360);
    sky.Set("_EarthDirection", earth);
    sky.Set("_EarthAngularRadius", earthAngularRadius * DegreesToRadians);
    sky.Set("_EarthLightDirection", earthLight);
    SkyParts::Turn(Environment::Current().skyParts, starTurn, Daylight() < 0.5f, EarthGone() <= 0);
    sky.Set("_SunDirection", sun);
    sky.Set("_SunAngularRadius", sunAngularRadius * DegreesToRadians);
    sky.Set("_SunColor", sunlight->colour);
    sky.Set("_SunBrightness", world || sunlight->Enabled() ? sunDiscBrightness : 0);
}

// Draws the sunlight that scatters in the viewer's own eye. It also covers things beside the sun.
void VaelSolarSystem::DrawGlare() const {
    const Camera* camera = Camera::Main();
    Vec3 sun(runtimeSky->GetVector("_SunDirection"));
    if (!camera || runtimeSky->GetFloat("_SunBrightness") <= 0 ||
        Dot(sun, camera->Object().ForwardAxis()) < GlareInView)
        return;
    glare->Set("_SunDirection", sun);
    glare->Set("_SunAngularRadius", sunAngularRadius * DegreesToRadians);
    glare->Set("_SunColor", sunlight->colour);
    DMat4 place(Compose(sun, Look(sun), Vec3(2 * GlareWidth)));
    place[3] += DVec4(camera->Object().ExactPosition(), 0);
    DrawMesh(Mesh::Quad(), 0, glare, place, {.castShadows = CastShadows::Off, .receiveShadows = false},
             nullptr, camera);
}
