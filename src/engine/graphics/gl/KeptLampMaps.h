#pragma once
#include "engine/graphics/FrameGatherer.h"

namespace engine {

/// Remembers what stands in each shadow map of a lamp: a map is drawn anew only when something there has
/// moved.
class KeptLampMaps {
public:
    /// Whether the map in this layer still shows what the gatherer found for this view. If not, the caller
    /// draws it.
    bool Shows(int layer, const Mat4& toClip, int view, const FrameGatherer& gathered);
    /// The maps are gone.
    void Clear() { layers.clear(); }

private:
    struct Caster {
        uint64_t mesh;
        uint32_t revision, shown; // which triangles
        Mat4 toMap;
        bool operator==(const Caster& other) const;
    };
    std::vector<std::vector<Caster>> layers;
    std::vector<Caster> now;
};

} // namespace engine
