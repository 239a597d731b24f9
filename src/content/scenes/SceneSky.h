#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"

class VaelSolarSystem;

/// How the sky lights a scene on the moon.
struct SceneSky {
    struct Shine {
        Vec3 towards; ///< the light
        Colour colour;
        float intensity;
    };
    Shine sun, earth;
    Colour above, around, below; ///< ambient light
    uint32_t mask = ~0u;         ///< the light mask of sun and Earth
};

/// Adds the lights, and the sky itself, which stays switched off until the scene has set it up.
VaelSolarSystem& AddSky(const SceneSky& sky);
