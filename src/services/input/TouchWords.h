#pragma once
#include "services/input/VaelInput.h"

#include <optional>

/// What the buttons on the screen of the mobile edition are called. Each stands for a pad's button, and is
/// named after what that does now.
class TouchWords {
public:
    enum class Context : uint8_t { Menu, Foot, Vehicle, Building, BuildTool };

    /// Translated; empty for a button that does nothing there.
    static std::string Label(VaelInput::PadButton button, Context context);
    /// The same in English, for the picture.
    static std::string_view English(VaelInput::PadButton button, Context context);
    /// The name of the picture for a word or a key's English name; empty without one.
    static std::string_view IconName(std::string_view word, bool playing);
    /// Set while controls of another context than the player's are explained.
    static std::optional<Context>& Describing();
};
