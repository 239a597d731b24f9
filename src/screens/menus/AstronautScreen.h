#pragma once
#include "play/player/look/VaelAstronautEditor.h"
#include "ui/frontend/FrontScreen.h"

/// The page on which players choose their astronaut's look. The camera shows the astronaut from close up.
class AstronautScreen final : public FrontScreen {
    COMPONENT(AstronautScreen, FrontScreen);

public:
    AstronautScreen() { edge = VaelSimpleKit::EdgeLook; }

protected:
    void OnOpened() override;
    void OnClosed() override { editor.Flush(); }
    void OnDestroyed() override { editor.Flush(); }
    void Build() override;
    void Animate() override;

private:
    VaelAstronautEditor editor;
};
