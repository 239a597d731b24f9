#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"

#include <string>

/// A copy of a saved world in which benchmarks run, so that the player's own world stays unchanged.
class BenchmarkWorld {
public:
    /// Copies a world's folder and enters the copy, or a new world if the folder doesn't exist. Throws if the
    /// copy can't be made.
    static void Play(const std::string& folder);
    /// Returns to the menu, waits until nothing more is written, and deletes the copy.
    static Routine Leave();
};
