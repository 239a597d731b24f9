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
struct VaelDepotSnapshot;

/// Shows all belts. Near players, vehicles and other moving bodies each belt is a solid object that carries
/// whoever stands on it. Near this computer's player it also has a mesh of its own, with couplers and lamps.
/// All others are drawn as lists of straight pieces. A component of the world's object.
class VaelConveyorNetwork final : public Component {
    COMPONENT(VaelConveyorNetwork);
    VaelConveyorNetwork();

public:
    /// Returns a belt's object, or null while no player, vehicle or other moving body is near. `BeltMark`
    /// leads back to the belt.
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
    void LengthenSupports(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void ShowFar(BeltId id);
    void ShowDetails(BeltId id);
    void FindPlain();
    SceneObject* MakeSolid(BeltId id);
    std::vector<Support> SupportsOf(BeltId id) const;
    float DistanceTo(BeltId id) const;

    std::shared_ptr<const VaelConveyorKit> kit;
    std::shared_ptr<const StillLook> belt, support; ///< how belts and their supports look from afar
    size_t all = 0;
    std::unordered_map<BeltId, Ref<MeshRenderer>> detailed;
    std::vector<BeltId> plain;
    std::vector<BeltId> unseen;
    double nextLook = 0; ///< by `Time::Unscaled`: when to look for belts without a detailed mesh
    double spent = 0;    ///< milliseconds that detailed meshes have taken in this frame
    BeltId hidden;
    Ref<StillThings> still;
    NearbyThings nearby;
    std::vector<DVec3> visitors; ///< kept from frame to frame to save memory allocations
};
