#include "engine/platform/SoundDevice.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

#include <SDL.h>
#include <optional>
#include <string_view>

namespace engine {
namespace {

constexpr int BufferFrames = 1024;   // 21 ms: short enough for a button and its click to seem simultaneous
constexpr double LookAgainAfter = 5; // seconds between two looks for a lost device
constexpr double LongestLook = 2000; // milliseconds; after a longer look, `Follow` gives up

constinit SDL_AudioDeviceID open = 0;
constinit std::optional<double> lookAgain; // when `Follow` next looks for a device; none if it needn't

void Draw(void*, Uint8* bytes, int length) {
    AudioMixer::Render({reinterpret_cast<float*>(bytes), length / sizeof(float)});
}

bool Open() {
    SDL_AudioSpec wanted{};
    wanted.freq = AudioMixer::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = BufferFrames;
    wanted.callback = Draw;
    open = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!open) return false;
    lookAgain.reset();
    AudioMixer::SetDevicePlays(true);
    SDL_PauseAudioDevice(open, 0);
    return true;
}

/// Whether the system reports no new devices once the current one is lost. That is so with a sound server.
/// With sound cards alone (ALSA), they are still reported, and looking for them would only delay frames, each
/// by up to a tenth of a second.
bool NoticesEnd() {
    const char* driver = SDL_GetCurrentAudioDriver();
    return !driver || std::string_view(driver) != "alsa";
}

void Close() {
    if (open) SDL_CloseAudioDevice(open);
    open = 0;
    AudioMixer::SetDevicePlays(false);
}

} // namespace

void SoundDevice::Start() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        LogWarning("There is no sound: {}", SDL_GetError());
    else
        Appeared();
}

void SoundDevice::Stop() {
    Close();
    lookAgain.reset();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Appeared() {
    if (!open && !Open()) LogWarning("There is no sound: {}", SDL_GetError());
}

void SoundDevice::Disappeared(unsigned device) {
    if (!open || device != open) return;
    LogWarning("The sound device is gone.");
    Close();
    if (NoticesEnd()) lookAgain = Time::Real() + LookAgainAfter;
    Appeared(); // another device may be there already
}

void SoundDevice::Follow() {
    if (!lookAgain || Time::Real() < *lookAgain) return;
    lookAgain = Time::Real() + LookAgainAfter;
    Stopwatch spent;
    // Keep the same driver: another one might occupy the sound card, which the restarting server needs.
    if (const char* driver = SDL_GetCurrentAudioDriver()) SDL_SetHint(SDL_HINT_AUDIODRIVER, driver);
    // Quit only what was started: each call also counts down the users of SDL's events, and at 0 no key press
    // arrives any more.
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) Open();
    // A server that hangs blocks the game for half a minute, so it isn't tried again.
    if (spent.Milliseconds() > LongestLook) lookAgain.reset();
}

} // namespace engine
