#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/maths/Vector.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

#include <cmath>

/// A structure, as the world keeps, saves and sends it: anything that players build, machines included,
/// except belts.
struct VaelDepotSnapshot {
    StructureId id;
    int32_t kind = 0;        ///< see StructureKinds.h
    PlayerId owner;          ///< the player who built it, or `Base`
    Vec3 position;           ///< from the world's centre; without `placedPose`, only its direction counts
    float yaw = 0;           ///< degrees about the ground's normal; not used with `placedPose`
    bool placedPose = false; ///< `position` and `rotation` are its exact pose
    Quat rotation;
    StructureId support; ///< the structure that it rests on, if any
    int32_t style = 0;   ///< an index in `FoundationStyles`; saved in a file of its own
    double stored = 0;   ///< kilograms of dust, in a kind that can no longer be built

    /// The owner of the structures that the oldest worlds had from their start.
    static PlayerId Base();

    template <class V> void Visit(V& v) {
        v(id, kind, owner, position, yaw, placedPose, rotation, support, style);
        v.Check(Sound(), "Structure record");
    }
    /// The fields in a save's list of structures. Exact poses follow in a list of their own.
    template <class V> void VisitSaved(V& v) {
        v(id, owner, position, yaw, stored);
        // A retired kind had contributors. What they brought is also in the wallets, so it is skipped here.
        int32_t contributors = 0;
        v(contributors);
        v.Check(contributors >= 0 && contributors <= 10'000, "Depot contributors");
        for (; contributors > 0; contributors--) {
            PlayerId player;
            Decimal kilograms;
            v(player, kilograms);
        }
        if (v.Since(10)) v(kind);
        v.Check(Sound(), "Depot record");
    }
    template <class V> void VisitPose(V& v) {
        v(rotation, support);
        if (v.Reading) placedPose = true;
        v.Check(Sound(), "Structure pose/support");
    }
    /// A structure that was removed, but on which others still rest.
    template <class V> void VisitAnchor(V& v) {
        v(id, kind, owner, position, yaw, placedPose, rotation, support);
        v.Check(Sound(), "Anchor record");
    }

    /// Whether the record is valid. Only a valid one may enter the world, since a save would leave out any
    /// other.
    bool Sound() const;
};
