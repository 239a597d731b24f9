#pragma once
#include "rules/records/VaelRadioState.h"

#include <string>
#include <string_view>

/// What players read about their radio, in their own language.
namespace radio {

std::string Clock(float seconds); ///< "3:05"
/// A player as others call them; in English "You" for the one at this machine.
std::string PlayerName(std::string_view player);
std::string AddedBy(std::string_view player);
/// Who changed the radio last, and how: a sentence, or a line for the set's display.
std::string LastChange(const VaelRadioState& radio);
std::string LastChangeInShort(const VaelRadioState& radio);
std::string MixName(); ///< of a queue that this player saves, in English
/// A saved mix's name for the screen: names that the game gave are in the player's language.
std::string MixTitle(std::string_view name, int slot);

} // namespace radio
