#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/StillThings.h"
#include "engine/scene/NearbyThings.h"
#include "engine/scene/SceneObject.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelConveyorSnapshot.h"

#include <unordered_map>
#include <vector>

class VaelConveyorPath;

/// Shows all belts. Near players and vehicles each belt is a solid object that carries whoever stands on it;
/// near the player at this machine it has a mesh of its own, with couplers and lamps. All others are drawn as
/// lists of straight pieces. On the world's object.
class VaelConveyorNetwork final : public Component {
    COMPONENT(VaelConveyorNetwork);
    VaelConveyorNetwork();

public:
    /// The object that stands for a belt; none while nobody is near. `BeltMark` leads back to the belt.
    SceneObject* ViewOf(BeltId id) const { return nearby.Find(uint64_t(id.value)); }
    /// Hides a belt while a tool shows how it would change.
    void SetHidden(BeltId id, bool hidden);
    /// Whether all belts are shown: when a world begins, they appear over some frames.
    bool Idle() const { return unseen.empty(); }
    int FarBelts() const { return int(all - detailed.size()); }

    void Update();

protected:
    void OnStart() override;

private:
    struct Support {
        Vec3 foot;
        Quat rotation;
        float height;
    };
    void HearChange(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after);
    void ShowFar(BeltId id);
    void ShowDetails(BeltId id);
    void FindPlain();
    SceneObject* MakeSolid(BeltId id);
    std::vector<Support> SupportsOf(BeltId id) const;
    float DistanceTo(BeltId id) const;

    std::shared_ptr<const VaelConveyorKit> kit;
    std::shared_ptr<const StillLook> belt, support; ///< from afar
    size_t all = 0;
    std::unordered_map<BeltId, Ref<MeshRenderer>> detailed;
    std::vector<BeltId> plain;
    std::vector<BeltId> unseen;
    double nextLook = 0; ///< unscaled time
    double spent = 0;    ///< milliseconds of this frame
    BeltId hidden;
    Ref<StillThings> still;
    NearbyThings nearby;
    std::vector<DVec3> visitors; ///< used again in each frame
};
