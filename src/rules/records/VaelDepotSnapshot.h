#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/maths/Vector.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

#include <cmath>

/// Something that was built, machines too, as the world keeps, saves and sends it. Belts have records of
/// their own.
struct VaelDepotSnapshot {
    StructureId id;
    int32_t kind = 0;        ///< see StructureKinds.h
    PlayerId owner;          ///< who built it, or `Base`
    Vec3 position;           ///< from the world's centre; the ground under it unless it has a `placedPose`
    float yaw = 0;           ///< degrees about the vertical, when it stands on the ground
    bool placedPose = false; ///< `position` and `rotation` are its exact pose
    Quat rotation;
    StructureId support; ///< what it rests on; none for the ground
    int32_t style = 0;   ///< how it looks; 0 is the world's choice. Kept in a file of its own
    double stored = 0;   ///< kilograms in a retired kind

    /// Owns what stands in a world from its start.
    static PlayerId Base();

    template <class V> void Visit(V& v) {
        v(id, kind, owner, position, yaw, placedPose, rotation, support, style);
        v.Check(Sound(), "Structure record");
    }
    /// Saves keep exact poses apart.
    template <class V> void VisitSaved(V& v) {
        v(id, owner, position, yaw, stored);
        int32_t contributors = 0; // of a retired kind; what they brought is in the wallets, too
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
    /// One that is gone, and on which others still rest.
    template <class V> void VisitAnchor(V& v) {
        v(id, kind, owner, position, yaw, placedPose, rotation, support);
        v.Check(Sound(), "Anchor record");
    }

    /// Whether it may enter the world: then it can be saved, too.
    bool Sound() const;
};
