#pragma once
#include <string>
#include <string_view>

namespace engine {

/// How a language writes numbers and times. Digits are always grouped by three.
struct Culture {
    const char* name;           ///< such as "fr-FR"; empty for the invariant one
    const char* point;          ///< before the decimals
    const char* groupSeparator; ///< between thousands
    const char* timeSeparator;  ///< between hours and minutes
};

/// What files, money and English texts use.
inline constexpr Culture InvariantCulture = {"", ".", ",", ":"};

/// The invariant culture for a name that isn't known.
const Culture& FindCulture(std::string_view name);

std::string ToUpper(std::string_view text, const Culture& culture = InvariantCulture);
std::string ToLower(std::string_view text, const Culture& culture = InvariantCulture);
/// The text with only its first character changed.
std::string UpperFirst(std::string_view text, const Culture& culture = InvariantCulture);
std::string LowerFirst(std::string_view text, const Culture& culture = InvariantCulture);

/// Below, at or above 0 as `a` comes before, with or after `b` in a list for people: "Zoë" after "anna".
int CompareIgnoringCase(std::string_view a, std::string_view b, const Culture& culture = InvariantCulture);

} // namespace engine
