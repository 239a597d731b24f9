#include "engine/core/Preferences.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/tasks/Task.h"

#include <nlohmann/json.hpp>

namespace engine {
namespace {

constexpr const char* FileName = "/preferences.json";

struct State {
    std::string folder;
    nlohmann::json values = nlohmann::json::object();
    bool changed = false;
    // Whether saving turns the existing file into the backup. Not if that file was damaged at the start, or
    // missing while there was a backup: the good backup stays.
    bool backsUp = true;
    Task<void> writing = DoneTask(); // the last write that was started; it waits for those before it

    ~State() { writing.Wait(10); } // gives the last save time to reach the disk before the program ends
};

State& Current() {
    static State state;
    return state;
}

bool Load(const std::string& path) {
    if (!files::Exists(path)) return false;
    auto values = nlohmann::json::parse(files::ReadText(path), nullptr, false);
    if (values.is_object()) {
        Current().values = std::move(values);
        return true;
    }
    LogWarning("The preferences in {} are damaged.", path);
    return false;
}

const nlohmann::json* Find(std::string_view key) {
    auto found = Current().values.find(key);
    return found == Current().values.end() ? nullptr : &*found;
}

void Set(std::string_view key, nlohmann::json value) {
    nlohmann::json& stored = Current().values[std::string(key)];
    if (stored == value && stored.type() == value.type()) return;
    stored = std::move(value);
    Current().changed = true;
}

} // namespace

void Preferences::SetFolder(const std::string& folder) {
    ResetState();
    std::string path = folder + FileName, older = path + ".bak";
    if (!Load(path)) {
        Current().backsUp = !files::Exists(path) && !files::Exists(older);
        Load(older);
    }
    Current().folder = folder; // set last: if reading fails, nothing may be saved there
}

int Preferences::GetInt(std::string_view key, int fallback) {
    auto value = Find(key);
    return value && value->is_number_integer() ? value->get<int>() : fallback;
}
float Preferences::GetFloat(std::string_view key, float fallback) {
    auto value = Find(key);
    return value && value->is_number_float() ? value->get<float>() : fallback;
}
std::string Preferences::GetText(std::string_view key, std::string_view fallback) {
    auto value = Find(key);
    return value && value->is_string() ? value->get<std::string>() : std::string(fallback);
}
void Preferences::SetInt(std::string_view key, int value) { Set(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Set(key, value); }
void Preferences::SetText(std::string_view key, std::string_view value) { Set(key, value); }

bool Preferences::Has(std::string_view key) { return Find(key) != nullptr; }

void Preferences::Delete(std::string_view key) {
    if (Current().values.erase(std::string(key)) > 0) Current().changed = true;
}

void Preferences::Save() {
    State& state = Current();
    if ((!state.changed && !state.writing.Failed()) || state.folder.empty()) return;
    state.changed = false;
    auto text = state.values.dump(4, ' ', false, nlohmann::json::error_handler_t::replace);
    // Runs on a worker, because the disk may take longer than a frame.
    state.writing = state.writing.Then(
        [text, folder = state.folder, path = state.folder + FileName,
         existing = state.backsUp ? Existing::BackUp : Existing::Replace](const Task<void>&) {
            try {
                files::CreateFolder(folder);
                files::WriteText(path, text, existing);
            } catch (const FileError& error) {
                LogWarning("{}", error.what());
                throw;
            }
        });
}

void Preferences::ResetState() {
    Current().writing.Wait();
    Current() = State();
}

} // namespace engine
