#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/ui/Text.h"

/// The word that floats in front of the shop's display and flickers a little. On the display's part of the
/// model, whose forward axis points out of the screen.
class VaelUpgradeHologramTitle final : public Component {
    COMPONENT(VaelUpgradeHologramTitle);

public:
    Vec2 size{3.8f, 1.8f}; ///< metres of the display
    float off = 0.09f;     ///< metres between the word and the display's middle

    void LateUpdate();

protected:
    void OnStart() override;

private:
    void Name();

    Ref<Text> word;
};
