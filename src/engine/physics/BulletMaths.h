#pragma once
#include "engine/maths/Rotation.h"

#include <LinearMath/btTransform.h>

// Conversions between our values and the physics library's. Only meant for this folder.
namespace engine {

inline btVector3 ToBullet(DVec3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quat q) { return {q.x, q.y, q.z, q.w}; }
inline btTransform ToBullet(DVec3 position, Quat rotation) {
    return btTransform(ToBullet(rotation).normalized(), ToBullet(position));
}
inline DVec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline bool IsFinite(const btVector3& v) { return std::isfinite(v.x() + v.y() + v.z()); }
inline bool IsFinite(const btTransform& t) {
    return IsFinite(t.getOrigin() + t.getBasis() * btVector3(1, 1, 1));
}
inline Quat FromBullet(const btQuaternion& q) {
    return Quat(float(q.w()), float(q.x()), float(q.y()), float(q.z()));
}

} // namespace engine
