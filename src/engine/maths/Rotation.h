#pragma once
#include "engine/maths/Vector.h"

// Rotations, with angles in degrees. a * b turns by b first.
namespace engine {

/// Turns about fixed axes: z, then x, then y.
Quat Euler(Vec3 degrees);
/// The angles from which `Euler` makes this rotation, each 0 to 360 degrees.
Vec3 EulerDegrees(Quat rotation);
Quat AxisTurn(Vec3 axis, float degrees);
/// Turns `Forward` to `forward`, and `Up` as close to `up` as possible. Identity if `forward` is zero.
Quat Look(Vec3 forward, Vec3 up = Up);
/// The shortest turn from one direction to another.
Quat FromTo(Vec3 from, Vec3 to);
/// Interpolates along the shorter arc between two rotations; t is clamped to 0..1.
Quat Slerp(Quat a, Quat b, float t);
Quat RotateTowards(Quat from, Quat target, float degrees);
/// Degrees between two rotations; 0 when they are nearly the same.
float Angle(Quat a, Quat b);
Quat Inverse(Quat rotation);
/// Scales the quaternion to length 1. Returns identity if its length is almost zero or not finite.
Quat Normalize(Quat rotation);

/// The matrix that first scales, then rotates, then moves.
Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale = Vec3(1));
inline Vec3 TransformPoint(const Mat4& m, Vec3 p) { return Vec3(m * Vec4(p, 1)); }
inline Vec3 TransformDirection(const Mat4& m, Vec3 d) { return Vec3(m * Vec4(d, 0)); }
Mat4 Inverse(const Mat4& matrix);

} // namespace engine
