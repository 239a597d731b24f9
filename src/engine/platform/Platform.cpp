#include "engine/platform/Platform.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/platform/Window.h"

#include <SDL.h>
#include <fstream>

namespace engine {
namespace {

std::string ProcessorName() {
    std::ifstream facts("/proc/cpuinfo");
    for (std::string line; std::getline(facts, line);) {
        if (line.starts_with("model name")) return line.substr(line.find(':') + 2);
    }
    return "";
}

std::string SystemLanguage() {
    SDL_Locale* locales = SDL_GetPreferredLocales();
    std::string language = "en";
    if (locales && locales->language) {
        language = locales->language;
        if (locales->country) language += std::string("-") + locales->country;
    }
    SDL_free(locales);
    return language;
}

std::string& OwnClipboard() {
    static std::string text;
    return text;
}

} // namespace

void Platform::FillFacts(int argumentCount, char** arguments) {
    ApplicationFacts& facts = Application::Facts();
    facts.arguments.assign(arguments + 1, arguments + argumentCount);
    facts.systemLanguage = SystemLanguage();
    facts.processorName = ProcessorName();
    facts.processorCount = SDL_GetCPUCount();
    facts.systemMemoryMegabytes = SDL_GetSystemRAM();
}

std::string Platform::Clipboard() {
    if (!Window::IsOpen()) return OwnClipboard();
    char* text = SDL_GetClipboardText();
    std::string result = text ? text : "";
    SDL_free(text);
    return result;
}

void Platform::SetClipboard(const std::string& text) {
    if (!Window::IsOpen())
        OwnClipboard() = text;
    else if (SDL_SetClipboardText(text.c_str()) != 0)
        LogWarning("The clipboard can't be used: {}", SDL_GetError());
}

char Platform::PrintedLetter(char english) {
    if (!Window::IsOpen() || english < 'A' || english > 'Z') return english;
    SDL_Keycode key = SDL_GetKeyFromScancode(SDL_Scancode(SDL_SCANCODE_A + english - 'A'));
    return key >= 'a' && key <= 'z' ? char(key - 'a' + 'A') : english;
}

bool Platform::OpenAddress(const std::string& address) {
    // With any other address, the system might start a program or open a file.
    if (!address.starts_with("https://") && !address.starts_with("http://") &&
        !address.starts_with("mailto:"))
        return false;
    LogInfo("Opening {}", address);
    return !Window::IsOpen() || SDL_OpenURL(address.c_str()) == 0;
}

void Platform::ShowError(const std::string& sentence) {
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, Application::Facts().product.c_str(), sentence.c_str(),
                             nullptr);
}

} // namespace engine
