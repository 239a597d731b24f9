#include "engine/core/Application.h"

#include <algorithm>
#include <filesystem>

namespace engine {
namespace {

struct State {
    ApplicationFacts facts;
    bool quitting = false, focused = true;
    std::vector<std::pair<uint64_t, std::function<bool()>>> quitHandlers;
    uint64_t lastHandler = 0;
    Event<> quittingNow;
    Event<bool> focusChanged, paused;
};

State& Get() {
    static auto& state = *new State; // never destroyed: workers may still use it while the program exits
    return state;
}

} // namespace

ApplicationFacts& Application::Facts() { return Get().facts; }

const std::string& Application::ProgramFolder() {
    static const auto& folder =
        *new std::string(std::filesystem::read_symlink("/proc/self/exe").parent_path());
    return folder;
}

void Application::FindAssets() {
    if (!Facts().assetFolder.empty()) return;
    std::filesystem::path folder = ProgramFolder();
    while (!exists(folder / "assets") && folder.has_relative_path()) folder = folder.parent_path();
    Facts().assetFolder = folder / "assets";
}

const std::string* Application::Argument(std::string_view option) {
    auto& arguments = Facts().arguments;
    auto found = std::find(arguments.begin(), arguments.end(), option);
    return found == arguments.end() || found + 1 == arguments.end() ? nullptr : &*(found + 1);
}

bool Application::HasArgument(std::string_view option) {
    auto& arguments = Facts().arguments;
    return std::find(arguments.begin(), arguments.end(), option) != arguments.end();
}

void Application::Quit() {
    auto handlers = Get().quitHandlers;
    for (auto& [id, mayQuit] : handlers) {
        if (!mayQuit()) return;
    }
    Get().quitting = true;
}

bool Application::Quitting() { return Get().quitting; }

EventToken Application::AddQuitHandler(std::function<bool()> mayQuit) {
    Get().quitHandlers.emplace_back(++Get().lastHandler, std::move(mayQuit));
    return {Get().lastHandler};
}

void Application::RemoveQuitHandler(EventToken token) {
    std::erase_if(Get().quitHandlers, [&](auto& handler) { return handler.first == token.id; });
}

Event<>& Application::QuittingNow() { return Get().quittingNow; }
bool Application::Focused() { return Get().focused; }

void Application::SetFocused(bool focused) {
    if (Get().focused == focused) return;
    Get().focused = focused;
    Get().focusChanged(focused);
}

Event<bool>& Application::FocusChanged() { return Get().focusChanged; }
Event<bool>& Application::Paused() { return Get().paused; }

void Application::Reset() {
    State fresh;
    fresh.facts = std::move(Get().facts);
    Get() = std::move(fresh);
}

} // namespace engine
