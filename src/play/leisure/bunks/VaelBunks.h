#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <optional>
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

    struct Spot {
        DVec3 position; ///< of the middle of whoever stands there
        Vec3 facing;
    };
    /// Where a newcomer stands, beside one of the lowest beds at home: they line up towards the feet. None
    /// while no beds are there.
    static std::optional<Spot> StandBeside(int number);

private:
    void OnEnabled() override;
    void OnDisabled() override;
};
