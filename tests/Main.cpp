#include "engine/core/Application.h"
#include <gtest/gtest.h>

namespace {

/// The assets lie beside the sources, above the folder of the test programs.
std::filesystem::path FindAssets() {
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    while (!exists(folder / "assets") && folder.has_relative_path()) folder = folder.parent_path();
    return folder / "assets";
}

} // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    engine::Application::Facts().assetFolder = FindAssets();
    return RUN_ALL_TESTS();
}
