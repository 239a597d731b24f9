#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

// Points far from the world's centre, exact enough for a hand on a handle.

/// The world place of a point in an object's space.
inline DVec3 PointOf(const SceneObject& object, Vec3 local) {
    return object.ExactPosition() + DVec3(object.World().basis * local);
}
/// From one point to another.
inline Vec3 Way(DVec3 from, DVec3 to) { return Vec3(to - from); }
inline Vec3 Way(const SceneObject& from, const SceneObject& to) {
    return Way(from.ExactPosition(), to.ExactPosition());
}

/// Where elbows point when both hands work before the body: right, up and ahead.
inline constexpr Vec3 FrontBend{1.3f, 0.3f, 0};

/// Turns a limb of two bones so that its tip comes to a point, or as near as it gets without being quite
/// straight. `hint` points to where the elbow or knee goes.
void BendLimb(SceneObject& upper, SceneObject& lower, const SceneObject& tip, DVec3 target, Vec3 hint);
