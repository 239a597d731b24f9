#pragma once
#include <string>
#include <string_view>

namespace engine {

/// How a language writes numbers and times. Groups of digits always have three.
struct Culture {
    const char* name;           ///< such as "fr-FR"; empty for the invariant one
    const char* point;          ///< before the decimals
    const char* groupSeparator; ///< between thousands
    const char* timeSeparator;  ///< between hours and minutes
};

/// Used in files, for money and for English texts.
inline constexpr Culture InvariantCulture = {"", ".", ",", ":"};

/// Returns the invariant culture if there is none with this name.
const Culture& FindCulture(std::string_view name);

std::string ToUpper(std::string_view text, const Culture& culture = InvariantCulture);
std::string ToLower(std::string_view text, const Culture& culture = InvariantCulture);
std::string UpperFirst(std::string_view text, const Culture& culture = InvariantCulture);
std::string LowerFirst(std::string_view text, const Culture& culture = InvariantCulture);

/// Compares two texts for a sorted list that players read: below 0 if `a` comes first, 0 if they are equal
/// apart from case, above 0 if `b` comes first. "anna" comes before "Zoë".
int CompareIgnoringCase(std::string_view a, std::string_view b, const Culture& culture = InvariantCulture);

} // namespace engine
