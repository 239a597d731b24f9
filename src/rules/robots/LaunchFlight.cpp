#include "rules/robots/LaunchFlight.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float NearArc = 320; // metres; if the arc's ends are farther apart, it leads round the moon
// The arc takes 2 s, plus the time for the straight distance to the catcher at these speeds in m/s: for its
// first `NearArc` metres, and for the rest
constexpr float NearSpeed = 38, FarSpeed = 160;
// Metres that an arc round the moon rises in its middle: a share of the distance between its ends, within two
// limits
constexpr float LeastLift = 40, MostLift = 900, LiftShare = 0.25f;
// The handles of a short arc's Bézier curve: their least length in metres, and their share of the distance
// between the curve's ends
constexpr float LeastHandle = 10, HandleShare = 0.3f;
constexpr float ArcLeast = 0.5f; // the shortest time for the arc, in seconds
// The steepest that `ShareAt` may be at either end of the arc, so that the capsule can't overshoot and fly
// back.
constexpr float MostSlope = 3;
constexpr float TurnFrom = 0.75f; // share of the arc after which the nose turns up for the landing
constexpr float FlameOut = 0.6f;  // seconds before the landing in which the flame dies down
// The nose points along the line between two places on the arc: this share of the arc behind the capsule, and
// as much ahead of it.
constexpr float Ahead = 0.01f;

float ArcSeconds(Vec3 from, Vec3 to) {
    float metres = Distance(from, to);
    return std::min(metres, NearArc) / NearSpeed + 2 + std::max(metres - NearArc, 0.0f) / FarSpeed;
}

Vec3 AnyAcross(Vec3 up) { return Normalize(Cross(up, std::abs(up.y) < 0.9f ? Up : Right)); }

} // namespace

float LaunchFlight::Seconds(Vec3 from, Vec3 mouth) {
    return ArcSeconds(from, mouth) + ClimbSeconds + DropSeconds;
}

LaunchFlight::LaunchFlight(Vec3 from, Quat rotation, const Catcher& to, double launch, double arrival)
    : from(from), start(rotation * Up), seat(to.seat), end(to.up), rotation(rotation), launch(launch),
      arrival(arrival),
      arcEnd(std::max(launch + double(ClimbSeconds + ArcLeast), arrival - double(DropSeconds))),
      top(from + start * Climb), above(to.mouth + end * DropHeight) {
    float metres = Distance(top, above);
    far = metres > NearArc;
    lift = Clamp(LiftShare * metres, LeastLift, MostLift);
    side = Normalize(Cross(top, above));
    // The cross product is zero if the catcher is right above the launcher or on the opposite side of the
    // moon.
    if (side == Vec3(0)) side = AnyAcross(Normalize(top));
    // The capsule enters the arc at the speed of the climb, and leaves it at the speed of the drop.
    auto seconds = float(arcEnd - launch) - ClimbSeconds;
    auto slope = [&](float speed, float a, float b) {
        return std::min(speed * seconds / std::max(Distance(Arc(a), Arc(b)) / (b - a), 0.01f), MostSlope);
    };
    constexpr float Step = 0.001f;
    slopeIn = slope(2 * Climb / ClimbSeconds, 0, Step);
    slopeOut = slope(2 * Distance(above, seat) / DropSeconds, 1 - Step, 1);
}

Vec3 LaunchFlight::Near(float s) const {
    float handle = std::max(HandleShare * Distance(top, above), LeastHandle), r = 1 - s;
    return top * (r * r * r) + (top + start * handle) * (3 * r * r * s) +
           (above + end * handle) * (3 * r * s * s) + above * (s * s * s);
}

Vec3 LaunchFlight::Round(float s) const {
    float low = Length(top), high = Length(above), share = Smoothstep(s);
    float turn = std::acos(Clamp(Dot(top, above) / (low * high), -1.0f, 1.0f)) * RadiansToDegrees;
    Vec3 direction = AxisTurn(side, turn * share) * (top / low);
    return direction * (Lerp(low, high, share) + std::sin(Pi * s) * lift);
}

Vec3 LaunchFlight::Arc(float s) const { return far ? Round(s) : Near(s); }

float LaunchFlight::ShareAt(float t) const {
    float t2 = t * t, t3 = t2 * t;
    return Clamp01(slopeIn * (t3 - 2 * t2 + t) + 3 * t2 - 2 * t3 + slopeOut * (t3 - t2));
}

/// Returns the rotation for a direction of the nose, such that the capsule doesn't roll.
Quat LaunchFlight::Upright(Vec3 nose) const { return Look(Cross(side, nose), nose); }

LaunchFlight::Pose LaunchFlight::At(double time) const {
    double climbed = launch + double(ClimbSeconds);
    if (time < climbed) {
        float part = Clamp01(float(time - launch) / ClimbSeconds);
        return {from + start * (Climb * part * part), Slerp(rotation, Upright(start), Smoothstep(part)), 1};
    }
    if (time < arcEnd) {
        float s = ShareAt(float((time - climbed) / (arcEnd - climbed)));
        Vec3 nose = Normalize(Arc(std::min(s + Ahead, 1.0f)) - Arc(std::max(s - Ahead, 0.0f)));
        if (nose == Vec3(0)) nose = start;
        nose = Normalize(Slerp(nose, end, Smoothstep((s - TurnFrom) / (1 - TurnFrom))));
        return {Arc(s), Upright(nose), 1};
    }
    float left = 1 - Clamp01(float((time - arcEnd) / std::max(arrival - arcEnd, 0.01)));
    return {Lerp(above, seat, 1 - left * left), Upright(end), Clamp01(float(arrival - time) / FlameOut)};
}
