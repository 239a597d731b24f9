#pragma once
#include "Game.h"
#include "engine/input/Input.h"

#include <bitset>

/// Remembers what the player holds down at a moment, to say when he has let go of all of it. What moves him
/// doesn't count: he may keep walking.
class PressMark {
public:
    void Set();
    /// Once a frame: what he has let go of is over, also when he presses it again.
    void Follow();
    /// Nothing of it was down in this frame. Never in the frame in which it was set.
    bool Over() const;

private:
    std::bitset<size_t(Key::Count)> keys;
    std::bitset<3> mouse;
    std::bitset<size_t(PadButton::Count)> pad;
    uint64_t frame = ~uint64_t(0);
};
