#pragma once
#include "Game.h"
#include "audio/VaelSound.h"
#include "engine/ui/Button.h"

class VaelPlayerAudio;

/// Sounds a button: one sound when the pointer or the selection comes to it, one when it is clicked. Through
/// the screen's own way of playing sounds, or through the player's hub above the button.
class VaelButtonAudio final : public Component {
    COMPONENT(VaelButtonAudio);

public:
    using Player = std::function<void(VaelSound)>;
    /// Binding a button again replaces what was bound. What listens to its clicks afterwards comes after the
    /// sound.
    static VaelButtonAudio& Bind(Button& button, Player player);
    static VaelButtonAudio& Bind(Button& button, VaelPlayerAudio* hub);

    VaelButtonAudio();

private:
    void Enter(PointerEvent&) { Play(VaelSound::UiHover); }
    void Play(VaelSound sound);

    Player player;
    Ref<VaelPlayerAudio> hub;
    EventToken click;
};
