#pragma once
#include "Game.h"

#include <string>
#include <vector>

/// What a new hire reads before the first shift, in the player's language.
class ContractWords {
public:
    struct Slide {
        std::string headline, more;
    };
    static std::vector<Slide> Slides();
    /// The employment contract, as `ContractText` reads it.
    static std::string Contract();
};
