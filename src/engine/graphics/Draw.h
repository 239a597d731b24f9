#pragma once
#include "engine/graphics/DrawOptions.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/ShaderValues.h"

#include <memory>
#include <span>
#include <vector>

namespace engine {

class Camera;
class Material;

/// Draws a part of a mesh in this frame, without a scene object. `matrix` places it in the world, and
/// `values` replace those of the material. If `only` is given, no other camera shows it.
void DrawMesh(std::shared_ptr<Mesh> mesh, int part, std::shared_ptr<Material> material, const DMat4& matrix,
              const DrawOptions& options = {}, const ShaderValues* values = nullptr,
              const Camera* only = nullptr);

/// Many copies of one thing.
struct Instances {
    std::shared_ptr<Mesh> mesh;
    int part = 0;
    std::shared_ptr<Material> material;
    std::span<const Mat4> matrices; ///< copied by `DrawInstances`, unless it is given a whole list
    /// What the matrices are relative to. It must be near the copies, or their places lose precision.
    DVec3 origin{0};
    /// A box round all copies, relative to the origin. If it is out of view, none of them is shown.
    Bounds bounds;
    int level = 0; ///< level of detail; 0 is the finest
    /// With software rendering: metres from the eye beyond which copies get simpler, once more with each
    /// doubling of the distance; 0: they don't.
    float levelWithin = 0;
    /// With software rendering: metres from the eye beyond which copies cast no shadow.
    float shadowWithin = 1e9f;
    DrawOptions options;
    std::span<const Colour> colours;             ///< a tint for each copy; may be empty
    std::shared_ptr<const void> owner = nullptr; ///< keeps the matrices and colours of a list alive
};
void DrawInstances(const Instances& instances);
/// Draws a list without copying it, so the same one may serve for many frames. Neither it nor what it points
/// to may change.
void DrawInstances(std::shared_ptr<const std::vector<Instances>> list);

} // namespace engine
