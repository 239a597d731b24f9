#pragma once
#include "services/input/VaelInput.h"

#include <optional>

/// The labels of the mobile edition's buttons on the screen. Each of them stands for a button of a pad, and
/// most labels say what it does at the moment.
class TouchWords {
public:
    enum class Context : uint8_t { Menu, Foot, Vehicle, Building, BuildTool };

    /// Translated; empty if the button has no label of its own in this context.
    static std::string Label(VaelInput::PadButton button, Context context);
    /// The same in English, to find its picture.
    static std::string_view English(VaelInput::PadButton button, Context context);
    /// The name of the picture for a word or a key's English name; empty if there is none.
    static std::string_view IconName(std::string_view word, bool playing);
    /// Set while a page of the field manual is laid out: the context whose controls it explains.
    static std::optional<Context>& Describing();
};
