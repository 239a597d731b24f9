#pragma once
#include "Game.h"
#include "engine/maths/Random.h"

struct VaelSettings;

/// The hills that cover the whole moon, from small ones to some that are hundreds of metres wide. They fade
/// out towards the north pole, where players start. In the dark plains the ground is lower and flatter.
class RollingGround {
public:
    RollingGround(const VaelSettings& settings, SeededRandom& random);

    /// The height at `p`, a position at the world's radius from its centre. `mare` says how much the place
    /// belongs to a dark plain, 0 to 1.
    float BaseHeight(Vec3 p, float mare) const;

    /// Added to the places at which the noises of these hills and of the spawn valley are read.
    Vec3 Offset() const { return offset; }

private:
    const VaelSettings& settings;
    Vec3 offset;
    float slopeFactor; ///< at most 1; makes the hills flatter if `slopeLimit` is low
};
