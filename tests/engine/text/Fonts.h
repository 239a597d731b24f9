#pragma once
#include "engine/core/Application.h"
#include "engine/text/Font.h"

/// The game's fonts, also for tests that start nothing else.
inline std::shared_ptr<engine::Font> TestFont(std::string_view name) {
    engine::Application::FindAssets();
    return engine::Font::Load(name);
}
