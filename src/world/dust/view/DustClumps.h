#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/view/DustRandom.h"

#include <array>

class VaelDustFragments;
class VaelWorld;

/// Throws up clumps of dust from some of the cells that a stroke cleans. Owned by the world's dust view.
class DustClumps {
public:
    explicit DustClumps(VaelWorld& world) : world(world) {}

    /// Call this before a stroke is swept, or it throws no clumps. `point` is the stroke's middle in the
    /// scene, `head` is the shorter side of the tool's head in metres.
    void Begin(Vec3 point, Vec3 push, float head);
    /// Notes the cells of a run that are about to turn from mostly dusty to mostly clean.
    void Record(int chunk, VaelCleanMask::Run run, const uint8_t* visible, const uint8_t* remaining);
    /// Ends the stroke, and throws a clump for about every third cell that was noted, but at most 64.
    void Throw();

    /// Null before the first stroke near the camera.
    const Ref<VaelDustFragments>& Fragments() const { return fragments; }

private:
    struct Sample {
        int chunk, x, y;
    };

    VaelWorld& world;
    Ref<VaelDustFragments> fragments;
    std::array<Sample, 64> samples; ///< chosen at random from the cells that were noted
    bool gathering = false;
    int seen = 0;
    DustRandom random{239781};
    float size = 0;
    Vec3 push{0};
};
