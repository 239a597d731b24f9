#include "engine/scene/Scenes.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneRunner.h"

#include <map>
#include <vector>

namespace engine {
namespace {

struct State {
    std::map<std::string, Scenes::Builder, std::less<>> builders;
    std::vector<std::shared_ptr<SceneLoad>> loads;
    std::string active;
    SceneObject* root = nullptr;
    Event<const std::string&> loaded, unloading, beginning;
};

State& Get() {
    static auto* state = new State;
    return *state;
}

} // namespace

void Scenes::Register(std::string name, Builder build) { Get().builders[std::move(name)] = build; }
const std::string& Scenes::Active() { return Get().active; }
Event<const std::string&>& Scenes::Loaded() { return Get().loaded; }
Event<const std::string&>& Scenes::Unloading() { return Get().unloading; }
Event<const std::string&>& Scenes::Beginning() { return Get().beginning; }

std::shared_ptr<SceneLoad> Scenes::Load(std::string_view name) {
    auto found = Get().builders.find(name);
    if (found == Get().builders.end()) {
        LogError("There is no scene named \"{}\".", name);
        return nullptr;
    }
    auto load = std::make_shared<SceneLoad>();
    load->name = name;
    load->root = &SceneRunner::MakeRoot(load->name, false);
    load->build = found->second(*load);
    Get().loads.push_back(load);
    return load;
}

// Builds a scene by one step, or completely. Meanwhile, objects that are made without a parent go into this
// scene.
void Scenes::Build(SceneLoad& load, bool toTheEnd) {
    SceneObject* before = std::exchange(SceneRunner::CurrentRoot(), load.root);
    try {
        while (load.build.Step() && toTheEnd) {
        }
    } catch (const std::exception& error) {
        load.error = error.what();
        LogError("The scene \"{}\" could not be built: {}", load.name, load.error);
    }
    SceneRunner::CurrentRoot() = before;
    load.built = load.build.Done();
}

void Scenes::Switch(SceneLoad& load) {
    if (SceneObject* old = std::exchange(Get().root, load.root)) {
        Get().unloading(Get().active);
        SceneRunner::End(*old);
    }
    SceneRunner::CurrentRoot() = load.root;
    Get().active = load.name;
    load.done = true;
    Get().beginning(load.name);
    load.root->SetActive(true);
    Get().loaded(Get().active);
}

void Scenes::LoadNow(std::string_view name) {
    auto load = Load(name);
    if (!load) return;
    std::erase(Get().loads, load);
    Build(*load, true);
    if (load->Failed())
        SceneRunner::End(*load->root);
    else
        Switch(*load);
}

void Scenes::Step() {
    auto loads = Get().loads;
    for (auto& load : loads) {
        if (!load->built) Build(*load, false);
        if (load->Failed()) {
            std::erase(Get().loads, load);
            SceneRunner::End(*load->root);
        } else if (load->built && !load->held) {
            std::erase(Get().loads, load);
            Switch(*load);
        }
    }
}

void Scenes::UnloadAll() {
    for (auto& load : std::exchange(Get().loads, {})) SceneRunner::End(*load->root);
    if (SceneObject* old = std::exchange(Get().root, nullptr)) {
        Get().unloading(Get().active);
        SceneRunner::End(*old);
    }
    SceneRunner::CurrentRoot() = &SceneRunner::PersistentRoot();
    {
        SceneRunner::Handling handling; // destroying one object may destroy others
        for (SceneObject* object : SceneRunner::PersistentRoot().Children()) SceneRunner::End(*object);
    }
    Get().active.clear();
    SceneRunner::CloseGaps();
}

} // namespace engine
