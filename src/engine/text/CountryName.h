#pragma once
#include "engine/core/Culture.h"

namespace engine {

/// What the speakers of a language call a country, by its two letters (ISO 3166): "KE" is "Kenya". The
/// letters themselves where the language has no name.
std::string CountryName(std::string_view code, const Culture& culture);

} // namespace engine
