#pragma once
#include "Game.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Material;
}

/// A railing along the edge of a deck, made to fit that edge from one bay and posts; its handrail bends into
/// those of its neighbours. On its model's root, which lies on the deck where the railing starts; +z runs
/// along it. Lengths in metres.
class VaelEdgeRailing final : public Component {
    COMPONENT(VaelEdgeRailing);

public:
    /// How the railing continues at one end, in its own frame.
    struct Joint {
        Vec3 next{0};   ///< the direction in which a neighbour leaves this end; zero at an open end
        Vec3 offset{0}; ///< from this end to the neighbour's
        Vec3 nextUp{0};
        bool post = true; ///< this railing has the post there

        bool Joined() const { return LengthSquared(next) > 1e-6f; }
        bool operator==(const Joint& other) const;
    };

    // The model sets these
    std::shared_ptr<Mesh> railMesh; ///< one bay; its highest part is the handrail
    std::shared_ptr<Mesh> postMesh;
    std::vector<std::shared_ptr<Material>> railMaterials, postMaterials;
    float kitStart = 0.24f, kitEnd = 2.26f; ///< the stretch of the bay that fills the length

    /// Makes the railing, or remakes it when anything differs: its length along the ground and how far it
    /// rises.
    void Build(float length, float rise, const Joint& start, const Joint& end);
    void Build(float length, float rise) { Build(length, rise, Joint(), Joint()); } ///< with open ends
    /// Draws the whole railing in this material and lets people walk through it; none ends that.
    void UsePreview(std::shared_ptr<Material> material);
    void Clear();
    int Posts() const { return posts; }

private:
    void AddPart(const char* name, const std::shared_ptr<Mesh>& mesh, const Mat4& at,
                 const std::vector<std::shared_ptr<Material>>& materials);

    Ref<SceneObject> parts;
    std::shared_ptr<Material> preview;
    float length = 0, rise = 0;
    Joint start, end;
    int posts = 0;
};
