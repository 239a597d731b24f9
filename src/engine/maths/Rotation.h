#pragma once
#include "engine/maths/Vector.h"

// Rotations, with angles in degrees. a * b turns by b first.
namespace engine {

/// Turns about fixed axes: z, then x, then y.
Quat Euler(Vec3 degrees);
/// The degrees that give this rotation back through `Euler`, each 0 to 360.
Vec3 EulerDegrees(Quat rotation);
Quat AxisTurn(Vec3 axis, float degrees);
/// Looks along `forward`, with `up` as near to up as it can be; identity when forward is zero.
Quat Look(Vec3 forward, Vec3 up = Up);
/// The shortest turn from one direction to another.
Quat FromTo(Vec3 from, Vec3 to);
/// The shorter way between two rotations; t is clamped to 0..1.
Quat Slerp(Quat a, Quat b, float t);
Quat RotateTowards(Quat from, Quat target, float degrees);
/// Degrees between two rotations; 0 when they are nearly the same.
float Angle(Quat a, Quat b);
Quat Inverse(Quat rotation);
/// At length 1; identity when the rotation is degenerate.
Quat Normalize(Quat rotation);

/// Moves, turns and scales, in the order scale, turn, move.
Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale = Vec3(1));
inline Vec3 TransformPoint(const Mat4& m, Vec3 p) { return Vec3(m * Vec4(p, 1)); }
inline Vec3 TransformDirection(const Mat4& m, Vec3 d) { return Vec3(m * Vec4(d, 0)); }
Mat4 Inverse(const Mat4& matrix);

} // namespace engine
