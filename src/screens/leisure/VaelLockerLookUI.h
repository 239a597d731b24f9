#pragma once
#include "play/player/look/VaelAstronautEditor.h"
#include "ui/screen/Screen.h"

/// Lets the player change their astronaut's look in front of a locker: the astronaut turns round and is seen
/// from close up. On the player's object.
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
    void ReadKeys() override;

    VaelAstronautEditor editor;
};
