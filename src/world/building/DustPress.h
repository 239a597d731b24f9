#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelWorld;

/// Machines press flat the dust that they are put on. A garage covers a lot of it, so that goes on over some
/// frames.
class DustPress {
public:
    explicit DustPress(VaelWorld& world) : world(world) {}

    /// A rectangle that lies on the ground, from the world's centre; `half` is its half size.
    void Add(Vec3 position, Quat rotation, Vec2 half);
    void Step();
    void Clear() { waiting.clear(); }

private:
    struct Stroke {
        Vec3 from, to;
        float width;
    };
    VaelWorld& world;
    std::vector<Stroke> waiting;
};
