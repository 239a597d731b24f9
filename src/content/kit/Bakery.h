#pragma once
#include "Game.h"

#include "engine/resources/FileData.h"
#include <functional>
#include <string>
#include <vector>

/// Things made in code that take too long to make at every start: models, surfaces, sounds. The build makes
/// them once and leaves them as files beside the program, which maps them. Where it left none, they are made
/// when asked for.
class Bakery {
public:
    using Maker = std::function<std::vector<uint8_t>()>;

    enum class Round { First, Last }; ///< the last things may load those of the first round

    /// `sources` are the folders of `content/` whose code makes the thing, and those of `rules/` that it
    /// follows, with blanks between them: "icons models/tools rules/tools". When one of them or the kit
    /// changes, it is made again.
    static void Register(std::string path, std::string sources, Maker make, Round round = Round::First);

    /// From any thread.
    static std::shared_ptr<const FileData> Load(const std::string& path);

    /// Makes what has changed since the last time. `objects` is where the compiler left the object files:
    /// they tell.
    static void BakeAll(const std::string& folder, const std::string& objects);
};
