#pragma once
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"

#include <array>

/// A look in which foundations, ramps and stairs can be built.
struct FoundationStyle {
    const char* name; ///< English
    const char* key;  ///< in the paths of its pictures
};

/// The first is each kind's plain model, the others are its `skinTemplates`.
inline constexpr std::array<FoundationStyle, 5> FoundationStyles{
    {{VaelLoc::N("Concrete"), ""},
     {VaelLoc::N("Diamond plate"), "diamond_plate"},
     {VaelLoc::N("Grating"), "grating"},
     {VaelLoc::N("Lit"), "lit"},
     {VaelLoc::N("Hazard stripes"), "hazard"}}};

/// Returns the style if the kind has it, or else 0, the plain one.
inline int StyleFor(int kind, int style) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    return definition && style > 0 && size_t(style) <= definition->skinTemplates.size() ? style : 0;
}
