#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"

#include <string>

/// A copy of a saved world, in which benchmarks play: the player's own stays as it is.
class BenchmarkWorld {
public:
    /// Copies a world's folder and begins a shift there; a new world where there is none. Throws when the
    /// copy can't be made.
    static void Play(const std::string& folder);
    /// Goes back to the menu, where nothing is written any more, and deletes the copy.
    static Routine Leave();
};
