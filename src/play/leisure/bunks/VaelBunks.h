#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/walker/WalkerLadder.h"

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
    static constexpr float RungSpacing = 0.38f; ///< metres
    std::vector<Bed> beds;
    std::vector<Ladder> ladders;

    /// How somebody lies on a bed: on their back, seen from its open side.
    struct Lying {
        DVec3 position;
        Quat rotation;
        Vec3 look;
    };
    Lying RestPose(int bed) const;
    DVec3 BedCentre(int bed) const;

    /// The ladder of any bunks into which somebody walks; `way` has length 1.
    static std::optional<LadderLine> LadderBefore(DVec3 position, Vec3 way);
    /// Metres up the nearest ladder; none where there is no ladder within a metre.
    static std::optional<float> LadderHeight(DVec3 position);

    struct Spot {
        DVec3 position; ///< of the middle of whoever stands there
        Vec3 facing;
    };
    /// Where a newcomer stands, beside one of the lowest beds at home: they line up towards the feet. None
    /// while no beds are there.
    static std::optional<Spot> StandBeside(int number);

private:
    LadderLine ClimbLine(const Ladder& ladder) const;
    void OnEnabled() override;
    void OnDisabled() override;
};
