#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"

class VaelSolarSystem;

/// How the sky lights a scene on the moon.
struct SceneSky {
    struct Shine {
        Vec3 towards; ///< direction to the light
        Colour colour;
        float intensity;
    };
    Shine sun, earth;
    Colour above, around, below; ///< ambient light
    uint32_t mask = ~0u;         ///< what the sun and the Earth light, as `light_bit`s
};

/// Adds the lights and the sky. The sky's object is inactive, so that the scene can set it up first.
VaelSolarSystem& AddSky(const SceneSky& sky);
