#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// A disc of a powered tool: it turns as long as the tool's battery lasts.
class VaelPrototypeRotor final : public Component {
    COMPONENT(VaelPrototypeRotor);

public:
    void Update();
};
