#include "play/audio/VaelMenuAudio.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"
#include "ui/kit/UiKit.h"

namespace {
constexpr float FadeRate = 0.5f; // of the music's loudness, a second
} // namespace

void VaelMenuAudio::OnCreated() {
    library = VaelOneShot::Library();
    music = Object().Add<AudioSource>();
    ui = Object().Add<AudioSource>();
    music->ignoresPause = ui->ignoresPause = true;
    music->volume = 0;
    music->loop = true;
    if (library && !library->music.empty()) {
        music->SetClip(library->music[size_t(random::Range(0, int(library->music.size())))]);
        music->Play();
    }
    UiKit::Sounds().Add(this, &VaelMenuAudio::Play);
}

void VaelMenuAudio::Update() {
    const VaelUserSettings& settings = VaelUserSettings::Current();
    music->volume = MoveTowards(music->volume, musicVolume * settings.musicVolume,
                                FadeRate * musicVolume * Time::UnscaledDelta());
    ui->volume = effectsVolume * settings.effectsVolume;
}

void VaelMenuAudio::Play(VaelSound sound, float gain) {
    auto clip = library ? library->Clip(sound) : nullptr;
    if (clip) ui->PlayOnce(clip, VaelAudioLibrary::Loudness(sound) * Clamp01(gain));
}
