#pragma once
#include "play/player/look/VaelAstronautEditor.h"
#include "ui/screen/Screen.h"

/// In front of a locker, the player turns round, sees their astronaut from close up and chooses their look.
/// On the player's object.
class VaelLockerLookUI final : public Screen {
    COMPONENT(VaelLockerLookUI, Screen);

public:
    VaelLockerLookUI();

private:
    void OnOpened() override;
    void OnClosed() override;
    void OnDestroyed() override { editor.Flush(); }
    void Build() override;
    void Animate() override { editor.Update(); }

    VaelAstronautEditor editor;
};
