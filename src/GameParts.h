#pragma once
#include "engine/Engine.h"

/// Returns the order in which the game's components update.
engine::FrameOrder GameFrameOrder();
/// Returns the table of the game's static services.
std::span<const engine::Service> GameServices();
/// Returns all that the engine needs to know about the game; `main` and other programs start the engine with
/// it.
engine::GameParts GameParts();
