#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelWorld;
struct WorldChunk;

/// How lying dust looks up close: banks along cleaned edges, the sheet over the ground, flying clumps, boot prints. Owned
/// by the world; main thread only.
class WorldDustView {
public:
    explicit WorldDustView(VaelWorld& world);
    ~WorldDustView();

    /// Builds and shows the banks that are due, or all of them.
    void UpdateBanks(bool all);
    /// Gives the chunk's renderers the mask from which they draw.
    void Bind(WorldChunk& chunk);
    void Release(WorldChunk& chunk);

    /// A sample of dust that a stroke took away, from which clumps fly: where, how thick, and where it was pushed.
    void SampleRemoved(Vec3 position, float thickness, Vec3 push);
    /// The stroke whose samples came is over.
    void ThrowClumps();

private:
    VaelWorld& world;
};
