#pragma once
#include "engine/core/Application.h"
#include "engine/text/Font.h"

/// Loads one of the game's fonts, even in tests that start nothing else.
inline std::shared_ptr<engine::Font> TestFont(std::string_view name) {
    engine::Application::FindAssets();
    return engine::Font::Load(name);
}
