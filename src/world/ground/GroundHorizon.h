#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"

#include <vector>

class WorldGround;

/// Leaves out of a camera's picture the chunks of ground behind the curve of this small moon: from where a
/// player stands that is most of them. Owned by the ground.
class GroundHorizon {
public:
    explicit GroundHorizon(WorldGround& ground);
    ~GroundHorizon();
    GroundHorizon(const GroundHorizon&) = delete;

    /// Hides and shows the chunks for an eye, relative to the world's centre.
    void HideFor(Vec3 eye);

private:
    WorldGround& ground;
    EventToken hook;
    std::vector<Vec3> tops; ///< some places of each chunk, as high as its highest point
    Vec3 lastEye{0};
};
