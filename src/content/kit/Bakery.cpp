#include "content/kit/Bakery.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"
#include "engine/tasks/Parallel.h"

#include <chrono>
#include <filesystem>
#include <map>
#include <sstream>

namespace fs = std::filesystem;

namespace {

struct Recipe {
    std::string sources;
    Bakery::Maker make;
    Bakery::Round round;
};

std::map<std::string, Recipe>& Recipes() {
    // Never freed: workers may outlive the program's statics.
    static auto& recipes = *new std::map<std::string, Recipe>;
    return recipes;
}

std::string OwnFolder() { return Application::ProgramFolder() + "/baked"; }

std::string FileOf(const std::string& folder, const std::string& path) {
    return folder + "/" + path + ".baked";
}

// A hash of the compiler's object files for some code, which changes when the code does. `places` are
// folders, without their sub-folders, and single object files.
std::string MarkOf(const fs::path& objects, std::span<const std::string> places) {
    Sha256 hash;
    for (const std::string& place : places) {
        fs::path path = objects / place;
        if (!files::IsFolder(path)) {
            hash.Write(files::Read(path));
            continue;
        }
        for (const std::string& file : files::ListFiles(path)) {
            if (file.ends_with(".o")) hash.Write(files::Read(path / file));
        }
    }
    return hash.Hex();
}

// Returns false for a baked file that a full disk or a broken copy has cut short. The mark beside the file
// ends with its true length.
bool IsWhole(const std::string& file, size_t bytes) {
    auto mark = FileData::Map(file + ".mark");
    size_t blank = mark ? mark->Text().find(' ') : std::string_view::npos;
    return blank == std::string_view::npos || mark->Text().substr(blank + 1) == std::to_string(bytes);
}

} // namespace

void Bakery::Register(std::string path, std::string sources, Maker make, Round round) {
    Recipes()[std::move(path)] = {std::move(sources), std::move(make), round};
}

std::shared_ptr<const FileData> Bakery::Load(const std::string& path) {
    std::string name = FileOf(OwnFolder(), path);
    if (auto file = FileData::Map(name)) {
        if (IsWhole(name, file->Bytes().size())) return file;
        LogWarning("{} is damaged and will be made again.", name);
    }
    return FileData::Of(Recipes().at(path).make());
}

void Bakery::BakeAll(const std::string& folder, const std::string& objects) {
    const std::string ofContent = "content-objects.dir/src/content/";
    const std::string kit[] = {"engine-objects.dir/src/engine/maths",
                               "engine-objects.dir/src/engine/graphics/MeshTools.cpp.o", ofContent + "kit",
                               ofContent + "materials"};
    std::map<std::string, std::string> marks = {{"", MarkOf(objects, kit)}};
    auto markOf = [&](const std::string& sources) {
        std::string& mark = marks[sources];
        std::string of = sources.starts_with("rules/") ? "rules-objects.dir/src/" : ofContent;
        return mark.empty() ? mark = MarkOf(objects, {{of + sources}}) : mark;
    };
    for (Round round : {Round::First, Round::Last}) {
        std::vector<std::pair<std::string, std::string>> wanted; // path, and hash of its code
        for (const auto& [path, recipe] : Recipes()) {
            std::string file = FileOf(folder, path), mark = marks[""];
            std::istringstream sources(recipe.sources);
            for (std::string folderOfCode; sources >> folderOfCode;) mark += markOf(folderOfCode);
            mark = Sha256Hex(mark);
            bool fresh = files::Exists(file) && files::Exists(file + ".mark") &&
                         files::ReadText(file + ".mark").starts_with(mark);
            if (recipe.round == round && !fresh) wanted.emplace_back(path, mark);
        }
        ParallelFor(wanted.size(), [&](size_t i) {
            auto start = std::chrono::steady_clock::now();
            const auto& [path, mark] = wanted[i];
            std::string file = FileOf(folder, path);
            std::vector<uint8_t> bytes = Recipes().at(path).make();
            files::CreateFolder(fs::path(file).parent_path());
            files::Write(file, bytes);
            files::WriteText(file + ".mark", Format("{} {}", mark, bytes.size()));
            std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
            LogInfo("Baked {} in {:.1f} s, {} KB", path, seconds.count(), bytes.size() / 1024);
        });
    }
}
