#pragma once
// Included first by the game's headers: the engine's names are used as they are, the game's live in no
// namespace.
namespace engine {}
using namespace engine;
