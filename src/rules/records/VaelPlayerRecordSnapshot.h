#pragma once
#include "Game.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "rules/onboarding/SignedContract.h"
#include "services/crew/PlayerId.h"

/// Where a player stood when they were last here, and the contract that they have signed.
struct VaelPlayerRecordSnapshot {
    PlayerId player;
    bool placed = false;    ///< the fields up to `view` hold a place
    Vec3 position, heading; ///< from the world's centre; where the player looked
    float pitch = 0;        ///< degrees
    uint8_t view = 0;       ///< of the player's camera, 0 to 2
    SignedContract contract;

    bool HasPlace() const {
        return placed && IsFinite(position) && IsFinite(heading) && std::isfinite(pitch) && view < 3;
    }

    template <class V> void Visit(V& v) {
        v(player, placed, position, heading, pitch, view);
        if (v.Reading) placed = HasPlace(); // a place that can't be is no reason to lose the contract
        v.Check(bool(player), "Player record");
        v(contract);
    }
};
