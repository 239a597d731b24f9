#include "engine/platform/SoundDevice.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Log.h"

#include <SDL.h>

namespace engine {
namespace {

constexpr int BufferFrames = 1024; // 21 ms: short enough for a click to belong to its button

constinit SDL_AudioDeviceID open = 0;

void Draw(void*, Uint8* bytes, int length) {
    AudioMixer::Render({reinterpret_cast<float*>(bytes), length / sizeof(float)});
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
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundDevice::Appeared() {
    if (open) return;
    SDL_AudioSpec wanted{};
    wanted.freq = AudioMixer::Rate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = BufferFrames;
    wanted.callback = Draw;
    open = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!open) {
        LogWarning("There is no sound: {}", SDL_GetError());
        return;
    }
    AudioMixer::SetDevicePlays(true);
    SDL_PauseAudioDevice(open, 0);
}

void SoundDevice::Disappeared(unsigned device) {
    if (!open || device != open) return;
    LogWarning("The sound device is gone.");
    Close();
    Appeared(); // another one may be there already
}

} // namespace engine
