#pragma once
#include "Game.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "rules/onboarding/SignedContract.h"
#include "services/crew/PlayerId.h"

/// Where a player last stood in this world, and their answer to the employment contract.
struct VaelPlayerRecordSnapshot {
    PlayerId player;
    bool placed = false;    ///< whether the fields from `position` to `view` are set
    Vec3 position, heading; ///< position from the world's centre; the level direction ahead
    float pitch = 0;        ///< degrees; positive looks down
    uint8_t view = 0;       ///< which camera view the player had chosen, 0 to 2
    SignedContract contract;

    bool HasPlace() const {
        return placed && IsFinite(position) && IsFinite(heading) && std::isfinite(pitch) && view < 3;
    }

    template <class V> void Visit(V& v) {
        v(player, placed, position, heading, pitch, view);
        // An invalid place is ignored, so that the player's contract isn't lost with it.
        if (v.Reading) placed = HasPlace();
        v.Check(bool(player), "Player record");
        v(contract);
    }
};
