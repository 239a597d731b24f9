#pragma once
#include "services/input/VaelInput.h"

/// The make of a pad, which decides the words and signs printed on it.
enum class PadFamily : uint8_t { Xbox, PS4, PS5, Switch };
PadFamily FamilyOf(const Gamepad* pad);

/// The name of a button as players of that pad know it, such as "CROSS" or "D-PAD ↑".
std::string_view PadName(VaelInput::PadButton button, PadFamily family);
/// The folder with the pictures for a family of pads.
std::string_view PadIconFolder(PadFamily family);
/// The name of a button's picture in that folder.
std::string_view PadIconName(VaelInput::PadButton button, PadFamily family);
/// The name of the picture for an English key label, such as "SPACE", "F5" or "E"; empty if there is none.
std::string_view KeyIconName(std::string_view key);
