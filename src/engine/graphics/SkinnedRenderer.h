#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

/// Shows a mesh whose vertices follow bones, which are plain scene objects.
class SkinnedRenderer final : public Renderer {
    COMPONENT(SkinnedRenderer, Renderer);

public:
    std::shared_ptr<Mesh> mesh;
    std::vector<Ref<SceneObject>> bones;
    /// For each bone, the matrix from the mesh to the bone, in the pose in which the mesh was made.
    std::vector<Mat4> bindPoses;

    /// Makes the mesh follow these bones. They must now be in the pose in which the mesh was made. Set `mesh`
    /// first.
    void Bind(std::vector<Ref<SceneObject>> to);

    /// Sets how much one of the mesh's shapes is blended in, 0 to 100.
    void SetShape(int shape, float weight);
    void SetShape(std::string_view shape, float weight);
    float Shape(std::string_view shape) const;
    /// The mesh with its weighted shapes blended in.
    const std::shared_ptr<Mesh>& ShownMesh();

    /// A box that contains the mesh as the bones place it now.
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;

private:
    int FindShape(std::string_view shape) const;
    std::vector<float> reaches;      ///< for each bone, the distance of the farthest vertex that follows it
    std::vector<float> shapeWeights; // one for each of the mesh's shapes; empty until one is set
    std::vector<float> blendedWeights;
    std::shared_ptr<Mesh> blended, blendedFrom;
};

} // namespace engine
