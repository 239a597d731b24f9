#pragma once
#include "engine/graphics/DrawOptions.h"
#include "engine/graphics/ShaderValues.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;

/// Draws something in the scene: the base of mesh, skinned, line and particle renderers. All fields may be
/// changed at any time.
class Renderer : public Component {
    COMPONENT(Renderer);

public:
    /// One for each part of the mesh. If there are fewer, the remaining parts share the last one.
    std::vector<std::shared_ptr<Material>> materials;
    DrawOptions options;
    /// Values for this renderer alone, in place of its materials' values.
    ShaderValues values;

    void SetMaterial(std::shared_ptr<Material> material) { materials.assign(1, std::move(material)); }
    Material* MaterialOf(size_t part) const {
        return materials.empty() ? nullptr
                                 : materials[part < materials.size() ? part : materials.size() - 1].get();
    }

    /// Values for one part of the mesh, which take precedence over `values`. They are created at the first
    /// call.
    ShaderValues& PartValues(size_t part);
    const ShaderValues* FindPartValues(size_t part) const;

    /// Hides the renderer and its shadow while at least one of 32 reasons is set. Each part of the game that
    /// hides renderers has a reason of its own, 0 to 31.
    void SetHidden(int reason, bool hidden) {
        hiddenFor = hidden ? hiddenFor | 1u << reason : hiddenFor & ~(1u << reason);
    }
    bool Hidden() const { return hiddenFor != 0; }

    virtual Bounds LocalBounds() const = 0;
    virtual Bounds WorldBounds() const { return LocalBounds().Transformed(Object().WorldMatrix()); }

    /// Whether it was drawn in the last frame, be it only into a shadow map.
    bool Seen() const;

private:
    friend class FrameGatherer;
    uint32_t hiddenFor = 0;
    uint64_t seenInFrame = 0;
    std::vector<std::unique_ptr<ShaderValues>> partValues;
};

} // namespace engine
