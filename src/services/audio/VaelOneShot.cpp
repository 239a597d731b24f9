#include "services/audio/VaelOneShot.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/resources/Resources.h"
#include "services/settings/VaelUserSettings.h"

#include <algorithm>
#include <vector>

namespace {

constexpr float FullDistance = 3; // metres within which a sound is at its loudest

struct State {
    std::shared_ptr<VaelAudioLibrary> library;
    std::vector<Ref<AudioSource>> sources; // the least recently used first
};

State& Get() {
    static State state;
    return state;
}

AudioSource& TakeSource() {
    auto& sources = Get().sources;
    std::erase_if(sources, [](AudioSource* source) { return !source; }); // sources of a scene that has ended
    auto taken =
        std::find_if(sources.begin(), sources.end(), [](AudioSource* source) { return !source->Playing(); });
    if (taken == sources.end()) {
        if (sources.size() < VaelOneShot::MaxSources) {
            return *sources.emplace_back(SceneObject::Create("One-shot sound").Add<AudioSource>());
        }
        taken = sources.begin();
    }
    std::rotate(taken, taken + 1, sources.end());
    return *sources.back();
}

} // namespace

std::shared_ptr<VaelAudioLibrary> VaelOneShot::Library() {
    if (!Get().library) Get().library = Resources::Load<VaelAudioLibrary>(VaelAudioLibrary::ResourcePath);
    return Get().library;
}

void VaelOneShot::Play(const std::shared_ptr<AudioClip>& clip, std::optional<DVec3> at, float volume,
                       float pitch, float distance) {
    if (!clip || Time::Scale() <= 0) return;
    AudioSource& source = TakeSource();
    source.Stop();
    source.positional = at.has_value();
    if (at) {
        Configure(source, volume, distance);
        source.Object().SetPosition(*at);
    }
    source.volume = VaelUserSettings::Current().effectsVolume * volume;
    source.pitch = pitch;
    source.SetClip(clip);
    source.Play();
}

void VaelOneShot::Configure(AudioSource& source, float volume, float distance) {
    source.volume = volume;
    source.positional = true;
    source.fullDistance = FullDistance;
    source.silentDistance = distance;
}

void VaelOneShot::Hum(AudioSource& source, bool on) {
    if (on == source.Playing()) return;
    if (!on) return source.Stop();
    if (!source.Clip()) return;
    source.SetTime(random::Range(0.0f, 0.9f * source.Clip()->Length()));
    source.Play();
}

void VaelOneShot::ResetState() { Get() = {}; }
