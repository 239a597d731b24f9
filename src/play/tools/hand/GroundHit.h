#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <optional>

class VaelWorld;

/// Where a ray met the ground, something on it such as a rock or a structure, or a crewmate.
struct GroundHit {
    DVec3 point;
    Vec3 normal;
    float distance;
    bool terrain; ///< the ground itself, not something on it
};

/// Returns the nearest thing on a ray of `length` metres; none if there is nothing, or if it doesn't belong
/// to the world.
std::optional<GroundHit> FindGround(const VaelWorld& world, DVec3 from, Vec3 direction, float length);
