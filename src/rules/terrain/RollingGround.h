#pragma once
#include "Game.h"
#include "engine/maths/Random.h"

struct VaelSettings;

/// The hills that lie everywhere, from 17 to 680 m wide, flat round the spawn point and sunken in the dark
/// plains.
class RollingGround {
public:
    RollingGround(const VaelSettings& settings, SeededRandom& random);

    /// The height at a position on the ball of the world's radius; `mare` is how much it belongs to a dark
    /// plain.
    float BaseHeight(Vec3 p, float mare) const;

    Vec3 Offset() const { return offset; } ///< of the noises that make the ground

private:
    const VaelSettings& settings;
    Vec3 offset;
    float slopeFactor; ///< keeps the hills below the steepest slope
};
