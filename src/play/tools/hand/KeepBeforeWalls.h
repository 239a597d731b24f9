#pragma once
#include "Game.h"
#include "engine/core/Ref.h"

#include <span>

namespace engine {
class Renderer;
class SceneObject;
} // namespace engine

/// Moves what the player carries in front of the wall that it would stick into. It gets smaller as it gets
/// nearer, so it looks the same. `held` has the place of the eyes, and these parts below it. `use` is 0 for a
/// carried thing, 1 for a tool on the ground, which stays where it is.
void KeepBeforeWalls(SceneObject& held, std::span<const Ref<Renderer>> parts, float use = 0);
