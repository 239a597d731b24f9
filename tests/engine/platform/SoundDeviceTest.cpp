#include "engine/platform/SoundDevice.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

#include <SDL.h>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

namespace engine {
namespace {

void RunFrames(int count) {
    for (int i = 0; i < count; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Time::BeginFrame(0.005);
        AudioMixer::Step();
    }
}

TEST(SoundDevice, SoundsGoOnAtTheirPaceWithAndWithoutADevice) {
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    LogCapture log;
    AudioMixer::Reset();
    SceneObject& root = SceneObject::Create("Sounds");
    AudioSource& source = root.Add<AudioSource>();
    source.SetClip(AudioClip::FromSamples("Long", std::vector<float>(48000 * 60), 1, 48000));
    source.Play();

    SoundDevice::Start();
    RunFrames(1);
    EXPECT_TRUE(AudioMixer::LastFrame().empty()); // the device renders the sound, not the frame
    RunFrames(60);
    float before = source.Time();
    EXPECT_GT(before, 0.1f);

    for (unsigned id = 1; id < 5; id++) SoundDevice::Disappeared(id); // one of these numbers is our device's
    EXPECT_TRUE(log.Contains("The sound device is gone."));
    RunFrames(20);
    EXPECT_GT(source.Time(), before);

    before = source.Time();
    SoundDevice::Stop();
    RunFrames(20);
    EXPECT_GT(source.Time(), before + 0.08f);
    root.DestroyNow();
}

TEST(SoundDevice, SoundReturnsWithItsServer) {
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    Time::UseTestClock();
    LogCapture log;
    AudioMixer::Reset();
    SDL_InitSubSystem(SDL_INIT_EVENTS); // as an open window does
    SoundDevice::Start();
    // As if the sound server had ended: from now on, nothing reports new or missing devices.
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    for (unsigned id = 1; id < 20; id++) SoundDevice::Disappeared(id);
    SoundDevice::Follow();
    RunFrames(1);
    EXPECT_FALSE(AudioMixer::LastFrame().empty());

    SDL_SetHint(SDL_HINT_AUDIODRIVER, "missing");
    for (int i = 0; i < 5; i++) {
        Time::BeginFrame(6);
        SoundDevice::Follow();
    }
    EXPECT_TRUE(SDL_WasInit(SDL_INIT_EVENTS)) << "no key is heard any more";

    SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    Time::BeginFrame(6);
    SoundDevice::Follow();
    AudioMixer::Reset();
    RunFrames(1);
    EXPECT_TRUE(AudioMixer::LastFrame().empty()); // the device renders again
    SoundDevice::Stop();
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
    Time::Reset();
}

TEST(SoundDevice, AMachineWithoutSoundIsNoFailure) {
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "missing");
    LogCapture log;
    SoundDevice::Start();
    EXPECT_EQ(log.Count(LogLevel::Error), 0);
    EXPECT_TRUE(log.Contains("There is no sound"));
    SoundDevice::Appeared();
    SoundDevice::Stop();
    SDL_SetHint(SDL_HINT_AUDIODRIVER, nullptr);
}

} // namespace
} // namespace engine
