#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"

/// What the machines and panels of the power grid have in common: they show what the world's production
/// does. Each lamp, gauge and glass is a renderer of its own, since one value at a time is written to it.
class VaelProductionView : public Component {
    COMPONENT(VaelProductionView);
};
