#pragma once
#include "Game.h"

#include <string>
#include <vector>

/// The texts that new players read before their first shift, in their language.
class ContractWords {
public:
    struct Slide {
        std::string headline, more;
    };
    static std::vector<Slide> Slides();
    /// The employment contract, in the format that `ContractText` reads.
    static std::string Contract();
};
