#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"

/// Shows how much dust a packager holds. On its model.
class VaelPackagerView final : public Component {
    COMPONENT(VaelPackagerView);

public:
    // The model sets these
    Ref<SceneObject> storeDust;    ///< the heap, in its place when the store is full
    float storeFullHeight = 0.94f; ///< metres that it sinks until the store is empty
    Ref<MeshRenderer> storeGauge;
    std::vector<std::shared_ptr<Mesh>> storeGaugeLevels; ///< from empty to full
};
