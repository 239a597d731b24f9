#pragma once
#include "Game.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"

#include <string>
#include <vector>

/// A coffee machine and a bin for mugs.
class VaelKitchen final : public Component {
    COMPONENT(VaelKitchen);

public:
    static constexpr const char* Model = "Vael/Kitchen/Kitchen";
    static constexpr const char* Mug = "Vael/Kitchen/CoffeeMug";

    /// How one part moves: a pose within its parent for each frame.
    struct Track {
        Ref<SceneObject> target;
        std::vector<Vec3> position;
        std::vector<Quat> rotation;
        std::vector<Vec3> scale;
    };
    struct Clip {
        std::string name;
        float fps = 30;
        int frames = 0;
        std::vector<Track> tracks;

        float Seconds() const { return float(frames - 1) / fps; }
    };

    Ref<BoxCollider> coffeeAim, trashAim;
    Ref<SceneObject> mug;
    Clip brew, trash;
};
