#pragma once
#include "Game.h"

#include <cstdint>
#include <vector>

/// A player's answer to the employment contract, as saves and messages hold it.
struct SignedContract {
    int64_t signedTicks = 0;         ///< time of the answer, in 100 ns since the year 1; 0: none yet
    bool declined = false;           ///< whether the player declined; the shift begins all the same
    std::vector<uint16_t> signature; ///< its strokes, as `VaelUiInk::Encode` writes them

    static constexpr int MostValues = 16'384; ///< the most that `signature` may hold
    /// Whether the date is valid. With an invalid one, a save would leave out the player's whole record.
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
