#pragma once
#include "services/text/VaelLoc.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

/// A card of the build menu, for one kind of piece.
struct BuildCard {
    int kind = 0;              ///< a kind of structure, or `structure::Belt`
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

    /// The cards of everything that players can choose, in the order of the menu.
    static std::vector<BuildCard> All();
    /// Returns the path of the card's picture: in the given foundation style, if the piece has it.
    std::string Picture(int style) const;
};
