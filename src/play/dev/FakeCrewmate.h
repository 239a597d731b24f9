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

/// A crewmate whom no other player controls: the code that makes one sets where the crewmate is and what they
/// do, and the game treats them like a real one. Kept by value; the astronaut lives until `Leave`, or until
/// the scene ends.
class FakeCrewmate {
public:
    /// A tool's head: its size and the width of its soft edge in metres, and the share of a cell's full dust
    /// that it removes per second. A `rate` of 0 removes all dust at once.
    struct Head {
        float width = 0, depth = 0, edge = 0.035f, rate = 0;
    };

    FakeCrewmate(VaelWorld& world, uint64_t netId, const std::string& name,
                 const VaelAstronautLook& look = {});

    VaelRemotePlayer* Avatar() const; ///< null once the crewmate has gone
    void Leave();

    /// What the crewmate's computer would send; `Stand` and `Drive` set the place. `Tell` shows it.
    CrewPose pose;
    /// Sets where the crewmate stands: `place` is the ground, and `height` the metres from there to their
    /// feet.
    void Stand(const MoonPlace& place, Vec3 velocity = Vec3(0), float height = 0);
    /// The same for the vehicle that the crewmate drives.
    void Drive(const MoonPlace& place, Vec3 velocity);
    void Tell();

    /// Sweeps with the crewmate's tool from where it last touched the ground to `point`. `right` points along
    /// the tool's width.
    void Sweep(DVec3 point, Vec3 right, const Head& head, PlayerId credit = {});
    void Lift() { touches = false; }

    /// Where somebody near a point would stand: on the ground, or on top of something fixed that stands
    /// there.
    static MoonPlace Ground(const VaelWorld& world, DVec3 near, Vec3 ahead);
    /// A look from the suits, eyes and eye colours that players can choose.
    static VaelAstronautLook Look(int suit, int eyes, int eyeColour);

private:
    Ref<VaelWorld> world;
    Ref<VaelRemotePlayer> avatar;
    Ref<VaelBrushDust> dust;
    uint64_t netId;
    bool touches = false;
    Vec3 contact{0}, contactRight{0}; ///< `point` and `right` of the last stroke
    double sweptAt = 0;               ///< game time of the last stroke
};
