#pragma once
#include "engine/resources/FileData.h"
#include "engine/resources/Template.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// Finds things by path, whether they are made in code or read from a file of `assets/`. Paths have no
/// extension: "Vael/Audio/DefaultAudio". What was found is kept and shared; that something is missing is a
/// normal answer, and kept as well. The caller need only know the type's name. Works from any thread; two
/// that ask for the same thing wait while it is made once, so a worker can prepare what the main thread will
/// need.
class Resources {
public:
    /// The thing of this type at this path, or none.
    template <class T> static std::shared_ptr<T> Load(std::string_view path) {
        return std::static_pointer_cast<T>(LoadAny(TypeId<T>(), path));
    }

    /// Tells how the thing at a path is made when somebody first asks for it. The last one to register wins.
    template <class T> static void Register(std::string path, std::function<std::shared_ptr<T>()> make) {
        RegisterAny(TypeId<T>(), std::move(path), std::move(make));
    }
    /// A model or screen that is built in code: `Load<Template>(path)->Create(parent)`.
    static void RegisterTemplate(std::string path, Template::Builder build);

    /// Tells how files of a type are read, by their extension as ".png". The reader gets the path as the
    /// thing's name; it gives none, or throws `InvalidData`, for a file that is no good.
    template <class T>
    static void RegisterReader(
        std::string extension,
        std::function<std::shared_ptr<T>(std::shared_ptr<const FileData> file, const std::string& path)>
            read) {
        RegisterReaderOfAny(TypeId<T>(), std::move(extension), std::move(read));
    }

    /// Raw bytes or text: the file as it is named, or with ".txt", ".json", ".csv" or ".bytes" added. None
    /// when missing.
    static std::shared_ptr<const FileData> File(std::string_view path);

    /// Lets go of a thing, which ends with its last user. The next `Load` makes it anew.
    template <class T> static void Unload(std::string_view path) { UnloadAny(TypeId<T>(), path); }

    /// Forgets everything found so far, but not how things are made.
    static void UnloadAll();

private:
    using Any = std::shared_ptr<void>;
    template <class T> static const void* TypeId() {
        static char id; // its address tells types apart, also those that are only declared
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
