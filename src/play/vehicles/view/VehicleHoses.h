#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <vector>

namespace engine {
class Mesh;
class MeshRenderer;
} // namespace engine

/// A hose through which gulps of dust run while the vehicle sweeps.
struct VehicleHose {
    // The model sets these
    Ref<SceneObject> part;
    std::vector<Vec3> path;      ///< its middle, in the part's frame
    std::vector<float> envelope; ///< how much it may swell at each point of the path

    /// Gives the hose meshes of its own. One without a path stays as it is.
    void SetUp();
    /// `speed` is 0 to 1, `pumped` the seconds for which it has pumped.
    void Pump(float speed, float pumped);
    void Relax(); ///< back in its own shape

private:
    struct Skin {
        Ref<MeshRenderer> renderer;
        std::shared_ptr<Mesh> mesh;
        std::vector<Vec3> rest, outwards; ///< of each vertex; from the hose's middle, as far as it may swell
        std::vector<float> along;         ///< metres from the hose's beginning
    };
    void Measure(Skin& skin, const SceneObject& object) const;

    std::vector<Skin> skins;
    float length = 0;
    bool relaxed = true;
};
