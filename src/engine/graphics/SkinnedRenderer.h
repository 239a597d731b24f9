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
    /// For each bone, from the mesh to the bone in the pose in which the mesh was made.
    std::vector<Mat4> bindPoses;

    /// Takes bones that are now in the pose in which the mesh was made. Set the mesh first.
    void Bind(std::vector<Ref<SceneObject>> to);

    /// The weight of one of the mesh's shapes, 0 to 100.
    void SetShape(int shape, float weight);
    void SetShape(std::string_view shape, float weight);
    float Shape(std::string_view shape) const;
    /// The mesh with its weighted shapes blended in.
    const std::shared_ptr<Mesh>& ShownMesh();

    /// Round the bones as they are now.
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;

private:
    int FindShape(std::string_view shape) const;
    std::vector<float> reaches;      ///< how far from each bone the vertices are that follow it
    std::vector<float> shapeWeights; // as many as the mesh has shapes, once one was set
    std::vector<float> blendedWeights;
    std::shared_ptr<Mesh> blended, blendedFrom;
};

} // namespace engine
