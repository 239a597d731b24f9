#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"

#include <string>

/// The helmet lamp of one level. Players buy better ones; the first ones flicker.
struct HelmetLampTier {
    static constexpr int MaxLevel = 4;
    static const HelmetLampTier& Of(int level);
    /// Returns a text such as "LED lamp: 21 m beam, steady", in the player's language.
    static std::string Describe(int level);

    const char* name;
    float range, angle, inner; ///< range in metres; the beam's outer and inner angle in degrees
    float intensity, flicker;
    Colour colour;
    bool shadows;
};
