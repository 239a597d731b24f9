#pragma once
#include "Game.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class AudioClip;
}

/// Makes speech from text with VaelSpeech.so, a library beside the program, which may be missing. Used by one
/// worker at a time.
class SpeechPlugin {
public:
    struct Line {
        uint32_t speaker = 0; ///< chooses the voice; the same number gets the same one
        std::string text;
        /// The listener's language, such as "de-DE". It decides how Latin letters are pronounced, since many
        /// languages share them.
        std::string culture;
    };
    /// The spoken line; none if it can't be spoken. The log says why, but only once if `Broken`.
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
    void (*setLanguage)(const char* culture) = nullptr; ///< none if the library lacks it
    int32_t voices = -1;
    bool broken = false;
};
