#pragma once
#include "services/input/VaelInput.h"

/// The make of a pad, which decides the words and signs printed on it.
enum class PadFamily : uint8_t { Xbox, PS4, PS5, Switch };
PadFamily FamilyOf(const Gamepad* pad);

/// The name of a button as players of that pad know it, "D-PAD ↑" for the arrows.
std::string_view PadName(VaelInput::PadButton button, PadFamily family);
/// The folder of a family's pictures, and the name of a button's picture in it.
std::string_view PadIconFolder(PadFamily family);
std::string_view PadIconName(VaelInput::PadButton button, PadFamily family);
/// The name of the picture for an English key label, such as "SPACE", "F5" or "E"; empty without one.
std::string_view KeyIconName(std::string_view key);
