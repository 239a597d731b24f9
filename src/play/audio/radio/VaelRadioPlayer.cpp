#include "play/audio/radio/VaelRadioPlayer.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "play/audio/VaelPlayerAudio.h"
#include "play/audio/radio/VaelRadioStation.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/audio/RadioTimeline.h"
#include "services/audio/VaelMusic.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"
#include "world/audio/WorldRadio.h"

#include <algorithm>

namespace {

constexpr float ChangeFade = 0.35f; // seconds of fading when a player changes something
constexpr float HandOver = 0.75f;   // a track counts as ending this many seconds before its cross-fade
constexpr float Drift = 0.25f;      // seconds by which a voice may differ from the shared clock
constexpr double SeekEvery = 0.5;   // seconds that must pass between corrections
// A radio set is heard at full volume up to `SpeakerFull` metres away, and is silent from `SpeakerRange`
// metres on. Sets that are `SpeakerSearch` metres away or more are ignored.
constexpr float SpeakerFull = 5, SpeakerRange = 30, SpeakerSearch = 60;

constinit Ref<VaelRadioPlayer> local;

bool NearEnd(const AudioSource& source) {
    return source.Clip() && source.Time() >= source.Clip()->Length() - radio::Crossfade - HandOver;
}

} // namespace

VaelRadioPlayer* VaelRadioPlayer::Local() { return local; }

void VaelRadioPlayer::OnCreated() {
    hub = Object().Get<VaelPlayerAudio>();
    for (int i = 0; i < 2; i++) {
        AudioSource& source = SceneObject::Create(i ? "Radio B" : "Radio A", &Object()).Add<AudioSource>();
        source.volume = 0;
        source.priority = 64;
        source.ignoresPause = true;
        source.fullDistance = SpeakerFull;
        source.silentDistance = SpeakerRange;
        source.spread = 110;
        voices[size_t(i)].source = source;
    }
}

void VaelRadioPlayer::OnDisabled() {
    for (Voice& voice : voices) {
        if (voice.source) voice.source->SetClip(nullptr);
        voice = {.source = voice.source};
    }
    current = nullptr;
    if (local == this) local = nullptr;
}

void VaelRadioPlayer::OnDestroyed() {
    for (Voice& voice : voices)
        if (voice.source) voice.source->Object().Destroy();
}

bool VaelRadioPlayer::Playing() const {
    return current && current->source && current->source->Playing() && current->target > 0;
}
std::string VaelRadioPlayer::CurrentTrack() const {
    return current && current->target > 0 ? current->track : "";
}
float VaelRadioPlayer::Time01() const {
    const AudioSource* source = current ? current->source.Get() : nullptr;
    return source && source->Clip() ? source->Time() / std::max(source->Clip()->Length(), 1.0f) : 0;
}
float VaelRadioPlayer::Bass() const { return (spectrum[0] + spectrum[1] + spectrum[2] + spectrum[3]) / 4; }

VaelWorld* VaelRadioPlayer::HeardWorld() const {
    const VaelWalker* walker = Object().Get<VaelWalker>();
    VaelWorld* world = walker ? walker->world.Get() : nullptr;
    return world && hub && hub->OwnsListener() && world->radio.Heard() ? world : nullptr;
}

void VaelRadioPlayer::LateUpdate() {
    if (!voices[0].source || !voices[1].source) return;
    float loudness = 0;
    if (VaelWorld* world = HeardWorld()) {
        local = *this;
        loudness = Play(*world);
    } else {
        if (local == this) local = nullptr;
        FadeOut();
    }
    Mix(loudness);
    Listen();
}

float VaelRadioPlayer::Play(VaelWorld& world) {
    const VaelRadioState& state = world.radio.State();
    moment = world.radio.Now();
    bool near = Place(state.reach);

    Clip clip;
    if (moment.playing) clip = ClipOf(state.queue[size_t(moment.index)].track);
    if (clip) {
        const VaelRadioState::Entry& entry = state.queue[size_t(moment.index)];
        bool same = current && current->uid == entry.uid && current->track == entry.track;
        same ? Follow(clip, moment.position) : Change(entry, clip, moment.position);
        Prepare(state);
    } else {
        FadeOut(); // nothing plays, or the track still loads
    }
    const VaelUserSettings& settings = VaelUserSettings::Current();
    if (settings.radioMuted || !near) return 0;
    return hub->musicVolume * settings.musicVolume * (1 - VaelEnding::Hush());
}

VaelRadioPlayer::Clip VaelRadioPlayer::ClipOf(const std::string& track) {
    Task<Clip>& clip = clips[track];
    if (!clip) clip = VaelMusic::Load(track);
    return clip.Done() && !clip.Failed() ? clip.Result() : nullptr;
}

/// Loads the next track before it has to play. If more than two are loaded by then, keeps only the next and
/// the present one.
void VaelRadioPlayer::Prepare(const VaelRadioState& radio) {
    int next = radio::Next(radio, moment.index, false);
    const std::string& now = radio.queue[size_t(moment.index)].track;
    const std::string& then = next < 0 ? now : radio.queue[size_t(next)].track;
    ClipOf(then);
    if (clips.size() > 2)
        std::erase_if(clips, [&](auto& clip) { return clip.first != now && clip.first != then; });
}

void VaelRadioPlayer::Change(const VaelRadioState::Entry& entry, const Clip& clip, float position) {
    constexpr float JustBegun = 3; // seconds within which a track counts as just begun
    // A track that ends fades out slowly, one that a player skips fades out quickly.
    bool ends = current && NearEnd(*current->source) && position < JustBegun;
    float fade = ends ? radio::Crossfade : ChangeFade;
    Voice& next = Other();
    if (current) current->Fade(0, fade);
    Begin(next, entry, clip, position);
    next.Fade(1, fade);
    current = &next;
}

void VaelRadioPlayer::Begin(Voice& voice, const VaelRadioState::Entry& entry, const Clip& clip,
                            float position) {
    voice.source->Stop();
    voice.source->SetClip(clip);
    voice.uid = entry.uid;
    voice.track = entry.track;
    voice.gain = 0;
    Seek(voice, position);
    voice.source->Play();
}

void VaelRadioPlayer::Seek(Voice& voice, float position) {
    constexpr float BeforeEnd = 0.05f;
    voice.source->SetTime(
        std::clamp(position, 0.0f, std::max(voice.source->Clip()->Length() - BeforeEnd, 0.0f)));
    voice.soughtAt = Time::Unscaled();
}

void VaelRadioPlayer::Follow(const Clip& clip, float position) {
    AudioSource& source = *current->source;
    if (!source.Playing() || current->target <= 0) { // it had stopped, perhaps because the radio was paused
        if (source.Clip() != clip) source.SetClip(clip);
        Seek(*current, position);
        if (!source.Playing()) source.Play();
        current->Fade(1, ChangeFade);
        return;
    }
    if (source.Time() > position + 1 && NearEnd(source)) { // the same entry begins again
        VaelRadioState::Entry again{current->track, "", current->uid};
        current->uid = 0;
        Change(again, clip, position);
        return;
    }
    if (std::abs(source.Time() - position) > Drift && Time::Unscaled() > current->soughtAt + SeekEvery)
        Seek(*current, position);
}

void VaelRadioPlayer::FadeOut() {
    for (Voice& voice : voices)
        if (voice.target > 0) voice.Fade(0, ChangeFade);
}

void VaelRadioPlayer::Mix(float loudness) {
    for (Voice& voice : voices) {
        voice.gain = MoveTowards(voice.gain, voice.target, voice.rate * Time::UnscaledDelta());
        voice.source->volume = voice.gain * loudness;
        if (voice.target > 0 || voice.gain > 0) continue;
        if (&voice == current) {
            if (voice.source->Playing()) voice.source->Pause();
        } else if (voice.source->Clip()) {
            voice.source->SetClip(nullptr);
            voice.track.clear();
            voice.uid = 0;
        }
    }
}

// Puts the sound into the player's helmet, or at the nearest radio set. Returns false if it needs a set and
// none is near.
bool VaelRadioPlayer::Place(VaelRadioReach reach) {
    const VaelRadioStation* nearest = nullptr;
    bool everywhere = reach == VaelRadioReach::Everywhere;
    if (!everywhere) {
        const VaelWalker* walker = Object().Get<VaelWalker>();
        const Camera* camera = walker->viewCamera;
        DVec3 ear = camera ? camera->Object().ExactPosition() : Object().ExactPosition();
        double distance = SpeakerSearch;
        ForEachRunning<VaelRadioStation>([&](const VaelRadioStation& station) {
            double away = Distance(station.Speaker().ExactPosition(), ear);
            if (away < distance) {
                distance = away;
                nearest = &station;
            }
        });
    }
    for (Voice& voice : voices) {
        voice.source->positional = nearest != nullptr;
        if (nearest) voice.source->Object().SetPosition(nearest->Speaker().ExactPosition());
    }
    return everywhere || nearest;
}

void VaelRadioPlayer::Listen() {
    constexpr float Audible = 0.0001f;
    // The lowest band begins at `LowestBand` hertz, and the highest one ends at `HighestBand` times as many.
    constexpr float LowestBand = 40, HighestBand = 400;
    float seconds = Time::UnscaledDelta();
    const AudioSource* source = current ? current->source.Get() : nullptr;
    bool heard = source && source->Playing() && current->gain > 0.01f && source->volume > Audible;
    float unscaled = heard ? 1 / source->volume : 0; // so that displays also move with a quiet radio

    std::array<float, 1024> bins;
    if (heard) {
        std::array<float, 256> wave;
        source->ReadSpectrum(bins);
        source->ReadOutput(wave);
        float sum = 0;
        for (float sample : wave) sum += sample * sample;
        float loud = std::sqrt(sum / float(wave.size())) * unscaled * 1.6f;
        level += Ease(14, seconds) * (Clamp01(loud) - level);
    } else {
        level = MoveTowards(level, 0, 2 * seconds);
    }

    constexpr float BinWidth = AudioMixer::Rate / 2.0f / 1024;
    static const auto Edges = [] {
        std::array<int, Bands + 1> edges;
        for (int i = 0; i <= Bands; i++)
            edges[size_t(i)] = int(LowestBand * std::pow(HighestBand, float(i) / Bands) / BinWidth);
        return edges;
    }();
    for (int i = 0; i < Bands; i++) {
        float value = 0;
        if (heard) {
            int first = std::clamp(Edges[size_t(i)], 1, 1023);
            int last = std::clamp(Edges[size_t(i) + 1], first + 1, 1024);
            float peak = *std::max_element(bins.begin() + first, bins.begin() + last);
            value = Clamp01((20 * std::log10((1 + 0.18f * float(i)) * unscaled * peak + 1e-6f) + 58) / 54);
        }
        float& shown = spectrum[size_t(i)];
        shown = value > shown ? shown + Ease(30, seconds) * (value - shown)
                              : MoveTowards(shown, value, 1.6f * seconds);
    }
}
