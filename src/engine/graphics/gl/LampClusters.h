#pragma once
#include "engine/graphics/gl/GlFrameData.h"

#include <vector>

namespace engine {

class Camera;

/// The lamps of a view, sorted into cells of its volume, so that a pixel looks only at those that can reach it.
class LampClusters {
public:
    static constexpr uint32_t Across = 16, High = 9, Deep = 24;

    /// Finds the lamps that reach into the view.
    void Gather(const Camera& camera);

    std::vector<LampData> lamps;
    std::vector<glm::uvec2> cells; ///< first of `inCells`, and how many
    std::vector<uint32_t> inCells;
    float depthScale = 0, depthOffset = 0; ///< slice = log2(depth) · scale + offset

private:
    struct Ball {
        Vec3 centre; // on the camera's axes
        float radius;
    };
    void Sort(const Camera& camera, const std::vector<Ball>& balls);
};

} // namespace engine
