#pragma once
#include "engine/ui/Text.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"

namespace engine {
class Canvas;
}

/// Names the player's vehicle tricks in large letters: in the air, and again after a good landing, with what
/// they earned. After a bad one, it shows "WIPEOUT!". On the player's object.
class VaelTrickBanner final : public Component {
    COMPONENT(VaelTrickBanner);

public:
    void LateUpdate();

protected:
    void OnStart() override;

private:
    void Show(const VaelTrickEffects::Banner& banner);
    static void Pop(Text& line, float age, float fade, float phase);

    Ref<Canvas> canvas;
    Ref<Text> words, money;
    double since = -99; ///< when the banner appeared, in unscaled time
    float life = 0;
};
