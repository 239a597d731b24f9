#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"

#include <vector>

class WorldGround;

/// Hides the chunks of ground that lie behind the curve of this small moon, before a camera draws them: where
/// a player stands, that is most of them. Owned by the ground.
class GroundHorizon {
public:
    explicit GroundHorizon(WorldGround& ground);
    ~GroundHorizon();
    GroundHorizon(const GroundHorizon&) = delete;

    /// Hides or shows each chunk for a camera at `eye`, relative to the world's centre.
    void HideFor(Vec3 eye);

private:
    WorldGround& ground;
    EventToken hook;
    std::vector<Vec3> tops; ///< points spread over each chunk, all a little higher than its highest ground
    Vec3 lastEye{0};
};
