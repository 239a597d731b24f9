#include "audio/VaelButtonAudio.h"
#include "audio/VaelPlayerAudio.h"
#include "engine/ui/ElementEvents.h"

VaelButtonAudio::VaelButtonAudio() {
    auto& events = Object().GetOrAdd<ElementEvents>();
    ElementEvents::Listen(events.Entered, this, &VaelButtonAudio::Enter);
    events.Selected.Add([self = Ref<VaelButtonAudio>(this)] {
        if (self) self->Play(VaelSound::UiHover);
    });
}

VaelButtonAudio& VaelButtonAudio::Bind(Button& button, Player player) {
    auto& audio = button.Object().GetOrAdd<VaelButtonAudio>();
    audio.player = std::move(player);
    audio.hub = nullptr;
    button.Clicked.Remove(audio.click);
    audio.click = button.Clicked.Add([self = Ref<VaelButtonAudio>(audio)] {
        if (self) self->Play(VaelSound::UiClick);
    });
    return audio;
}

VaelButtonAudio& VaelButtonAudio::Bind(Button& button, VaelPlayerAudio* hub) {
    VaelButtonAudio& audio = Bind(button, Player());
    audio.hub = hub;
    return audio;
}

void VaelButtonAudio::Play(VaelSound sound) {
    auto* button = Object().Get<Button>();
    if (!button || !button->Running() || !button->Usable()) return;
    if (player) {
        Player call = player; // it may rebuild the button
        call(sound);
        return;
    }
    if (!hub) hub = Object().InParents<VaelPlayerAudio>();
    if (hub) hub->PlayEffect(sound);
}
