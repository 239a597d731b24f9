#include "services/audio/VaelMusic.h"
#include "engine/resources/Resources.h"

Task<std::shared_ptr<AudioClip>> VaelMusic::Load(const std::string& name) {
    return RunTask([path = PathOf(name)] {
        auto clip = Resources::Load<AudioClip>(path);
        if (!clip) return clip;
        Resources::Unload<AudioClip>(path);          // 13 MB, held only by those who play it
        constexpr int Page = 4096 / sizeof(int16_t); // samples
        const volatile int16_t* samples = clip->Samples();
        for (int i = 0; i < clip->Frames() * clip->Channels(); i += Page) (void)samples[i];
        return clip;
    });
}
