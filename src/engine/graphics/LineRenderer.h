#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

/// A ribbon through points that turns its flat side to each camera. Texture coordinate x is the distance
/// along it in metres, divided by `tileLength`; y runs across it.
class LineRenderer final : public Renderer {
    COMPONENT(LineRenderer, Renderer);

public:
    std::vector<Vec3> points;
    bool inWorld = true; ///< otherwise the points are in the object's space
    bool closed = false;
    float width = 0.1f; ///< metres
    /// Factors of the width, spread evenly over the points from the first to the last.
    std::vector<float> widths;
    Colour startColour, endColour;
    int capVertices = 0;    ///< steps in which each end is rounded; 0: flat ends
    int cornerVertices = 0; ///< steps in which each corner is rounded; 0: sharp corners
    float tileLength = 1;

    LineRenderer() { options.castShadows = CastShadows::Off; }

    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;

    /// The mesh of the ribbon. All its vertices lie on the points, relative to `Origin`; the shader moves
    /// them apart.
    const std::shared_ptr<Mesh>& ShownMesh();
    DVec3 Origin() const { return inWorld && !points.empty() ? DVec3(points[0]) : DVec3(0); }

private:
    Bounds BoxOfPoints() const;

    std::shared_ptr<Mesh> ribbon;
};

} // namespace engine
