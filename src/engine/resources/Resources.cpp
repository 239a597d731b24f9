#include "engine/resources/Resources.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"

#include <map>
#include <mutex>
#include <vector>

namespace engine {
namespace {

using Any = std::shared_ptr<void>;
using Id = std::pair<const void*, std::string>; // type and path

// One resource that was requested. Its lock is held while the resource is made, so that other threads wait
// for it instead of making another.
struct Entry {
    std::recursive_mutex lock;
    bool beingMade = false, made = false;
    Any thing;
};

struct Reader {
    const void* type;
    std::string extension;
    std::function<Any(std::shared_ptr<const FileData>, const std::string&)> read;
};

struct State {
    std::mutex lock; // never held while a resource is made
    std::map<Id, std::shared_ptr<Entry>> entries;
    std::map<Id, std::function<Any()>> makers;
    std::vector<Reader> readers;
};

State& Get() {
    static auto& state = *new State; // never destroyed: workers may still use it while the program exits
    return state;
}

std::shared_ptr<const FileData> Open(const std::string& path) {
    // No path may lead out of the assets' folder, wherever it comes from.
    if (path.empty() || path.front() == '/' || path.find("..") != std::string::npos) return nullptr;
    return FileData::Map(Application::Facts().assetFolder + "/" + path);
}

Any Make(const Id& id) {
    std::function<Any()> maker;
    std::vector<Reader> readers;
    {
        std::lock_guard guard(Get().lock);
        if (auto found = Get().makers.find(id); found != Get().makers.end()) maker = found->second;
        for (Reader& reader : Get().readers) {
            if (reader.type == id.first) readers.push_back(reader);
        }
    }
    if (maker) return maker();
    for (Reader& reader : readers) {
        if (auto file = Open(id.second + reader.extension)) return reader.read(file, id.second);
    }
    return nullptr;
}

} // namespace

Any Resources::LoadAny(const void* type, std::string_view path) {
    Id id(type, path);
    std::shared_ptr<Entry> entry;
    {
        std::lock_guard guard(Get().lock);
        auto& known = Get().entries[id];
        if (!known) known = std::make_shared<Entry>();
        entry = known;
    }
    std::lock_guard guard(entry->lock);
    if (entry->made) return entry->thing;
    if (entry->beingMade) {
        LogError("The resource \"{}\" depends on itself.", path);
        return nullptr;
    }
    entry->beingMade = true;
    try {
        entry->thing = Make(id);
    } catch (const std::exception& error) {
        LogError("The resource \"{}\" can't be used: {}", path, error.what());
    }
    entry->beingMade = false;
    entry->made = true;
    return entry->thing;
}

void Resources::RegisterAny(const void* type, std::string path, std::function<Any()> make) {
    UnloadAny(type, path);
    std::lock_guard guard(Get().lock);
    Get().makers[Id(type, std::move(path))] = std::move(make);
}

void Resources::RegisterTemplate(std::string path, Template::Builder build) {
    std::string name = path.substr(path.rfind('/') + 1);
    Register<Template>(std::move(path),
                       [name, build = std::move(build)] { return std::make_shared<Template>(name, build); });
}

void Resources::RegisterReaderOfAny(
    const void* type, std::string extension,
    std::function<Any(std::shared_ptr<const FileData>, const std::string&)> read) {
    std::lock_guard guard(Get().lock);
    std::erase_if(Get().readers,
                  [&](Reader& reader) { return reader.type == type && reader.extension == extension; });
    Get().readers.push_back({type, std::move(extension), std::move(read)});
}

std::shared_ptr<const FileData> Resources::File(std::string_view path) {
    for (const char* extension : {"", ".txt", ".json", ".csv", ".bytes"}) {
        if (auto file = Open(std::string(path) + extension)) return file;
    }
    return nullptr;
}

void Resources::UnloadAny(const void* type, std::string_view path) {
    std::shared_ptr<Entry> dropped; // destroyed after the lock is released: it may use other resources
    std::lock_guard guard(Get().lock);
    auto found = Get().entries.find(Id(type, path));
    if (found == Get().entries.end()) return;
    dropped = std::move(found->second);
    Get().entries.erase(found);
}

void Resources::UnloadAll() {
    std::map<Id, std::shared_ptr<Entry>> dropped;
    std::lock_guard guard(Get().lock);
    dropped.swap(Get().entries);
}

} // namespace engine
