#pragma once
#include <span>
#include <string>
#include <vector>

/// What the build menu offers: one card a kind.
struct BuildCard {
    int kind = 0;
    std::string name; ///< English
    int section = 0;
    std::string picture; ///< path of a sprite

    static constexpr const char* Sections[] = {"Foundations", "Railings", "Walls",
                                               "Floors",      "Roofs",    "Catwalks"};
    /// All pieces of the building kit that players choose by themselves.
    static std::vector<BuildCard> All();
};
