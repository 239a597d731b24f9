#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

/// Makes an element jump for a moment when what it shows has changed. It controls the element's scale.
class VaelWorkshopPop final : public Component {
    COMPONENT(VaelWorkshopPop);

public:
    float size = 1.18f; ///< at the start of the jump
    void Pop() { t = 0; }
    void Update();

private:
    void OnDisabled() override;

    float t = 1; // progress back to rest, 0 to 1
};
