#pragma once
#include "Game.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"

// Steps on the surface of a ball, for code that places things on the ground. Directions are unit vectors from
// the centre, angles are in radians. The results have the same bits on every computer.
namespace sphere {

inline float Sin(float x) { return float(exact::Sin(x)); }
inline float Cos(float x) { return float(exact::Cos(x)); }

/// The angle between the north pole and a direction.
inline float FromPole(Vec3 d) { return float(exact::Atan2(std::sqrt(d.x * d.x + d.z * d.z), d.y)); }

/// A direction along the ground at `d`, always the same one for the same place.
inline Vec3 Tangent(Vec3 d) { return Normalize(Cross(d, std::abs(d.y) > 0.9f ? Forward : Up)); }

/// The direction along the ground that lies `angle` away from `Tangent`.
inline Vec3 Heading(Vec3 d, float angle) {
    Vec3 tangent = Tangent(d);
    return Normalize(tangent * Cos(angle) + Cross(d, tangent) * Sin(angle));
}

/// Where a walk along a great circle ends.
inline Vec3 Travel(Vec3 from, Vec3 heading, float angle) {
    return Normalize(from * Cos(angle) + heading * Sin(angle));
}

/// Returns a random direction; all are equally likely. Draws two numbers.
inline Vec3 RandomDirection(SeededRandom& random) {
    float y = random.NextFloat() * 2 - 1;
    float azimuth = random.NextFloat() * (2 * Pi), side = std::sqrt(1 - y * y);
    return {side * Cos(azimuth), y, side * Sin(azimuth)};
}

} // namespace sphere
