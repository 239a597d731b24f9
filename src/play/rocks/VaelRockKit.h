#pragma once
#include "Game.h"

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
    /// rock's colour holds its tone, and as alpha how deep it stands in the ground: see `BuriedAlpha`.
    std::shared_ptr<Material> material;

    /// The alpha of a rock whose ground lies so high on its model, as a part of the model's metre.
    static float BuriedAlpha(float height) { return 1 - 4 * height; }

    /// 0 pebbles, 1 stones, 2 boulders.
    const Models& Layer(int layer) const { return layer == 0 ? pebbles : layer == 1 ? stones : boulders; }
};
