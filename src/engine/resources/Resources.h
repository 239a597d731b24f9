#pragma once
#include "engine/resources/FileData.h"
#include "engine/resources/Template.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// Finds resources by path, whether they are made in code or read from a file in `assets/`. Paths for `Load`
/// have no extension: "Vael/Audio/DefaultAudio". A resource is made at the first request, then kept and
/// shared. A missing resource is no error; that it is missing is remembered, too. The caller needs only a
/// forward declaration of the type. Any thread may request resources: if two want the same one, it is made
/// only once, and the other waits. So a worker can prepare what the main thread will need.
class Resources {
public:
    /// Returns the resource of this type at this path, or null.
    template <class T> static std::shared_ptr<T> Load(std::string_view path) {
        return std::static_pointer_cast<T>(LoadAny(TypeId<T>(), path));
    }

    /// Sets the function that makes the resource at this path when it is first requested. It replaces an
    /// earlier one.
    template <class T> static void Register(std::string path, std::function<std::shared_ptr<T>()> make) {
        RegisterAny(TypeId<T>(), std::move(path), std::move(make));
    }
    /// Registers a model or screen that is built in code. `Load<Template>(path)->Create(parent)` makes a
    /// copy.
    static void RegisterTemplate(std::string path, Template::Builder build);

    /// Sets the function that reads files of this type with this extension, such as ".png". It gets the file
    /// and the resource's path. If the file is invalid, it returns null or throws `InvalidData`.
    template <class T>
    static void RegisterReader(
        std::string extension,
        std::function<std::shared_ptr<T>(std::shared_ptr<const FileData> file, const std::string& path)>
            read) {
        RegisterReaderOfAny(TypeId<T>(), std::move(extension), std::move(read));
    }

    /// Returns a file's bytes or text, or null if it is missing. Tries the path itself, then with ".txt",
    /// ".json", ".csv" and ".bytes" added.
    static std::shared_ptr<const FileData> File(std::string_view path);

    /// Stops keeping a resource, which is destroyed with its last user. The next `Load` makes it anew.
    template <class T> static void Unload(std::string_view path) { UnloadAny(TypeId<T>(), path); }

    /// Stops keeping all resources. The registered functions stay.
    static void UnloadAll();

private:
    using Any = std::shared_ptr<void>;
    template <class T> static const void* TypeId() {
        static char id; // its address identifies the type, even one that is only forward-declared
        return &id;
    }
    static Any LoadAny(const void* type, std::string_view path);
    static void RegisterAny(const void* type, std::string path, std::function<Any()> make);
    static void
    RegisterReaderOfAny(const void* type, std::string extension,
                        std::function<Any(std::shared_ptr<const FileData>, const std::string&)> read);
    static void UnloadAny(const void* type, std::string_view path);
};

} // namespace engine
