#pragma once
#include "Game.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"

#include <bitset>

/// Remembers what the player holds down at a moment, to say when they have let go of all of it. What moves
/// them doesn't count: they may keep walking.
class PressMark {
public:
    void Set();
    /// Once a frame, before others ask.
    void Step();
    /// Nothing of it is down any more, nor was let go in this frame.
    bool Over() const { return (keys.none() && mouse.none() && pad.none()) && !Fresh(); }

    bool Fresh() const { return frame == Time::Frame(); } ///< set in this frame

private:
    std::bitset<size_t(Key::Count)> keys;
    std::bitset<3> mouse;
    std::bitset<size_t(PadButton::Count)> pad;
    uint64_t frame = 0; ///< in which it was set
};
