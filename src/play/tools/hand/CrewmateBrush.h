#pragma once
#include "Game.h"
#include "play/tools/hand/GroundHit.h"

class VaelBrushDust;
class VaelRemotePlayer;
class VaelWorld;

/// Players can brush each other's suits: dust flies on both machines, but none is collected. Owned by
/// `VaelBrush`.
class CrewmateBrush {
public:
    /// Tells this machine's player when they are being brushed.
    static void Listen(VaelWorld& world);

    /// The nearest crewmate whom a ray meets, and where.
    static VaelRemotePlayer* Find(DVec3 from, Vec3 direction, float length, GroundHit& hit);

    /// Call this in each frame in which the head is on the crewmate. `right` points along its width.
    void Brush(VaelWorld& world, const VaelRemotePlayer& crewmate, const GroundHit& hit, Vec3 right,
               Vec2 head, VaelBrushDust& dust);

private:
    double nextPuff = 0, nextWord = 0; // game time
};
