#pragma once
#include "engine/graphics/FrameGatherer.h"

namespace engine {

/// Remembers what is in each shadow map of a lamp, so that a map is kept while nothing in it moves. Maps with
/// anything on bones or under construction in them are never kept.
class KeptLampMaps {
public:
    /// Whether the map in this layer surely still shows what the gatherer found for this view. If not, the
    /// caller draws it.
    bool Shows(int layer, const Mat4& toClip, int view, const FrameGatherer& gathered);
    /// Must be called when the maps have been deleted.
    void Clear() { layers.clear(); }

private:
    struct Caster {
        uint64_t mesh;
        uint32_t revision, shown; // `shown` is the part and the level of detail
        Mat4 toMap;
        bool operator==(const Caster& other) const;
    };
    std::vector<std::vector<Caster>> layers;
    std::vector<Caster> now;
};

} // namespace engine
