#pragma once
#include "Game.h"
#include "engine/resources/Resources.h"
#include "services/audio/VaelOneShot.h"
#include "services/audio/VaelRadioCatalog.h"

#include <cmath>

/// While it exists, the radio has three tracks: the calm "one" (60 s) and "two" (100 s), and the lively
/// "three" (120 s).
struct TestMusic {
    TestMusic() {
        auto library = std::make_shared<VaelAudioLibrary>();
        library->music = {{"one", 60}, {"two", 100}};
        library->upbeatMusic = {{"three", 120}};
        for (auto* list : {&library->music, &library->upbeatMusic})
            for (const VaelMusic& track : *list) Register(track);
        Use(library);
    }
    ~TestMusic() { Use(nullptr); }
    TestMusic(const TestMusic&) = delete;

private:
    static void Use(std::shared_ptr<VaelAudioLibrary> library) {
        Resources::Register<VaelAudioLibrary>(VaelAudioLibrary::ResourcePath, [=] { return library; });
        VaelOneShot::ResetState();
        VaelRadioCatalog::ResetState();
    }
    static void Register(const VaelMusic& track) { // a hum as long as the track
        Resources::Register<AudioClip>(VaelMusic::PathOf(track.name), [track] {
            constexpr int Rate = 4000;
            std::vector<float> samples(size_t(track.length * Rate));
            for (size_t i = 0; i < samples.size(); i++) samples[i] = 0.5f * std::sin(0.5f * float(i % 1257));
            return AudioClip::FromSamples(track.name, samples, 1, Rate);
        });
    }
};
