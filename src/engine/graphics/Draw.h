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

/// Draws a part of a mesh in this frame, without a scene object. `matrix` places it in the world; `values`
/// stand in place of the material's; with a camera, only that one shows it.
void DrawMesh(std::shared_ptr<Mesh> mesh, int part, std::shared_ptr<Material> material, const DMat4& matrix,
              const DrawOptions& options = {}, const ShaderValues* values = nullptr,
              const Camera* only = nullptr);

/// Many copies of one thing.
struct Instances {
    std::shared_ptr<Mesh> mesh;
    int part = 0;
    std::shared_ptr<Material> material;
    std::span<const Mat4> matrices; ///< copied at the call, but for those of a list
    DVec3 origin{0};                ///< what the matrices are relative to; near them, or they lose precision
    Bounds bounds; ///< round all of them, relative to the origin: where it isn't in view, none is
    int level = 0; ///< of detail
    // Where the processor draws, for those farther from the eye; metres
    float levelWithin = 0;     ///< beyond, they get simpler with each doubling; 0: they don't
    float shadowWithin = 1e9f; ///< beyond, they throw none
    DrawOptions options;
    std::span<const Colour> colours;             ///< one for each, multiplied in; none: as they are
    std::shared_ptr<const void> owner = nullptr; ///< of a list's matrices and colours
};
void DrawInstances(const Instances& instances);
/// The same list may be drawn in many frames: nothing is copied. Neither it nor what it points at changes.
void DrawInstances(std::shared_ptr<const std::vector<Instances>> list);

} // namespace engine
