#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

class MeshRenderer final : public Renderer {
    COMPONENT(MeshRenderer, Renderer);

public:
    std::shared_ptr<Mesh> mesh;

    MeshRenderer() = default;
    MeshRenderer(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material) : mesh(std::move(mesh)) {
        SetMaterial(std::move(material));
    }

    Bounds LocalBounds() const override { return mesh ? mesh->Box() : Bounds{}; }
};

} // namespace engine
