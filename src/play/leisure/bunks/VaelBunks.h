#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <vector>

/// The beds of a building and the ladders to the higher ones, in its own space. One component for all of
/// them.
class VaelBunks final : public Component {
    COMPONENT(VaelBunks);

public:
    struct Bed {
        Vec3 centre;         ///< of the mattress
        Vec3 head;           ///< the way to the head's end
        Vec3 normal;         ///< out of its open side
        float length, width; ///< metres
    };
    struct Ladder {
        Vec3 foot, top;
        Vec3 normal; ///< towards whoever climbs it
    };
    std::vector<Bed> beds;
    std::vector<Ladder> ladders;
};
