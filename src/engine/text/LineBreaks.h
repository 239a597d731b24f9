#pragma once
#include <string_view>
#include <vector>

namespace engine {

/// For each character, whether a line may end before it: between words, between Chinese and Japanese
/// characters, but not before a closing mark.
std::vector<bool> FindLineBreaks(std::u32string_view text);

} // namespace engine
