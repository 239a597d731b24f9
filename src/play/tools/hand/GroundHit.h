#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <optional>

class VaelWorld;

/// Where a ray met something that belongs to the moon: its ground, a rock, a structure.
struct GroundHit {
    DVec3 point;
    Vec3 normal;
    float distance;
    bool terrain; ///< the ground itself
};

/// The nearest thing along the ray, `length` metres long; none when that doesn't belong to the world.
std::optional<GroundHit> FindGround(const VaelWorld& world, DVec3 from, Vec3 direction, float length);
