#pragma once
#include "Game.h"
#include "play/crew/CrewPose.h"
#include "play/player/look/VaelAstronautLook.h"
#include "rules/places/MoonPlace.h"
#include "services/crew/PlayerId.h"

#include <cstdint>
#include <string>

class VaelBrushDust;
class VaelRemotePlayer;
class VaelWorld;

/// A crewmate whom no other machine plays: whoever made them says where they are and what they do, and the
/// game sees no difference. Kept by value; the astronaut lives until `Leave`, or until the scene ends.
class FakeCrewmate {
public:
    /// What sweeps: metres, and the share of a cell's dust that it takes a second; 0: all at once.
    struct Head {
        float width = 0, depth = 0, edge = 0.035f, rate = 0;
    };

    FakeCrewmate(VaelWorld& world, uint64_t netId, const std::string& name,
                 const VaelAstronautLook& look = {});

    VaelRemotePlayer* Avatar() const; ///< none when they have gone
    void Leave();

    /// All that they tell of themselves but for the place.
    CrewPose pose;
    /// They are there now; `place` is under their feet.
    void Stand(const MoonPlace& place, Vec3 velocity = Vec3(0), float height = 0);
    /// The same for the vehicle that they drive.
    void Drive(const MoonPlace& place, Vec3 velocity);
    void Tell();

    /// Their tool touches the ground there. `right` points along its width.
    void Sweep(DVec3 point, Vec3 right, const Head& head, PlayerId credit = {});
    void Lift() { touches = false; }

    /// Where somebody stands who is near a point: on the ground, or on what stands there.
    static MoonPlace Ground(const VaelWorld& world, DVec3 near, Vec3 ahead);
    /// Of those to choose from.
    static VaelAstronautLook Look(int suit, int eyes, int eyeColour);

private:
    Ref<VaelWorld> world;
    Ref<VaelRemotePlayer> avatar;
    Ref<VaelBrushDust> dust;
    uint64_t netId;
    bool touches = false;
    Vec3 contact{0}, contactRight{0}; ///< where the last stroke ended
    double sweptAt = 0;               ///< game time
};
