#include "play/audio/VaelMenuAudio.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "services/audio/VaelOneShot.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelUserSettings.h"
#include "ui/kit/UiKit.h"

namespace {
constexpr float FadeRate = 0.5f; // the share of `musicVolume` by which the music fades per second
} // namespace

void VaelMenuAudio::OnCreated() {
    library = VaelOneShot::Library();
    music = Object().Add<AudioSource>();
    ui = Object().Add<AudioSource>();
    music->ignoresPause = ui->ignoresPause = true;
    music->volume = 0;
    music->loop = true;
    if (library && !library->music.empty()) {
        size_t drawn = size_t(random::Range(0, int(library->music.size())));
        loading = VaelMusic::Load(library->music[drawn].name);
    }
    UiKit::Sounds().Add(this, &VaelMenuAudio::Play);
}

void VaelMenuAudio::Update() {
    if (loading.Done()) {
        music->SetClip(std::exchange(loading, {}).Result());
        music->Play();
    }
    const VaelUserSettings& settings = VaelUserSettings::Current();
    // The music fades in once the menu shows, and out when a game starts.
    float target = VaelSession::Covered() ? 0 : musicVolume * settings.musicVolume;
    music->volume = MoveTowards(music->volume, target, FadeRate * musicVolume * Time::UnscaledDelta());
    ui->volume = effectsVolume * settings.effectsVolume;
}

void VaelMenuAudio::Play(VaelSound sound, float gain) {
    auto clip = library ? library->Clip(sound) : nullptr;
    if (clip) ui->PlayOnce(clip, VaelAudioLibrary::Loudness(sound) * Clamp01(gain));
}
