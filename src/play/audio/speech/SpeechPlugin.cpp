#include "play/audio/speech/SpeechPlugin.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "engine/core/Unicode.h"

#include <dlfcn.h>
#include <vector>

void SpeechPlugin::GiveUp(const std::string& why) {
    broken = true;
    LogWarning("{}", why);
}

bool SpeechPlugin::Load() {
    void* library = dlopen((Application::ProgramFolder() + "/VaelSpeech.so").c_str(), RTLD_NOW | RTLD_LOCAL);
    auto find = [&](auto& entry, const char* name) {
        if (library) entry = reinterpret_cast<std::remove_reference_t<decltype(entry)>>(dlsym(library, name));
        return entry != nullptr;
    };
    if (find(countVoices, "VaelSpeech_VoiceCount") && find(speak, "VaelSpeech_Speak") &&
        find(free, "VaelSpeech_Free")) {
        find(setLanguage, "VaelSpeech_SetLanguage");
        voices = countVoices();
        if (voices <= 0) GiveUp("Text to speech: no voices installed.");
    } else {
        const char* why = dlerror();
        GiveUp(Format("Text to speech unavailable: {}", why ? why : "an entry point is missing"));
    }
    return !broken;
}

std::shared_ptr<AudioClip> SpeechPlugin::Speak(const Line& line) {
    if (broken || (voices < 0 && !Load())) return nullptr;
    std::u16string text;
    ForEachUtf16(line.text, [&](uint16_t unit) { text += char16_t(unit); });
    if (setLanguage) setLanguage(line.culture.c_str());

    int16_t* samples = nullptr;
    int32_t count = 0, hertz = 0;
    int32_t status =
        speak(text.c_str(), int32_t(line.speaker % uint32_t(voices)), 0, &samples, &count, &hertz);
    Finally giveBack([&] {
        if (samples) free(samples);
    });
    if (status != 0 || !samples || count < 1 || hertz < 1) {
        LogWarning("Text to speech failed: 0x{:08X}", uint32_t(status));
        return nullptr;
    }
    std::vector<float> sound(static_cast<size_t>(count));
    for (size_t i = 0; i < sound.size(); i++) sound[i] = float(samples[i]) / 32768;
    return AudioClip::FromSamples("Speech", sound, 1, hertz);
}
