#pragma once
#include "Game.h"
#include "engine/ui/Button.h"
#include "services/audio/VaelSound.h"

/// Gives a button its sounds, played through the screen's own function: one when the pointer or the selection
/// reaches it, one when it is clicked.
class VaelButtonAudio final : public Component {
    COMPONENT(VaelButtonAudio);

public:
    using Player = std::function<void(VaelSound)>;
    /// Binding a button again replaces the previous binding. Listeners added to its clicks afterwards run
    /// after the sound.
    static VaelButtonAudio& Bind(Button& button, Player player);

    VaelButtonAudio();

private:
    void Enter(PointerEvent&) { Play(VaelSound::UiHover); }
    void Play(VaelSound sound);

    Player player;
    EventToken click;
};
