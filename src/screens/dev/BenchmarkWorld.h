#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"

#include <string>

/// A copy of a saved world to run benchmarks in, so that the player's own stays unchanged.
class BenchmarkWorld {
public:
    /// Copies a world's folder and starts a shift there, or a new world if there is none. Throws if the copy
    /// can't be made.
    static void Play(const std::string& folder);
    /// Returns to the menu, where nothing more is written, and deletes the copy.
    static Routine Leave();
};
