#pragma once
#include "Game.h"
#include "engine/maths/Scalar.h"
#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

/// A belt, as the world keeps, saves and sends it. Its path and its model are worked out from the two ends.
/// What rides on it isn't noted here: when a world is loaded, capsules find the belt on which they lie.
struct VaelConveyorSnapshot {
    BeltId id;
    PlayerId owner;                      ///< the player who built it
    Vec3 start, startDirection{0, 0, 1}; ///< from the world's centre; the direction of travel
    Vec3 end, endDirection{0, 0, 1};

    template <class V> void Visit(V& v) {
        v(id, owner, start, startDirection, end, endDirection);
        v.Check(id && owner && Placed(start) && Placed(end) && Unit(startDirection) && Unit(endDirection) &&
                    LengthSquared(end - start) <= 100 * 100,
                "Conveyor record");
    }

private:
    static bool Placed(Vec3 point) { return LengthSquared(point) >= 1 && LengthSquared(point) <= 1e16f; }
    static bool Unit(Vec3 direction) { return std::abs(LengthSquared(direction) - 1) <= 0.01f; }
};
