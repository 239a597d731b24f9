#pragma once
#include "Game.h"

#include "engine/resources/FileData.h"
#include <functional>
#include <string>
#include <vector>

/// Things made in code that take too long to make at every start: models, surfaces, sounds. The build makes
/// them once and leaves them as files beside the program, which maps them into memory. Whatever has no file
/// is made when it is first loaded.
class Bakery {
public:
    using Maker = std::function<std::vector<uint8_t>()>;

    enum class Round { First, Last }; ///< things of the last round may load those of the first

    /// `sources` are the folders of `content/` whose code makes the thing, and those of `rules/` that it
    /// follows, separated by blanks: "icons models/tools rules/tools". When one of them or the kit changes,
    /// it is made again.
    static void Register(std::string path, std::string sources, Maker make, Round round = Round::First);

    /// May be called from any thread.
    static std::shared_ptr<const FileData> Load(const std::string& path);

    /// Makes what has changed since the last time. `objects` is the folder of the compiler's object files,
    /// which show what has changed.
    static void BakeAll(const std::string& folder, const std::string& objects);
};
