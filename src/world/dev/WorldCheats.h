#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/maths/Vector.h"
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"

class VaelWorld;

/// What developers may do to a running world. Made where it is needed: it keeps nothing. None of it does
/// anything unless the game was started for developers. In a crewmate's world a player can only empty their
/// own container: dust is money, and all else is the host's, too.
class WorldCheats {
public:
    explicit WorldCheats(VaelWorld& world) : world(world) {}

    /// False when nothing was given.
    bool DevAddMoney(PlayerId player, const Decimal& dollars);
    /// Completes the section under a point of the scene, and `rings` rings round it, as if they had been
    /// cleaned. Returns how many were still open.
    int DevCompleteRegions(DVec3 point, int rings);
    /// Finishes all sections but the nearest one that has dust; nobody is paid. `last` is where that one
    /// lies.
    int DevFinishAllButOne(DVec3 point, DVec3& last);
    /// Puts all dust back and loads the world anew; false when that can't be done now, or while others are in
    /// the crew.
    bool DevResetDust();

    // What a container or vehicle holds, in kilograms, as far as they fit
    bool DevSetCarriedDust(PlayerId player, double kilograms);
    void DevSetVehicleDust(StorageId storage, double kilograms);

private:
    bool MayChange() const;
    Vec3 Direction(DVec3 point) const; ///< from the world's centre

    VaelWorld& world;
};
