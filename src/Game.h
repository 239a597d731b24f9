#pragma once
// Lets the game's code write the engine's names without `engine::`. Most of the game's own names are in no
// namespace.
namespace engine {}
using namespace engine;
