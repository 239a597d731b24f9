#pragma once
#include "Game.h"

#include "world/dust/masks/VaelCleanMask.h"

/// Keeps the buffers of fades that no page needs any more. They are large, and one or two are needed for
/// every few steps of a player. May be used from any thread.
struct FadeBuffers {
    using Buffer = std::unique_ptr<VaelCleanMask::FadePage>;

    /// A buffer in which nothing fades at this game time. What has faded needs no cleaning.
    static Buffer Take(double now);
    /// Takes a buffer back, or none; `fadeUntil` is when its last fade ends.
    static void Return(Buffer& buffer, double fadeUntil);
};
