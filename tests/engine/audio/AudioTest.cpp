#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Finally.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/FileData.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace engine {
namespace {

constexpr float FrameSeconds = 1 / 60.f;

std::shared_ptr<AudioClip> Tone(float seconds, float hertz, float loudness = 0.5f,
                                int rate = AudioMixer::Rate) {
    std::vector<float> samples(size_t(seconds * float(rate)));
    for (size_t i = 0; i < samples.size(); i++)
        samples[i] = loudness * std::sin(2 * Pi * hertz * float(i) / float(rate));
    return AudioClip::FromSamples("Tone", samples, 1, rate);
}

class AudioTest : public testing::Test {
protected:
    void SetUp() override {
        AudioMixer::Reset();
        root = SceneObject::Create("Sounds");
    }
    void TearDown() override {
        root->DestroyNow();
        AudioMixer::Step();
    }

    AudioSource& Source(std::shared_ptr<AudioClip> clip) {
        AudioSource& source = SceneObject::Create("Source", root).Add<AudioSource>();
        source.SetClip(std::move(clip));
        return source;
    }
    AudioListener& Listen() { return SceneObject::Create("Ears", root).Add<AudioListener>(); }

    // Plays frames, 60 per second, and returns all the sound in them.
    std::vector<float> Hear(float seconds) {
        std::vector<float> heard;
        for (int i = 0; i < int(std::lround(seconds * 60)); i++) {
            Time::BeginFrame(FrameSeconds);
            AudioMixer::Step();
            heard.insert(heard.end(), AudioMixer::LastFrame().begin(), AudioMixer::LastFrame().end());
        }
        return heard;
    }

    Ref<SceneObject> root;
};

enum Ear { Left, Right };
float Loudness(const std::vector<float>& heard, Ear ear) {
    double sum = 0;
    for (size_t i = ear; i < heard.size(); i += 2) sum += heard[i] * heard[i];
    return float(std::sqrt(sum * 2 / double(heard.size())));
}
float Peak(const std::vector<float>& heard) {
    float peak = 0;
    for (float sample : heard) peak = std::max(peak, std::abs(sample));
    return peak;
}
// Returns the sharpest bend of the wave: a click bends it more than the tones themselves do.
float Roughness(const std::vector<float>& heard) {
    float most = 0;
    for (size_t i = 4; i < heard.size(); i++)
        most = std::max(most, std::abs(heard[i] - 2 * heard[i - 2] + heard[i - 4]));
    return most;
}

TEST_F(AudioTest, AClipPlaysForItsLengthAndThenStops) {
    AudioSource& source = Source(Tone(0.5f, 440));
    EXPECT_FALSE(source.Playing());
    source.Play();
    EXPECT_TRUE(source.Playing());
    auto heard = Hear(0.25f);
    EXPECT_NEAR(source.Time(), 0.25f, 0.01f);
    EXPECT_NEAR(Loudness(heard, Left), 0.5f / std::sqrt(2.f), 0.01f);
    EXPECT_EQ(Loudness(heard, Left), Loudness(heard, Right));
    Hear(0.3f);
    EXPECT_FALSE(source.Playing());
    EXPECT_EQ(source.Time(), 0);
    EXPECT_EQ(Peak(Hear(0.1f)), 0);
}

TEST_F(AudioTest, PitchAndRateKeepTheToneRight) {
    // A tone of 500 Hz at another sample rate, played an octave higher, crosses zero 2,000 times per second.
    AudioSource& source = Source(Tone(2, 500, 0.5f, 22050));
    source.pitch = 2;
    source.Play();
    Hear(0.1f);
    auto heard = Hear(0.5f);
    int crossings = 0;
    for (size_t i = 2; i < heard.size(); i += 2) crossings += (heard[i] > 0) != (heard[i - 2] > 0);
    EXPECT_NEAR(crossings, 1000, 4);
    EXPECT_NEAR(source.Time(), 1.2f, 0.02f);
}

TEST_F(AudioTest, PausingStopsTimeAndSilenceDoesNot) {
    AudioSource& paused = Source(Tone(2, 300));
    AudioSource& muted = Source(Tone(2, 300));
    AudioSource& looping = Source(Tone(0.1f, 300));
    muted.volume = 0;
    looping.volume = 0;
    looping.loop = true;
    for (AudioSource* source : {&paused, &muted, &looping}) source->Play();
    Hear(0.5f);
    paused.Pause();
    EXPECT_FALSE(paused.Playing());
    Hear(0.25f);
    EXPECT_NEAR(paused.Time(), 0.5f, 0.02f);
    EXPECT_NEAR(muted.Time(), 0.75f, 0.02f);
    EXPECT_TRUE(looping.Playing());
    paused.Resume();
    Hear(0.25f);
    EXPECT_NEAR(paused.Time(), 0.75f, 0.02f);
    EXPECT_GT(Peak(Hear(0.1f)), 0.4f);
}

TEST_F(AudioTest, TheGlobalPauseSparesWhatIgnoresIt) {
    AudioSource& world = Source(Tone(1, 300));
    AudioSource& screen = Source(Tone(1, 300));
    screen.ignoresPause = true;
    world.Play();
    screen.Play();
    AudioMixer::SetPaused(true);
    Hear(0.2f);
    EXPECT_NEAR(world.Time(), 0, 0.01f);
    EXPECT_NEAR(screen.Time(), 0.2f, 0.01f);
}

TEST_F(AudioTest, TimeCanBeSetBeforeAndWhilePlaying) {
    AudioSource& source = Source(Tone(2, 300));
    source.SetTime(1);
    source.Play();
    Hear(0.1f);
    EXPECT_NEAR(source.Time(), 1.1f, 0.01f);
    source.SetTime(0.5f);
    EXPECT_EQ(source.Time(), 0.5f);
    Hear(0.1f);
    EXPECT_NEAR(source.Time(), 0.6f, 0.01f);
    source.SetTime(9);
    Hear(0.05f);
    EXPECT_FALSE(source.Playing());
}

TEST_F(AudioTest, ShotsOverlapAndFollowTheSourcesVolume) {
    AudioSource& source = Source(nullptr);
    source.PlayOnce(Tone(1, 400, 0.2f));
    float one = Loudness(Hear(0.2f), Left);
    source.PlayOnce(Tone(1, 700, 0.2f), 0.5f);
    EXPECT_NEAR(Loudness(Hear(0.2f), Left), one * std::sqrt(1.25f), 0.01f);
    source.volume = 0;
    Hear(0.02f);
    EXPECT_EQ(Peak(Hear(0.1f)), 0);
    EXPECT_TRUE(source.Playing());
    Hear(1);
    EXPECT_FALSE(source.Playing());
    source.PlayOnce(Tone(1, 400), 1, 2); // an octave higher, and over in half the time
    Hear(0.4f);
    EXPECT_TRUE(source.Playing());
    Hear(0.2f);
    EXPECT_FALSE(source.Playing());
}

TEST_F(AudioTest, PlacesAreHeardByDistanceAndSide) {
    AudioSource& source = Source(Tone(60, 400));
    source.positional = true;
    source.fullDistance = 4;
    source.silentDistance = 70;
    source.Play();
    auto at = [&](Vec3 place) {
        source.Object().SetPosition(place);
        Hear(0.05f);
        auto heard = Hear(0.1f);
        return Vec2(Loudness(heard, Left), Loudness(heard, Right));
    };
    EXPECT_EQ(at({0, 0, 1}), Vec2(0)); // there is no listener yet
    AudioListener& ears = Listen();
    Vec2 near = at({0, 0, 2}), half = at({0, 0, 37}), far = at({0, 0, 70}), right = at({3, 0, 0});
    EXPECT_NEAR(near.x, near.y, 0.001f);
    EXPECT_NEAR(half.x, near.x / 2, 0.005f);
    EXPECT_EQ(far, Vec2(0));
    EXPECT_GT(right.y, right.x * 3);
    EXPECT_GT(right.x, 0.02f);
    source.spread = 180;
    Vec2 everywhere = at({3, 0, 0});
    EXPECT_NEAR(everywhere.x, everywhere.y, 0.001f);
    ears.SetEnabled(false);
    EXPECT_EQ(at({0, 0, 2}), Vec2(0));
}

TEST_F(AudioTest, TheLeastImportantFallSilentWhenTooManySound) {
    auto tone = Tone(3, 400, 0.01f);
    for (int i = 0; i < AudioMixer::MostVoices; i++) Source(tone).Play();
    AudioSource& radio = Source(Tone(3, 1000, 0.5f));
    radio.priority = 64;
    radio.volume = 0.005f;
    radio.Play();
    float quietRadio = Loudness(Hear(0.3f), Left);
    radio.priority = 200;
    Hear(0.1f);
    EXPECT_GT(quietRadio, 0);
    EXPECT_GT(radio.Time(), 0.35f); // the silent radio continues
}

TEST_F(AudioTest, NothingClicksWhateverHappensToASource) {
    Listen();
    auto tone = Tone(1.337f, 200); // ends in the middle of a wave
    auto loop = Tone(0.05f, 200);  // ten whole waves
    AudioSource& shots = Source(nullptr);
    AudioSource& music = Source(Tone(7, 150, 0.25f, 44100));
    AudioSource& motor = Source(loop);
    motor.loop = motor.positional = true;
    motor.Play();
    std::vector<float> all;
    for (int step = 0; step < 240; step++) { // 240 steps of a quarter of a second: a minute
        switch (step % 12) {
        case 0:
            music.Play();
            break;
        case 1:
            shots.PlayOnce(tone, 0.5f);
            break;
        case 2:
            music.SetTime(2.345f);
            break;
        case 3:
            music.Pause();
            break;
        case 4:
            music.Resume();
            break;
        case 5:
            music.volume = 0.3f;
            break;
        case 6:
            music.volume = 1;
            break;
        case 7:
            AudioMixer::SetPaused(true);
            break;
        case 8:
            AudioMixer::SetPaused(false);
            break;
        case 9:
            motor.pitch += 0.005f;
            break;
        case 10:
            motor.Object().SetPosition({step % 7 - 3, 0, 1});
            break;
        case 11:
            step % 24 == 11 ? shots.Stop() : music.Stop();
            break;
        }
        auto heard = Hear(0.25f);
        all.insert(all.end(), heard.begin(), heard.end());
    }
    EXPECT_GT(Loudness(all, Left), 0.1f);
    // These tones bend by less than 0.001 from sample to sample; a wave that is cut off bends by up to 0.5.
    EXPECT_LT(Roughness(all), 0.003f);
}

TEST_F(AudioTest, ManyLoudSoundsAreTurnedDownAndNotCutOff) {
    for (int i = 0; i < 8; i++) Source(Tone(2, 100 + 37 * float(i), 0.9f)).Play();
    Hear(0.1f);
    auto heard = Hear(1);
    EXPECT_LT(Peak(heard), 1);
    EXPECT_GT(Loudness(heard, Left), 0.15f);
}

TEST_F(AudioTest, WhatIsNoNumberSpoilsNoOtherSound) {
    Listen();
    Source(Tone(2, 200)).Play();
    AudioSource& broken = Source(Tone(2, 300));
    broken.positional = true;
    broken.Play();
    broken.pitch = NAN;
    broken.SetTime(NAN);
    broken.Object().SetPosition({NAN, 0, 0});
    Hear(0.05f);
    auto heard = Hear(0.2f);
    EXPECT_NEAR(Peak(heard), 0.5f, 0.01f);
    EXPECT_TRUE(std::isfinite(Loudness(heard, Left)));
}

TEST_F(AudioTest, ASpectrumShowsToneAndLoudnessOfOneSource) {
    AudioSource& source = Source(Tone(5, 1500, 0.8f));
    Source(Tone(5, 300, 0.2f)).Play();
    source.volume = 0.5f;
    source.positional = true; // without a listener it is inaudible, but displays still show it
    source.Play();
    std::array<float, 1024> bins;
    source.ReadSpectrum(bins);
    Hear(0.1f);
    source.ReadSpectrum(bins);
    auto strongest = std::max_element(bins.begin(), bins.end());
    EXPECT_EQ(strongest - bins.begin(), 64); // 1,500 Hz, as 1,024 bins cover 24,000 Hz
    EXPECT_NEAR(*strongest, 0.4f, 0.01f);
    EXPECT_LT(bins[13], 0.001f); // the 300 Hz of the other source
    std::array<float, 256> output;
    source.ReadOutput(output);
    EXPECT_NEAR(*std::max_element(output.begin(), output.end()), 0.4f, 0.01f);
}

TEST_F(AudioTest, FiltersLetOnlyTheMiddlePass) {
    auto through = [&](float hertz) {
        AudioSource& source = Source(Tone(1, hertz, 0.5f));
        source.lowest = 300;
        source.highest = 3400;
        source.Play();
        Hear(0.1f);
        float loudness = Loudness(Hear(0.2f), Left) / (0.5f / std::sqrt(2.f));
        source.Stop();
        Hear(0.05f);
        return loudness;
    };
    EXPECT_NEAR(through(1000), 1, 0.02f);
    EXPECT_NEAR(through(300), std::sqrt(0.5f), 0.02f);
    EXPECT_NEAR(through(3400), std::sqrt(0.5f), 0.02f);
    EXPECT_LT(through(75), 0.08f);
    EXPECT_LT(through(13000), 0.08f);
}

TEST_F(AudioTest, AnEndedSourceFadesOutByItself) {
    AudioSource& source = Source(Tone(5, 200));
    source.Play();
    Hear(0.1f);
    source.Object().DestroyNow();
    auto heard = Hear(0.1f);
    EXPECT_LT(Roughness(heard), 0.005f);
    EXPECT_EQ(heard.back(), 0);
}

TEST(AudioClip, ReadsPlainSoundFilesAndRefusesOthers) {
    auto path = std::filesystem::temp_directory_path() / ("clip-" + std::to_string(getpid()) + ".wav");
    auto load = [&](std::string bytes) {
        std::ofstream(path, std::ios::binary) << bytes;
        Finally cleanUp([&] { std::filesystem::remove(path); });
        return AudioClip::FromWav("clip", FileData::Map(path));
    };
    using namespace std::string_literals;
    std::string format = "fmt \x10\0\0\0\x01\0\x02\0\x44\xac\0\0\x10\xb1\x02\0\x04\0\x10\0"s;
    std::string data = "data\x08\0\0\0\x01\0\x02\0\x03\0\xff\xff"s;
    std::string head = "RIFF\0\0\0\0WAVE"s;

    auto clip = load(head + "LIST\x03\0\0\0abc\0"s + format + data);
    EXPECT_EQ(clip->Channels(), 2);
    EXPECT_EQ(clip->Rate(), 44100);
    EXPECT_EQ(clip->Frames(), 2);
    EXPECT_EQ(clip->Samples()[3], -1);

    std::string compressed = format;
    compressed[8] = 2;
    for (auto& bad : {""s, head, head + data, head + compressed + data, head + format,
                      head + format + data.substr(0, 12)}) {
        EXPECT_THROW(load(bad), InvalidData);
    }
}

} // namespace
} // namespace engine
