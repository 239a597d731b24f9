#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Enlarges an element for a moment, for example when its content has changed. It controls the element's
/// scale.
class VaelWorkshopPop final : public Component {
    COMPONENT(VaelWorkshopPop);

public:
    float size = 1.18f; ///< the scale from which the element shrinks back to its usual size
    void Pop() { t = 0; }
    void Update();

private:
    void OnDisabled() override;

    float t = 1; // how far the element has shrunk back: 0 enlarged, 1 at its usual size
};
