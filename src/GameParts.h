#pragma once
#include "engine/Engine.h"

/// The written order of all components, and the table of the game's static services. `main`, the programs and
/// the tests hand them to the engine.
engine::FrameOrder GameFrameOrder();
std::span<const engine::Service> GameServices();
engine::GameParts GameParts();
