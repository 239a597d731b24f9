#pragma once
#include "engine/graphics/DrawOptions.h"
#include "engine/graphics/ShaderValues.h"
#include "engine/maths/Bounds.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Material;

/// What shows itself where its object is: the base of mesh, skinned, line and particle renderers. All fields
/// may be changed at any time.
class Renderer : public Component {
    COMPONENT(Renderer);

public:
    /// One for each part of the mesh; further parts wear the last.
    std::vector<std::shared_ptr<Material>> materials;
    DrawOptions options;
    /// In place of the materials' values, for this renderer alone.
    ShaderValues values;

    void SetMaterial(std::shared_ptr<Material> material) { materials.assign(1, std::move(material)); }
    Material* MaterialOf(size_t part) const {
        return materials.empty() ? nullptr
                                 : materials[part < materials.size() ? part : materials.size() - 1].get();
    }

    /// Values for one part alone, before `values`; made at the first call.
    ShaderValues& PartValues(size_t part);
    const ShaderValues* FindPartValues(size_t part) const;

    /// Draws neither colour nor shadow while any of 32 reasons holds. Each culler has a reason of its own.
    void SetHidden(int reason, bool hidden) {
        hiddenFor = hidden ? hiddenFor | 1u << reason : hiddenFor & ~(1u << reason);
    }
    bool Hidden() const { return hiddenFor != 0; }

    virtual Bounds LocalBounds() const = 0;
    virtual Bounds WorldBounds() const { return LocalBounds().Transformed(Object().WorldMatrix()); }

    /// Whether a camera, or a light for its shadow, had it in view in the last frame.
    bool Seen() const;

private:
    friend class FrameGatherer;
    uint32_t hiddenFor = 0;
    uint64_t seenInFrame = 0;
    std::vector<std::unique_ptr<ShaderValues>> partValues;
};

} // namespace engine
