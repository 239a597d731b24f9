#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Time.h"

#include <benchmark/benchmark.h>

using namespace engine;

// Mixes a frame of 1/60 s with positional sounds. At most 64 of them are heard, and all of those must be
// resampled. The budget for 64 is half a millisecond.
static void MixAFrame(benchmark::State& state) {
    AudioMixer::Reset();
    SceneObject& root = SceneObject::Create("Sounds");
    root.Add<AudioListener>();
    std::vector<float> noise(44100);
    for (size_t i = 0; i < noise.size(); i++) noise[i] = float(i * 7919 % 1000) / 2000;
    auto clip = AudioClip::FromSamples("Noise", noise, 1, 44100);
    for (int i = 0; i < state.range(0); i++) {
        SceneObject& object = SceneObject::Create("Source", &root);
        object.SetPosition({i % 10, 0, i % 7});
        AudioSource& source = object.Add<AudioSource>();
        source.positional = source.loop = true;
        source.volume = 0.02f;
        source.SetClip(clip);
        source.Play();
    }
    for (auto _ : state) {
        Time::BeginFrame(1 / 60.0);
        AudioMixer::Step();
    }
    root.DestroyNow();
}
BENCHMARK(MixAFrame)->Arg(1)->Arg(64)->Arg(500)->Unit(benchmark::kMicrosecond);
