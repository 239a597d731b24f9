#pragma once
#include "Game.h"
#include "play/tools/hand/GroundHit.h"

class VaelBrushDust;
class VaelRemotePlayer;
class VaelWorld;

/// Players can brush each other's suits: dust flies on both computers, but none is collected. Owned by
/// `VaelBrush`.
class CrewmateBrush {
public:
    /// From now on, the player at this computer sees it when a crewmate brushes them.
    static void Listen(VaelWorld& world);

    /// Returns the nearest crewmate on a ray, and sets `hit` to where it meets them; null if there is none.
    static VaelRemotePlayer* Find(DVec3 from, Vec3 direction, float length, GroundHit& hit);

    /// Call this in each frame in which the tool's head touches the crewmate. `right` points along its width;
    /// `head` is its size in metres.
    void Brush(VaelWorld& world, const VaelRemotePlayer& crewmate, const GroundHit& hit, Vec3 right,
               Vec2 head, VaelBrushDust& dust);

private:
    double nextPuff = 0, nextWord = 0; // game times of the next puff and the next message
};
