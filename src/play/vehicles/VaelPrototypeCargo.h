#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

class VaelDustCanisterView;
class VaelWorld;

/// The capsules on a vehicle's rack: loads and unloads them, and shows those that the world's records say are
/// there. On the root of a vehicle, or on equipment that players only try out. On a vehicle that another
/// computer runs, it only shows them. The capsules stand on its part "Cargo place", if it has one.
class VaelPrototypeCargo final : public Component {
    COMPONENT(VaelPrototypeCargo);

public:
    void SetUp(VaelWorld& world, StorageId vehicle, int capacity);
    int Count() const { return int(loads.size()); }

    /// Loads the capsules nearby if the rack is empty; otherwise sets the rack's capsules down beside the
    /// vehicle. The answer says what happened.
    Answer Toggle(PlayerId player);
    /// Throws aside a capsule that the vehicle has hit, and that would otherwise stop it like a post.
    static void KnockAside(VaelWorld& world, PlayerId player, CapsuleId id, Vec3 velocity);
    /// Sets all capsules down beside the vehicle, or where they lay before if there is no room.
    void Release(PlayerId player);
    /// Sets down one capsule that a player has on a vehicle, on this side of it if there is room, otherwise
    /// on the other. Tries the places from number `place` on, and leaves the next number there. Returns false
    /// if there is no room.
    static bool SetDown(VaelWorld& world, PlayerId player, const SceneObject& vehicle, CapsuleId id,
                        int& place, float side);

    int LoadNearby(PlayerId player); ///< returns how many it has loaded
    bool Unload(PlayerId player);    ///< returns false if some had no room and went back to where they lay

protected:
    void OnDestroyed() override;

private:
    struct Load {
        CapsuleId id;
        Ref<VaelDustCanisterView> view;
    };
    void HearChange(CapsuleId id);
    void Arrange();
    /// Returns the object on which the capsules stand, and in `rack` the middle of the first row on it.
    SceneObject& Carrier(Vec3& rack) const;

    Ref<VaelWorld> world;
    StorageId vehicle;
    int capacity = 0;
    std::vector<Load> loads;
};
