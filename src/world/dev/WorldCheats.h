#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"

class VaelWorld;

/// Changes that developers can make to a running world. Create an object wherever you need one: it stores
/// nothing. Nothing works unless the developers' tools are enabled. A guest can only empty their own
/// container, since dust is money, and the host decides everything else.
class WorldCheats {
public:
    explicit WorldCheats(VaelWorld& world) : world(world) {}

    /// False when nothing was given.
    bool DevAddMoney(PlayerId player, const Decimal& dollars);
    /// Completes the section under a point of the scene, and `rings` rings round it, as if they had been
    /// cleaned. Returns how many were still open.
    int DevCompleteRegions(DVec3 point, int rings);
    /// Completes all sections but the nearest one with dust, and pays nobody. Returns how many, and sets
    /// `last` to the place of the one that is left.
    int DevFinishAllButOne(DVec3 point, DVec3& last);
    /// Puts all dust back and loads the world anew; false when that can't be done now, or while others are in
    /// the crew.
    bool DevResetDust();

    // These set what a container or vehicle holds, in kilograms, up to its capacity.
    bool DevSetCarriedDust(PlayerId player, double kilograms);
    void DevSetVehicleDust(StorageId storage, double kilograms);

private:
    bool MayChange() const;
    Vec3 Direction(DVec3 point) const; ///< from the world's centre

    VaelWorld& world;
};
