#pragma once
#include "Game.h"

#include "engine/resources/FileData.h"
#include <functional>
#include <string>
#include <vector>

/// Holds things that are made in code but take too long to make at every start: models, textures, sounds. The
/// build makes them once and stores them in files beside the program, which maps them into memory. A thing
/// without a file is made when it is loaded.
class Bakery {
public:
    using Maker = std::function<std::vector<uint8_t>()>;

    /// While they are made, things of the last round may load those of the first.
    enum class Round { First, Last };

    /// `sources` lists the code that decides what the thing is, separated by blanks: "icons models/tools
    /// rules/tools". These are folders of `content/` and `rules/`, without their sub-folders, or single
    /// object files. When one of them or the kit changes, the next build makes the thing again.
    static void Register(std::string path, std::string sources, Maker make, Round round = Round::First);

    /// May be called from any thread.
    static std::shared_ptr<const FileData> Load(const std::string& path);

    /// Makes the things that have no file in `folder` yet or whose code has changed, and writes them there.
    /// `objects` is the folder of the compiler's object files, which show what has changed.
    static void BakeAll(const std::string& folder, const std::string& objects);
};
