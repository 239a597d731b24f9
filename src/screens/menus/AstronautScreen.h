#pragma once
#include "play/player/look/VaelAstronautEditor.h"
#include "ui/frontend/FrontScreen.h"

/// Where the player chooses their astronaut's look, with the astronaut close in front of them.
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
