#pragma once
#include "Game.h"

#include <cstdint>
#include <vector>

/// What a player has answered to the employment contract, as saves and messages hold it.
struct SignedContract {
    int64_t signedTicks = 0;         ///< when, in 100 ns since the year 1; 0: not yet
    bool declined = false;           ///< they chose the other answer, which is noted
    std::vector<uint16_t> signature; ///< its strokes, as `VaelUiInk::Encode` writes them

    static constexpr int MostValues = 16'384; ///< of the signature
    /// Worlds with another date can't be read again, nor sent.
    bool HasDate() const {
        constexpr int64_t LastTick = 3'155'378'975'999'999'999; // of the year 9999
        return signedTicks >= 0 && signedTicks <= LastTick;
    }

    template <class V> void Visit(V& v) {
        v(signedTicks, declined);
        v.Check(HasDate(), "Contract date");
        v.List(signature, MostValues, "Signature length");
    }
};
