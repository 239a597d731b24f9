#pragma once
#include "Game.h"

#include <cmath>
#include <memory>
#include <vector>

namespace engine {
class Material;
class Mesh;
} // namespace engine

/// The models of the loose rocks that lie everywhere: about 1 m wide, standing on y = 0 and reaching a little
/// below it, with levels of detail. The resource "Vael/RockKit".
struct VaelRockKit {
    using Models = std::vector<std::shared_ptr<Mesh>>;

    Models pebbles, stones, boulders;
    Models boulderColliders; ///< one for each boulder: a simpler shape, whose convex hull is solid
    /// Its values "_FadeStart" and "_FadeEnd" are distances from the eye, in metres, between which rocks
    /// shrink to nothing. In each rock's colour, red is its tint, green and blue are the x and z of the
    /// moon's up direction in the rock's own space, and alpha is what `Alpha` returns.
    std::shared_ptr<Material> material;

    /// The alpha of a rock on dusty or bare ground. `buried` is how high the ground reaches on the model, in
    /// metres before scaling: 0.25 at most. The highest bit of the alpha's byte stands for dust.
    static float Alpha(float buried, bool dusty) {
        return (std::round((1 - 4 * buried) * 127) + (dusty ? 128 : 0)) / 255;
    }
    static bool IsDusty(float alpha) { return alpha > 0.5f; }
    static float WithoutDust(float alpha) { return alpha - 128 / 255.0f; }

    /// 0 pebbles, 1 stones, 2 boulders.
    const Models& Layer(int layer) const { return layer == 0 ? pebbles : layer == 1 ? stones : boulders; }
};
