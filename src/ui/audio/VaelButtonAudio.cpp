#include "ui/audio/VaelButtonAudio.h"
#include "engine/ui/ElementEvents.h"

VaelButtonAudio::VaelButtonAudio() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.Entered, this, &VaelButtonAudio::Enter);
    // If the button is selected because the pointer is over it, `Enter` plays the sound.
    events.Selected.Add([self = Ref<VaelButtonAudio>(this), &events] {
        if (self && !events.Over()) self->Play(VaelSound::UiHover);
    });
}

VaelButtonAudio& VaelButtonAudio::Bind(Button& button, Player player) {
    auto& audio = button.Object().GetOrAdd<VaelButtonAudio>();
    audio.player = std::move(player);
    button.Clicked.Remove(audio.click);
    audio.click = button.Clicked.Add([self = Ref<VaelButtonAudio>(audio)] {
        if (self) self->Play(VaelSound::UiClick);
    });
    return audio;
}

void VaelButtonAudio::Play(VaelSound sound) {
    auto* button = Object().Get<Button>();
    if (!button || !button->Running() || !button->Usable()) return;
    Player call = player; // a copy, because the call may rebuild the button
    if (call) call(sound);
}
