#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/view/DustRandom.h"

#include <array>

class VaelDustFragments;
class VaelWorld;

/// Chooses from all the cells that a stroke cleans those from which clumps fly up. Owned by the world's dust
/// view.
class DustClumps {
public:
    explicit DustClumps(VaelWorld& world) : world(world) {}

    /// A stroke begins at a point in the scene; its head measures `head` metres the short way.
    void Begin(Vec3 point, Vec3 push, float head);
    /// Some cells are about to change from what they show to what remains.
    void Record(int chunk, VaelCleanMask::Run run, const uint8_t* visible, const uint8_t* remaining);
    /// The stroke is over: throws a clump for about every third cell.
    void Throw();

    /// None before the first stroke near the camera.
    const Ref<VaelDustFragments>& Fragments() const { return fragments; }

private:
    struct Sample {
        int chunk, x, y;
    };

    VaelWorld& world;
    Ref<VaelDustFragments> fragments;
    std::array<Sample, 64> samples; ///< every cell has the same chance to be among them
    bool gathering = false;
    int seen = 0;
    DustRandom random{239781};
    float size = 0;
    Vec3 push{0};
};
