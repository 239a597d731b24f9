#pragma once
#include "Game.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"

#include <bitset>

/// Remembers what the player is holding down at a moment, and says when they have let go of all of it. Keys
/// for walking don't count, because the player may keep walking, nor do buttons of mouse and pad that went
/// down earlier, because they may keep sweeping.
class PressMark {
public:
    void Set();
    /// Call this once a frame, before other code asks.
    void Step();
    /// Whether everything remembered by `Set` was let go before this frame.
    bool Over() const { return (keys.none() && mouse.none() && pad.none()) && !Fresh(); }

    bool Fresh() const { return frame == Time::Frame(); } ///< whether `Set` was called in this frame

private:
    std::bitset<size_t(Key::Count)> keys;
    std::bitset<3> mouse;
    std::bitset<size_t(PadButton::Count)> pad;
    uint64_t frame = 0; ///< number of the frame in which `Set` was called
};
