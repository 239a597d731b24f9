#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"

#include <string>

/// What a helmet lamp of each level can do. Better ones are bought; the first ones flicker.
struct HelmetLampTier {
    static constexpr int MaxLevel = 4;
    static const HelmetLampTier& Of(int level);
    /// "LED lamp: 21 m beam, steady", in the player's language.
    static std::string Describe(int level);

    const char* name;
    float range, angle, inner; ///< metres, degrees
    float intensity, flicker;
    Colour colour;
    bool shadows;
};
