#pragma once
#include "Game.h"
#include "engine/core/Ref.h"

#include <span>

namespace engine {
class Renderer;
class SceneObject;
} // namespace engine

/// Keeps what the player carries from sticking into a wall: moves it nearer to the eyes and makes it smaller,
/// so that it looks the same. `held` is at the eyes, with `parts` below it in the tree. `use` is 0 for a
/// carried thing, 1 for a tool on the ground, which stays where it is.
void KeepBeforeWalls(SceneObject& held, std::span<const Ref<Renderer>> parts, float use = 0);
