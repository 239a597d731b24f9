#pragma once
#include "Game.h"

#include "engine/resources/FileData.h"
#include <functional>
#include <string>
#include <vector>

/// Things made in code that take too long to make at every start: models, surfaces, sounds. The build makes them once
/// and leaves them as files beside the program, which maps them. Where it left none, they are made when asked for.
class Bakery {
public:
    using Maker = std::function<std::vector<uint8_t>()>;

    /// `sources` is the folder of `content/` whose code the thing is made by. When that or the kit changes, it is made
    /// again.
    static void Register(std::string path, std::string sources, Maker make);

    /// From any thread.
    static std::shared_ptr<const FileData> Load(const std::string& path);

    /// Makes what has changed since the last time. `objects` is where the compiler left the object files: they tell.
    static void BakeAll(const std::string& folder, const std::string& objects);
};
