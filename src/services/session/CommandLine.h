#pragma once
#include "Game.h"

#include <string>

/// The options with which the game can be started. `Application::Argument` reads them; the game refuses those
/// that aren't listed here.
class CommandLine {
public:
    /// What `--help` shows of them.
    static std::string Help();
    /// Says in one sentence what is wrong with the options that were given; empty if nothing is.
    static std::string Mistake();
};
