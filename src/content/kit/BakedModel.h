#pragma once
#include "content/kit/Model.h"
#include "engine/graphics/Mesh.h"
#include "engine/physics/CollisionShape.h"

namespace engine {
class SceneObject;
}

/// A model as the game loads it: light, wear and levels of detail are worked into its meshes. Never changes;
/// shared by all copies.
struct BakedModel {
    struct Part {
        std::string name;
        int parent = -1;
        Vec3 position{0};
        Quat rotation{1, 0, 0, 0};
        bool hidden = false, spare = false, castsShadow = true;
        std::shared_ptr<Mesh> mesh; ///< null if the part has no shape
        std::vector<std::string> materials;
        std::vector<ModelPart::Collider> colliders;
        std::vector<CollisionShape::Pointer> shapes; ///< one for each collider; null for boxes and capsules
    };
    std::vector<Part> parts; ///< the first is the root
    std::vector<std::string> bones;

    /// Turns a model into what the game loads. Takes seconds for a large one, so the build does it in
    /// advance.
    static BakedModel Finish(const Model& model);

    std::vector<uint8_t> Write() const;
    /// Throws `InvalidData` if it finds the bytes damaged.
    static BakedModel Read(std::span<const uint8_t> bytes);

    const Part* Find(std::string_view name) const;
    /// Makes the root object a copy of the model: adds the objects of its parts, with renderers and
    /// colliders.
    void Build(SceneObject& root) const;

private:
    void BakeColliders();
};
