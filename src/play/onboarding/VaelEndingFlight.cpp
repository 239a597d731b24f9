#include "play/onboarding/VaelEndingFlight.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "rules/onboarding/EndingTimes.h"

namespace {

using Times = EndingTimes;

// The last picture, in degrees
constexpr float ShotFov = 27;       // from bottom to top
constexpr float MoonSeen = 8;       // the moon's radius
constexpr float MoonFromEarth = 20; // between the moon and the Earth
constexpr float ShotTurn = 55;      // how far the moon is turned round the Earth, from below to the side
// How far the sun is turned from the Earth's side of the moon to behind the camera, where it would be with 90
constexpr float SunAside = 40;

// The camera flies out to where the moon looks as large as `MoonSeen` says. That distance is multiplied by
// `Far` at the film's beginning and by `Near` at its end, so that the camera keeps coming closer after the
// climb.
constexpr float Far = 1.06f, Near = 0.97f;
// From this value of `way` in `Place`, the camera also moves sideways, to where it takes the last picture.
constexpr float Climbed = 0.62f;
constexpr float LeastHeight = 2; // metres above the moon's radius; a lower start climbs as if from here

/// The share of the flight in which the sun rises high behind the player. After that it moves to its last
/// place.
constexpr float SunHighAt = 0.35f;

float Sine(float degrees) { return std::sin(degrees * DegreesToRadians); }
float Cosine(float degrees) { return std::cos(degrees * DegreesToRadians); }

/// Degrees by which the picture trembles, while the Earth heats up and when it bursts.
float Trembling(float t) {
    float heat = Smoothstep(Times::HeatFrom, Times::HeatFull, t);
    float since = t - Times::BlastAt;
    float charge = since < 0 ? Smoothstep(Times::ChargeFrom, Times::BlastAt, t) : 0;
    return 0.1f * heat * heat + 0.25f * charge + (since >= 0 ? 1.3f * std::exp(-1.6f * since) : 0);
}

} // namespace

VaelEndingFlight::VaelEndingFlight(const Eye& from, DVec3 moon, float radius, Vec3 earth, Vec3 sun)
    : start(from), moon(moon), radius(radius), earth(Normalize(earth)), sunFrom(sun) {
    above = ProjectOnPlane(Up, this->earth);
    if (LengthSquared(above) < 0.01f) above = ProjectOnPlane(Forward, this->earth);
    above = Normalize(above);
    Vec3 aside = -(above * Cosine(ShotTurn) + Cross(above, this->earth) * Sine(ShotTurn));
    toMoon = Normalize(this->earth * Cosine(MoonFromEarth) + aside * Sine(MoonFromEarth));

    Vec3 up(Normalize(start.position - moon)), ahead = ProjectOnPlane(start.rotation * Forward, up);
    if (Length(ahead) < 0.01f) ahead = ProjectOnPlane(start.rotation * Up, up);
    sunHigh = Normalize(up - Normalize(ahead) * 0.55f);
    sunTo = Normalize(-toMoon * Sine(SunAside) - aside * Cosine(SunAside));
}

/// Returns the camera's place. Its height grows by factors, not by metres, so that the climb looks even.
DVec3 VaelEndingFlight::Place(float t) const {
    float distance = radius / Sine(MoonSeen) * Lerp(Far, Near, Smoothstep(t / Times::End));
    Vec3 from(start.position - moon);
    float length = std::max(Length(from), 1.0f), lowest = std::max(length - radius, LeastHeight);
    float highest = std::max(lowest, distance - radius);
    float way = std::pow(Smoothstep(t / Times::FlyOut), 0.85f);
    float climbed = lowest * (std::pow(highest / lowest, way) - 1);
    Vec3 out = Slerp(from / length, -toMoon, Smoothstep(Climbed, 1, way));
    return moon + DVec3(Normalize(out)) * double(length + climbed);
}

VaelEndingFlight::Eye VaelEndingFlight::At(float t) const {
    float way = Clamp01(t / Times::FlyOut);
    Eye eye{.position = Place(t)};
    // The camera looks back down to where the player stood, then up to the last picture.
    Vec3 down(moon - eye.position), ahead = start.rotation * Forward;
    bool straight = LengthSquared(Cross(Normalize(down), ahead)) <= 1e-6f;
    Quat back = straight ? start.rotation : Look(down, ahead);
    Quat last = Look(Slerp(earth, toMoon, 0.6f), above);
    eye.rotation =
        Slerp(Slerp(start.rotation, back, Smoothstep(way / 0.3f)), last, Smoothstep(0.45f, 1, way));
    if (float most = Trembling(t); most > 0.001f) {
        float pitch = (GradientNoise(9 * t, 0.3f) - 0.5f) * 2, yaw = (GradientNoise(0.7f, 9 * t) - 0.5f) * 2;
        eye.rotation = eye.rotation * Euler({pitch * most, yaw * most, 0});
    }
    eye.fieldOfView = Lerp(start.fieldOfView, ShotFov, Smoothstep(0.3f, 1, way));
    float climbed = float(Distance(eye.position, moon) - Distance(start.position, moon));
    eye.nearPlane = Clamp(0.02f * (climbed + LeastHeight), std::min(start.nearPlane, 0.04f), 20.0f);
    return eye;
}

Vec3 VaelEndingFlight::SunAt(float t) const {
    float way = Clamp01(t / Times::FlyOut);
    return way < SunHighAt ? Slerp(sunFrom, sunHigh, Smoothstep(way / SunHighAt))
                           : Slerp(sunHigh, sunTo, Smoothstep((way - SunHighAt) * 2));
}
