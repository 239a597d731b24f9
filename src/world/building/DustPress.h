#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelWorld;

/// Presses flat the dust under newly built machines. A garage covers so much of it that the work is spread
/// over several frames.
class DustPress {
public:
    explicit DustPress(VaelWorld& world) : world(world) {}

    /// Adds a rectangle of ground to press. `position` is its middle, relative to the world's centre; `half`
    /// is half its size in metres.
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
