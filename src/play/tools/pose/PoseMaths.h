#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

// For points far from the world's centre, where floats aren't exact enough to put a hand on a handle

/// Converts a point from an object's space to the world.
inline DVec3 PointOf(const SceneObject& object, Vec3 local) {
    return object.ExactPosition() + DVec3(object.World().basis * local);
}
/// The vector from one point to another.
inline Vec3 Way(DVec3 from, DVec3 to) { return Vec3(to - from); }
inline Vec3 Way(const SceneObject& from, const SceneObject& to) {
    return Way(from.ExactPosition(), to.ExactPosition());
}

/// The direction in which elbows point when both hands work in front of the body: how far to the arm's own
/// side, down and back.
inline constexpr Vec3 FrontBend{1.3f, 0.3f, 0};

/// Turns a limb of two bones so that its tip comes to `target`, or as near to it as the limb reaches without
/// being quite straight. `hint` is the direction in which the elbow or knee points.
void BendLimb(SceneObject& upper, SceneObject& lower, const SceneObject& tip, DVec3 target, Vec3 hint);
