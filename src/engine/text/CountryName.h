#pragma once
#include "engine/core/Culture.h"

namespace engine {

/// Returns a country's name in the culture's language, by its two-letter code (ISO 3166): "KE" gives "Kenya".
/// Returns the code itself if there is no name.
std::string CountryName(std::string_view code, const Culture& culture);

} // namespace engine
