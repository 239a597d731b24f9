#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Renderer.h"

namespace engine {

/// A ribbon through points that turns its flat side to each camera. Its texture coordinate x runs along it in
/// metres over `tileLength`, y across it.
class LineRenderer final : public Renderer {
    COMPONENT(LineRenderer, Renderer);

public:
    std::vector<Vec3> points;
    bool inWorld = true; ///< else the points are in the object's space
    bool closed = false;
    float width = 0.1f; ///< metres
    /// Factors of the width, spread evenly from the first point to the last.
    std::vector<float> widths;
    Colour startColour, endColour;
    int capVertices = 0;    ///< round ends
    int cornerVertices = 0; ///< round corners
    float tileLength = 1;

    LineRenderer() { options.castShadows = CastShadows::Off; }

    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;

    /// The ribbon, lying flat on its points; the shader spreads it. Its vertices are relative to `Origin`.
    const std::shared_ptr<Mesh>& ShownMesh();
    DVec3 Origin() const { return inWorld && !points.empty() ? DVec3(points[0]) : DVec3(0); }

private:
    Bounds BoxOfPoints() const;

    std::shared_ptr<Mesh> ribbon;
};

} // namespace engine
