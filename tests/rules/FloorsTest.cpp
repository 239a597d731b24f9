#include "engine/core/Application.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>

namespace {

constexpr std::string_view Floors[] = {"engine", "services", "rules",   "world",   "ui",
                                       "play",   "screens",  "content", "programs"};

size_t FloorOf(std::string_view path) {
    return size_t(std::ranges::find(Floors, path.substr(0, path.find('/'))) - std::begin(Floors));
}

} // namespace

// A file uses its own floor and those below. Whoever must tell something upward raises an event instead.
TEST(Floors, NoFileReachesUp) {
    std::filesystem::path source = engine::Application::Facts().assetFolder + "/../src";
    int read = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(source)) {
        std::string path = file.path().lexically_relative(source).generic_string();
        if (!file.is_regular_file() || FloorOf(path) == std::size(Floors)) continue;
        std::ifstream lines(file.path());
        for (std::string line; std::getline(lines, line);) {
            constexpr std::string_view Include = "#include \"";
            if (!line.starts_with(Include)) continue;
            size_t used = FloorOf(std::string_view(line).substr(Include.size()));
            EXPECT_TRUE(used == std::size(Floors) || used <= FloorOf(path)) << path << ": " << line;
        }
        read++;
    }
    EXPECT_GT(read, 500);
}
