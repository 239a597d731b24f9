#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

namespace engine {
class SceneObject;
}

/// Makes a brush of plain shapes, for a tool without a model of its own. Its origin is where the bristles
/// touch the ground, as in all tools; `head` is its width and depth in metres.
SceneObject& MakePlainBrush(SceneObject& parent, Vec2 head);
