#include "services/audio/VaelMusic.h"
#include "engine/resources/Resources.h"

Task<std::shared_ptr<AudioClip>> VaelMusic::Load(const std::string& name) {
    return RunTask([path = PathOf(name)] {
        auto clip = Resources::Load<AudioClip>(path);
        if (!clip) return clip;
        // Takes the clip's 13 MB or so out of the cache: only the code that plays it keeps them.
        Resources::Unload<AudioClip>(path);
        constexpr int Page = 4096 / sizeof(int16_t); // samples in a page of memory
        const volatile int16_t* samples = clip->Samples();
        // Reading one sample of each page loads the whole clip into memory.
        for (int i = 0; i < clip->Frames() * clip->Channels(); i += Page) (void)samples[i];
        return clip;
    });
}
