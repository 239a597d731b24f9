#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// Shows in a tool's own tank how full it is: the part "Dust" of its model, which is made for a full tank, is
/// pressed down to its level. On the model's root.
class VaelToolDustGauge final : public Component {
    COMPONENT(VaelToolDustGauge);

public:
    /// 0 to 1. The level moves there; the first one is shown at once.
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
    bool settled = false; ///< a first level was set
};
