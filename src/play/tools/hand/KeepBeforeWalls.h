#pragma once
#include "Game.h"
#include "engine/core/Ref.h"

#include <span>

namespace engine {
class Renderer;
class SceneObject;
} // namespace engine

/// Brings what the player carries before the wall in which it would stand: so much nearer and smaller, it
/// looks the same. `held` has the place of the eyes, and these parts below it. `use` is 0 for a carried
/// thing, 1 for a tool on the ground, which stays where it is.
void KeepBeforeWalls(SceneObject& held, std::span<const Ref<Renderer>> parts, float use = 0);
