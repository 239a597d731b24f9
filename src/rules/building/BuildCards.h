#pragma once
#include "services/text/VaelLoc.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

/// What the build menu offers: one card a kind.
struct BuildCard {
    int kind = 0;              ///< or `structure::Belt`
    std::string name;          ///< English
    std::string_view category; ///< one of `Categories` or `Sections`
    std::string picture;       ///< its key; see `Picture`

    static constexpr int Recent = 0, Services = 1, Structures = 5;
    static constexpr std::array Categories{VaelLoc::N("Recent"),    VaelLoc::N("Services"),
                                           VaelLoc::N("Logistics"), VaelLoc::N("Production"),
                                           VaelLoc::N("Power"),     VaelLoc::N("Structures")};
    /// The sections of the last category.
    static constexpr std::array Sections{VaelLoc::N("Foundations"), VaelLoc::N("Railings"),
                                         VaelLoc::N("Walls"),       VaelLoc::N("Floors"),
                                         VaelLoc::N("Roofs"),       VaelLoc::N("Catwalks")};

    /// All that players choose by themselves, in the order of the menu.
    static std::vector<BuildCard> All();
    /// Path of the sprite that shows it in a foundation style.
    std::string Picture(int style) const;
};
