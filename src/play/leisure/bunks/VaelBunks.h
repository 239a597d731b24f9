#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/player/walker/WalkerLadder.h"

#include <optional>
#include <vector>

/// All beds of a building, and the ladders to the higher ones. The places and directions in `Bed` and
/// `Ladder` are relative to this object.
class VaelBunks final : public Component {
    COMPONENT(VaelBunks);

public:
    struct Bed {
        Vec3 centre;
        Vec3 head;           ///< the direction to the head of the bed
        Vec3 normal;         ///< the direction out of the open side
        float length, width; ///< metres
    };
    struct Ladder {
        Vec3 foot, top;
        Vec3 normal; ///< towards the player who climbs it
    };
    static constexpr float RungSpacing = 0.38f; ///< metres
    std::vector<Bed> beds;
    std::vector<Ladder> ladders;

    /// How a player lies on a bed: on their back. `look` points from them to the camera, which is on the
    /// bed's open side.
    struct Lying {
        DVec3 position;
        Quat rotation;
        Vec3 look;
    };
    Lying RestPose(int bed) const;
    DVec3 BedCentre(int bed) const;

    /// Returns the ladder into which a player at `position` walks, if there is one. `way`, the direction in
    /// which they walk, has the length 1.
    static std::optional<LadderLine> LadderBefore(DVec3 position, Vec3 way);
    /// How many metres a player whose middle is at `position` has climbed up the nearest ladder; none if no
    /// `LadderLine` is within a metre, seen from above.
    static std::optional<float> LadderHeight(DVec3 position);

    struct Spot {
        DVec3 position; ///< of the middle of the player's body
        Vec3 facing;
    };
    /// Where the newcomer with this number, counted from 0, stands: beside one of the lowest beds at home. If
    /// there are more newcomers than such beds, they line up towards the feet of the beds. None while there
    /// are no beds.
    static std::optional<Spot> StandBeside(int number);

private:
    LadderLine ClimbLine(const Ladder& ladder) const;
    void OnEnabled() override;
    void OnDisabled() override;
};
