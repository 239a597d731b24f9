#pragma once
#include "Game.h"
#include "engine/graphics/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Material;
}

/// A railing along the edge of a deck. It is made of one bay, stretched to the railing's length, and of
/// posts. Its handrail bends into those of neighbouring railings. Sits on the root of its model, whose origin
/// is the start of the railing and whose +z runs along it. Lengths are in metres.
class VaelEdgeRailing final : public Component {
    COMPONENT(VaelEdgeRailing);

public:
    /// How the railing continues at one end. Vectors are in the railing's own axes.
    struct Joint {
        Vec3 next{0};   ///< the direction in which a neighbour leaves this end; zero at an open end
        Vec3 offset{0}; ///< from this end to the neighbour's
        Vec3 nextUp{0};
        bool post = true; ///< whether this railing has the post there

        bool Joined() const { return LengthSquared(next) > 1e-6f; }
        bool operator==(const Joint& other) const;
    };

    // The model sets these
    std::shared_ptr<Mesh> railMesh; ///< one bay; its highest part is the handrail
    std::shared_ptr<Mesh> postMesh;
    std::vector<std::shared_ptr<Material>> railMaterials, postMaterials;
    float kitStart = 0.24f, kitEnd = 2.26f; ///< the part of the bay that is stretched lies between these z

    /// Makes the railing, or makes it again if anything has changed. `length` is measured horizontally;
    /// `rise` is how much higher the end is than the start.
    void Build(float length, float rise, const Joint& start, const Joint& end);
    void Build(float length, float rise) { Build(length, rise, Joint(), Joint()); } ///< with open ends
    /// Turns the railing into a preview: drawn in this material, and not solid. None turns it back.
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
