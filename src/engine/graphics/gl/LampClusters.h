#pragma once
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/gl/GlFrameData.h"

#include <vector>

namespace engine {

class Camera;
class Light;

/// The lamps of a view, sorted into cells of its volume, so that a pixel looks only at those that can reach
/// it.
class LampClusters {
public:
    static constexpr uint32_t Across = 16, High = 9, Deep = 24;

    /// Finds the lamps that reach into the view.
    void Gather(const Camera& camera);

    LampData worn; ///< the lamp at the player's eye, where the processor draws: it isn't among the others
    std::vector<LampData> lamps;
    /// The spots that throw shadows, the most important first.
    struct Shadow {
        Mat4 toClip, toShadow; ///< from positions relative to the eye, with reversed depth
        FrameGatherer::Volume volume;
    };
    static constexpr size_t MostShadows = 4;
    std::vector<Shadow> shadows;
    std::vector<glm::uvec2> cells; ///< first of `inCells`, and how many
    std::vector<uint32_t> inCells;
    float depthScale = 0, depthOffset = 0; ///< slice = log2(depth) · scale + offset

private:
    struct Ball {
        Vec3 centre; // on the camera's axes
        float radius;
    };
    void AddShadow(const Light& light, Vec3 position, LampData& data);
    void Sort(const Camera& camera, const std::vector<Ball>& balls);
};

} // namespace engine
