#pragma once
#include "Game.h"
#include "engine/ui/Button.h"
#include "services/audio/VaelSound.h"

/// Sounds a button: one sound when the pointer or the selection comes to it, one when it is clicked, through
/// the screen's own way of playing sounds.
class VaelButtonAudio final : public Component {
    COMPONENT(VaelButtonAudio);

public:
    using Player = std::function<void(VaelSound)>;
    /// Binding a button again replaces what was bound. What listens to its clicks afterwards comes after the
    /// sound.
    static VaelButtonAudio& Bind(Button& button, Player player);

    VaelButtonAudio();

private:
    void Enter(PointerEvent&) { Play(VaelSound::UiHover); }
    void Play(VaelSound sound);

    Player player;
    EventToken click;
};
