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
    /// The head that sweeps: metres, and the share of a cell's dust that it takes a second; 0: all at once.
    struct Head {
        float width = 0, depth = 0, edge = 0.035f, rate = 0;
    };

    FakeCrewmate(VaelWorld& world, uint64_t netId, const std::string& name,
                 const VaelAstronautLook& look = {});

    VaelRemotePlayer* Avatar() const; ///< none when they have gone
    void Leave();

    /// Everything that they report, except for the place.
    CrewPose pose;
    /// Puts them there now; `place` is under their feet.
    void Stand(const MoonPlace& place, Vec3 velocity = Vec3(0), float height = 0);
    /// The same for the vehicle that they drive.
    void Drive(const MoonPlace& place, Vec3 velocity);
    void Tell();

    /// Their tool touches the ground there. `right` points along its width.
    void Sweep(DVec3 point, Vec3 right, const Head& head, PlayerId credit = {});
    void Lift() { touches = false; }

    /// Where somebody near a point stands: on the ground, or on what is there.
    static MoonPlace Ground(const VaelWorld& world, DVec3 near, Vec3 ahead);
    /// A look from the suits, eyes and eye colours that players can choose.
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
