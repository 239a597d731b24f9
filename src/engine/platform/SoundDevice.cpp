#include "engine/platform/SoundDevice.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

#include <SDL.h>
#include <optional>
#include <string_view>

namespace engine {
namespace {

constexpr int BufferFrames = 1024;   // 21 ms: short enough for a click to belong to its button
constexpr double LookAgainAfter = 5; // seconds
constexpr double LongestLook = 2000; // milliseconds

constinit SDL_AudioDeviceID open = 0;
constinit std::optional<double> lookAgain; // after a device was lost, until there is one again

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

/// Whether the system stops reporting devices, as it does with a sound server. It goes on reporting cards,
/// and looking for those would only hold up frames, each for up to a tenth of a second.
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
    Appeared(); // another one may be there already
}

void SoundDevice::Follow() {
    if (!lookAgain || Time::Real() < *lookAgain) return;
    lookAgain = Time::Real() + LookAgainAfter;
    Stopwatch spent;
    // Only with the same driver: another one may take the card from the server that is about to start.
    if (const char* driver = SDL_GetCurrentAudioDriver()) SDL_SetHint(SDL_HINT_AUDIODRIVER, driver);
    // Never once too often: each call also counts down for the events, and in the end no key is heard any
    // more.
    if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) Open();
    // A server that hangs holds up the game for half a minute, so it isn't asked again and again.
    if (spent.Milliseconds() > LongestLook) lookAgain.reset();
}

} // namespace engine
