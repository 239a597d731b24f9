#pragma once
#include "services/input/VaelInput.h"

#include <optional>

/// The labels of the mobile edition's buttons on the screen. Each button stands for a pad's button, and is
/// named after what that currently does.
class TouchWords {
public:
    enum class Context : uint8_t { Menu, Foot, Vehicle, Building, BuildTool };

    /// Translated; empty if the button does nothing in this context.
    static std::string Label(VaelInput::PadButton button, Context context);
    /// The same in English, to find its picture.
    static std::string_view English(VaelInput::PadButton button, Context context);
    /// The name of the picture for a word or a key's English name; empty if there is none.
    static std::string_view IconName(std::string_view word, bool playing);
    /// Set while a lesson explains the controls of a context other than the player's.
    static std::optional<Context>& Describing();
};
