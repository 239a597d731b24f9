#pragma once
#include "Game.h"
#include "engine/core/Date.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "services/crew/PlayerId.h"

#include <vector>

/// Where a player stood when he was last here, and the contract that he has signed.
struct VaelPlayerRecordSnapshot {
    PlayerId player;
    bool placed = false;             ///< the fields up to `view` hold a place
    Vec3 position, heading;          ///< from the world's centre; where he looked
    float pitch = 0;                 ///< degrees
    uint8_t view = 0;                ///< of his camera, 0 to 2
    int64_t signedTicks = 0;         ///< when he signed, in 100 ns since the year 1; 0: not yet
    bool declined = false;           ///< he chose the other answer
    std::vector<uint16_t> signature; ///< its strokes, as the contract's screen draws them

    bool HasPlace() const {
        return placed && IsFinite(position) && IsFinite(heading) && std::isfinite(pitch) && view < 3;
    }

    template <class V> void Visit(V& v) {
        constexpr int64_t LastTick = 3'155'378'975'999'999'999; // of the year 9999
        v(player, placed, position, heading, pitch, view, signedTicks, declined);
        if (v.Reading) placed = HasPlace(); // a place that can't be is no reason to lose the contract
        v.Check(bool(player), "Player record");
        v.Check(signedTicks >= 0 && signedTicks <= LastTick, "Contract date");
        v.List(signature, 16'384, "Signature length");
    }
};
