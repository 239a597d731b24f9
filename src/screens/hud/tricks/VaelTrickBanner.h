#pragma once
#include "engine/ui/Text.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"

namespace engine {
class Canvas;
}

/// Names a trick in large letters, both during the flight and after the landing, with what it earned. On the
/// player's object.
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
    double since = -99; ///< unscaled time
    float life = 0;
};
