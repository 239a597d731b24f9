#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

class VaelDustCanisterView;
class VaelWorld;

/// The capsules on a vehicle's rack. It shows what the world says is loaded there, both on the vehicle that
/// this machine runs and on a crewmate's; only the former loads and unloads. On the vehicle's root, or on
/// anything else that holds capsules: they stand at its part "Cargo place", if it has one.
class VaelPrototypeCargo final : public Component {
    COMPONENT(VaelPrototypeCargo);

public:
    void SetUp(VaelWorld& world, StorageId vehicle, int capacity);
    int Count() const { return int(loads.size()); }

    /// Loads the capsules nearby, or sets them down again beside the vehicle. The answer says what happened.
    Answer Toggle(PlayerId player);
    /// Throws a capsule out of the vehicle's way, which would otherwise be stopped as if by a post.
    static void KnockAside(VaelWorld& world, PlayerId player, CapsuleId id, Vec3 velocity);
    /// Puts everything down, wherever there is room.
    void Release(PlayerId player);

    int LoadNearby(PlayerId player); ///< returns how many
    bool Unload(PlayerId player);    ///< false when some went back to where they lay

protected:
    void OnDestroyed() override;

private:
    struct Load {
        CapsuleId id;
        Ref<VaelDustCanisterView> view;
    };
    void HearChange(CapsuleId id);
    void Arrange();
    /// What the capsules stand on, and where the middle of the first row is on it.
    SceneObject& Carrier(Vec3& rack) const;

    Ref<VaelWorld> world;
    StorageId vehicle;
    int capacity = 0;
    std::vector<Load> loads;
};
