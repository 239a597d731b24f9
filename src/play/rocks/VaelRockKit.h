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
/// below it, with their tones as vertex colours and with levels of detail. The resource "Vael/RockKit".
struct VaelRockKit {
    using Models = std::vector<std::shared_ptr<Mesh>>;

    Models pebbles, stones, boulders;
    Models boulderColliders; ///< simple convex shapes, one for each boulder
    /// Knows "_FadeStart" and "_FadeEnd", in metres from the eye, between which a rock sinks away. Each
    /// rock's colour holds its tone, and as alpha how it stands in the ground: see `Alpha`.
    std::shared_ptr<Material> material;

    /// The alpha of a rock on dusty or bare ground. `buried` is how high the ground reaches on its model, as
    /// a share of the model's metre: a quarter at most. In bytes the highest bit means dust.
    static float Alpha(float buried, bool dusty) {
        return (std::round((1 - 4 * buried) * 127) + (dusty ? 128 : 0)) / 255;
    }
    static bool IsDusty(float alpha) { return alpha > 0.5f; }
    static float WithoutDust(float alpha) { return alpha - 128 / 255.0f; }

    /// 0 pebbles, 1 stones, 2 boulders.
    const Models& Layer(int layer) const { return layer == 0 ? pebbles : layer == 1 ? stones : boulders; }
};
