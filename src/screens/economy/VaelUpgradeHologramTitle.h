#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/ui/Text.h"

/// The word UPGRADES, which floats in front of the upgrade shop's display and flickers a little. It sits on
/// the display's part of the model, whose forward axis points out of the display.
class VaelUpgradeHologramTitle final : public Component {
    COMPONENT(VaelUpgradeHologramTitle);

public:
    Vec2 size{3.8f, 1.8f}; ///< of the display, in metres
    float off = 0.09f;     ///< metres between the word and the display's middle

    void LateUpdate();

protected:
    void OnStart() override;

private:
    void Name();

    Ref<Text> word;
};
