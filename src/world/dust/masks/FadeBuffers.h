#pragma once
#include "Game.h"

#include "world/dust/masks/VaelCleanMask.h"

/// Keeps buffers of fades that pages no longer need, for reuse: they are large, and every page in which cells
/// begin to fade needs one. May be used from any thread.
struct FadeBuffers {
    using Buffer = std::unique_ptr<VaelCleanMask::FadePage>;

    /// Returns a buffer in which no cell is fading at this game time. It may still hold fades that have
    /// ended.
    static Buffer Take(double now);
    /// Takes back a buffer and leaves the pointer null; ignores one that is null already. `fadeUntil` is the
    /// game time at which the buffer's last fade ends.
    static void Return(Buffer& buffer, double fadeUntil);
};
