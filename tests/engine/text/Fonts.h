#pragma once
#include "engine/core/Application.h"
#include "engine/text/Font.h"

#include <filesystem>

/// The game's fonts, also for tests that start nothing else.
inline std::shared_ptr<engine::Font> TestFont(std::string_view name) {
    auto& assets = engine::Application::Facts().assetFolder;
    if (assets.empty()) {
        auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        while (!std::filesystem::exists(folder / "assets/fonts.txt") && folder.has_relative_path())
            folder = folder.parent_path();
        assets = folder / "assets";
    }
    return engine::Font::Load(name);
}
