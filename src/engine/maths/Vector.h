#pragma once
#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

// The vectors, rotations and matrices of the whole code. Axes: x right, y up, z forward (left-handed), so
// Cross(up, forward) is right. Vectors start as zero, rotations and matrices as identity.
namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using DVec2 = glm::dvec2;
using DVec3 = glm::dvec3;
using DVec4 = glm::dvec4;
using IVec2 = glm::ivec2;
using IVec3 = glm::ivec3;
using IVec4 = glm::ivec4;
using Quat = glm::quat;
using DQuat = glm::dquat;
using Mat3 = glm::mat3;
using Mat4 = glm::mat4;
using DMat4 = glm::dmat4;

inline constexpr Vec3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};

/// Lengths up to this count as zero when a vector is normalised.
inline constexpr float ShortestLength = 1e-5f;

inline float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline double Dot(DVec3 a, DVec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

inline Vec3 Cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline DVec3 Cross(DVec3 a, DVec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

inline float Length(Vec2 v) { return std::sqrt(Dot(v, v)); }
inline float Length(Vec3 v) { return std::sqrt(Dot(v, v)); }
inline double Length(DVec3 v) { return std::sqrt(Dot(v, v)); }
inline float LengthSquared(Vec3 v) { return Dot(v, v); }
inline float Distance(Vec2 a, Vec2 b) { return Length(a - b); }
inline float Distance(Vec3 a, Vec3 b) { return Length(a - b); }
inline double Distance(DVec3 a, DVec3 b) { return Length(a - b); }

/// The vector at length 1; zero for lengths up to 1e-5.
inline Vec2 Normalize(Vec2 v) {
    float length = Length(v);
    return length > ShortestLength ? v / length : Vec2(0);
}
inline Vec3 Normalize(Vec3 v) {
    float length = Length(v);
    return length > ShortestLength ? v / length : Vec3(0);
}
inline DVec3 Normalize(DVec3 v) {
    double length = Length(v);
    return length > double(ShortestLength) ? v / length : DVec3(0);
}

/// The part of `v` that lies in the plane with this normal; `v` itself when the normal is zero.
Vec3 ProjectOnPlane(Vec3 v, Vec3 normal);

/// The angle between two directions in degrees, 0 to 180; 0 when one of them is nearly zero.
float Angle(Vec3 a, Vec3 b);

/// The angle between `a` and `b` in degrees, −180 to 180. The axis decides its sign: with `Up`, turning from
/// `Forward` to `Right` is positive.
float SignedAngle(Vec3 a, Vec3 b, Vec3 axis);

/// Moves a point towards `target` by at most `step` metres.
Vec3 MoveTowards(Vec3 from, Vec3 target, float step);

/// Interpolates between two directions along the arc, and between their lengths; t is clamped to 0..1.
Vec3 Slerp(Vec3 a, Vec3 b, float t);

/// Turns a vector towards the target's direction by at most `degrees`, and keeps its length.
Vec3 RotateTowards(Vec3 from, Vec3 target, float degrees);

/// Interpolates between two vectors; t is clamped to 0..1.
inline Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * (t < 0 ? 0.0f : t > 1 ? 1.0f : t); }
inline Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * (t < 0 ? 0.0f : t > 1 ? 1.0f : t); }

inline bool IsFinite(Vec3 v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

} // namespace engine
