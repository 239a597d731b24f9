#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/StorageId.h"
#include "services/text/Answer.h"

class VaelDustCanisterView;
class VaelWorld;

/// The capsules on a vehicle's rack. It shows what the world says is loaded there, on the vehicle that this
/// machine runs as on a crewmate's; the first also loads and unloads. On the vehicle's root, or on any other
/// thing that holds capsules: they stand at its part "Cargo place", if it has one.
class VaelPrototypeCargo final : public Component {
    COMPONENT(VaelPrototypeCargo);

public:
    void SetUp(VaelWorld& world, StorageId vehicle, int capacity);
    int Count() const { return int(loads.size()); }

    /// Takes what lies near, and sets it down again beside the vehicle: the sentence says what came of it.
    Answer Toggle(PlayerId player);
    /// A capsule that stood in the way flies off: as a post it would stop the vehicle.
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
    /// On what they stand, and where the first row's middle is on it.
    SceneObject& Carrier(Vec3& rack) const;

    Ref<VaelWorld> world;
    StorageId vehicle;
    int capacity = 0;
    std::vector<Load> loads;
};
