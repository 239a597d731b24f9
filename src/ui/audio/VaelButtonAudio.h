#pragma once
#include "Game.h"
#include "engine/ui/Button.h"
#include "services/audio/VaelSound.h"

/// Plays a button's sounds: one when the pointer or the selection reaches it, one when it is clicked. The
/// screen provides the function that plays them.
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
