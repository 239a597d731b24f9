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
    std::vector<Vec3> path;      ///< points along the hose's centre, in the part's space
    std::vector<float> envelope; ///< how much it may swell at each point of the path, 0 to 1

    /// Gives the hose its own copies of its meshes, which can then swell. A hose without a path stays as it
    /// is.
    void SetUp();
    /// Shows the gulps. `speed` is that of the brushes, 0 to 1. `pumped` must grow by `speed` per second: it
    /// moves the gulps along.
    void Pump(float speed, float pumped);
    void Relax(); ///< gives the hose back its own shape

private:
    struct Skin {
        Ref<MeshRenderer> renderer;
        std::shared_ptr<Mesh> mesh;
        std::vector<Vec3> rest, outwards; ///< each vertex at rest, and the direction in which it swells
        std::vector<float> along;         ///< how far along the hose each vertex is, metres
    };
    void Measure(Skin& skin, const SceneObject& object) const;

    std::vector<Skin> skins;
    float length = 0;
    bool relaxed = true;
};
