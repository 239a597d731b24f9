#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// An air-hockey table along x; the left player stands at −x.
class VaelAirHockey final : public Component {
    COMPONENT(VaelAirHockey);

public:
    Ref<SceneObject> puck, malletLeft, malletRight;
    Ref<SceneObject> displayLeft, displayRight; ///< show the score to their +z side
};
