#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

namespace engine {
class SceneObject;
}

/// Makes a brush of plain shapes, for a tool without a model of its own. As in the models of other cleaning
/// tools, the origin is where the bristles touch the ground. `head` is the width and depth of the brush's
/// head, in metres.
SceneObject& MakePlainBrush(SceneObject& parent, Vec2 head);
