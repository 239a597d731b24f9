#pragma once
#include "Game.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Material;
}

/// A railing along the edge of a deck, made to the length of that edge out of one bay and posts. On its
/// model's root; +z runs along it. Lengths in metres.
class VaelEdgeRailing final : public Component {
    COMPONENT(VaelEdgeRailing);

public:
    static constexpr float PostSpacing = 2.02f;

    // The model sets these
    std::shared_ptr<Mesh> railMesh; ///< one bay; its highest part is the handrail
    std::shared_ptr<Mesh> postMesh;
    Mat4 railMatrix{1}, postMatrix{1};
    std::vector<std::shared_ptr<Material>> railMaterials, postMaterials;
    float kitStart = 0.24f, kitEnd = 2.26f; ///< the stretch of the bay that fills the length
};
