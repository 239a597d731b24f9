#include "engine/core/Application.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>

namespace {

constexpr std::string_view Floors[] = {"engine", "services", "rules",   "world",   "ui",
                                       "play",   "screens",  "content", "programs"};

/// The rooms of `world`, the lowest first. Those in one string may include each other. Rooms that aren't
/// listed come last.
constexpr std::string_view Rooms[] = {"crew", "player", "tools economy", "ground dust",
                                      "capsules building conveyors map robots"};

size_t FloorOf(std::string_view path) {
    return size_t(std::ranges::find(Floors, path.substr(0, path.find('/'))) - std::begin(Floors));
}

/// The room of a file; empty if it isn't in one.
std::string_view RoomOf(std::string_view path) {
    constexpr std::string_view World = "world/";
    if (!path.starts_with(World)) return {};
    path.remove_prefix(World.size());
    return path.substr(0, path.find('/') == path.npos ? 0 : path.find('/'));
}
size_t LineOf(std::string_view room) {
    auto names = [word = " " + std::string(room) + " "](std::string_view line) {
        return (" " + std::string(line) + " ").find(word) != std::string::npos;
    };
    return size_t(std::ranges::find_if(Rooms, names) - std::begin(Rooms));
}

/// Passes every include in quotes to `show`, from all files that are on a floor; returns the number of these
/// files.
int EachInclude(const std::function<void(std::string_view path, std::string_view used)>& show) {
    std::filesystem::path source = engine::Application::Facts().assetFolder + "/../src";
    int read = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(source)) {
        std::string path = file.path().lexically_relative(source).generic_string();
        if (!file.is_regular_file() || FloorOf(path) == std::size(Floors)) continue;
        std::ifstream lines(file.path());
        for (std::string line; std::getline(lines, line);) {
            constexpr std::string_view Include = "#include \"";
            if (line.starts_with(Include)) show(path, std::string_view(line).substr(Include.size()));
        }
        read++;
    }
    return read;
}

} // namespace

// A file uses its own floor and those below. To reach upward, raise an event instead.
TEST(Floors, NoFileReachesUp) {
    int read = EachInclude([](auto path, auto used) {
        EXPECT_TRUE(FloorOf(used) == std::size(Floors) || FloorOf(used) <= FloorOf(path))
            << path << ": " << used;
    });
    EXPECT_GT(read, 500);
}

// `save` is exempt: all rooms ask it to save, and it asks them what to write.
TEST(Floors, NoRoomOfTheWorldReachesUp) {
    EachInclude([](auto path, auto used) {
        std::string_view room = RoomOf(path), other = RoomOf(used);
        if (room.empty() || other.empty() || room == "save" || other == "save") return;
        EXPECT_LE(LineOf(other), LineOf(room)) << path << ": " << used;
    });
}
