#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// A disc of a powered tool. It turns while a tool is on trial, unless the battery is quite empty.
class VaelPrototypeRotor final : public Component {
    COMPONENT(VaelPrototypeRotor);

public:
    void Update();
};
