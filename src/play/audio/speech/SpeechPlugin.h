#pragma once
#include "Game.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class AudioClip;
}

/// Makes speech from text, with a library of its own beside the program, which may be missing. Used by one
/// worker at a time.
class SpeechPlugin {
public:
    struct Line {
        uint32_t speaker = 0; ///< a number of the speaker's own, which chooses their voice
        std::string text;
        std::string culture; ///< the listener's language, as "de-DE", for letters that many languages share
    };
    /// The spoken line; none when it can't be said, which is logged.
    std::shared_ptr<engine::AudioClip> Speak(const Line& line);
    /// Whether it has failed for good: no line will ever be spoken.
    bool Broken() const { return broken; }

private:
    bool Load();
    void GiveUp(const std::string& why);

    int32_t (*countVoices)() = nullptr;
    int32_t (*speak)(const char16_t* text, int32_t voice, int32_t rate, int16_t** samples, int32_t* count,
                     int32_t* hertz) = nullptr;
    void (*free)(int16_t* samples) = nullptr;
    void (*setLanguage)(const char* culture) = nullptr; ///< may be missing
    int32_t voices = -1;
    bool broken = false;
};
