#pragma once
#include "engine/core/Application.h"

/// What only developers may do in a running game. It is off unless the game was started with `--developer`.
class VaelDevTools {
public:
    static bool Enabled() { return engine::Application::HasArgument("--developer"); }
    /// Who flies passes through ground and walls.
    static inline bool Noclip = true;
};
