#pragma once
#include "rules/records/VaelRadioState.h"

#include <string>
#include <string_view>

/// What players read about their radio, in their own language.
namespace radio {

std::string Clock(float seconds); ///< "3:05"
/// A player's name in texts about the radio; in English "You" for the player at this computer.
std::string PlayerName(std::string_view player);
std::string AddedBy(std::string_view player);
/// A sentence that says who changed the radio last, and how.
std::string LastChange(const VaelRadioState& radio);
/// The same as a short line for the set's display.
std::string LastChangeInShort(const VaelRadioState& radio);
std::string MixName(); ///< the name under which this player's queue is saved, in English
/// A saved mix's name for the screen. Names that the game has made up are translated.
std::string MixTitle(std::string_view name, int slot);

} // namespace radio
