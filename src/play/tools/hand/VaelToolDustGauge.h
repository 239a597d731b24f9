#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Shows how full a tool's own tank is: the part "Dust" of the model, which is made as high as in a full
/// tank, is pressed down to the level. On the model's root.
class VaelToolDustGauge final : public Component {
    COMPONENT(VaelToolDustGauge);

public:
    /// Moves the level to `fraction`, 0 to 1. The first one is shown at once.
    void SetFill(float fraction);
    /// Draws the dust while the game loads, so that its first appearance costs nothing.
    void WarmDraw();

    void LateUpdate();

protected:
    void OnCreated() override;

private:
    void Show(float fraction);

    Ref<SceneObject> dust;
    float target = 0, shown = 0;
    bool settled = false; ///< whether a first level has been set
};
