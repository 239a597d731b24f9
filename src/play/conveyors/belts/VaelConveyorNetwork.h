#pragma once
#include "Game.h"
#include "engine/graphics/StillThings.h"
#include "engine/scene/NearbyThings.h"
#include "engine/scene/SceneObject.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelConveyorSnapshot.h"

#include <unordered_map>

class VaelConveyorPath;
class VaelWorld;

/// Shows all belts. Round players and vehicles each belt is an object: solid, with its couplers and lamps,
/// and it carries whoever stands on it. Farther away belts are straight pieces in lists. On the world's
/// object.
class VaelConveyorNetwork final : public Component {
    COMPONENT(VaelConveyorNetwork);
    VaelConveyorNetwork();

public:
    /// The object that stands for a belt; none while nobody is near. `BeltMark` tells the way back.
    SceneObject* ViewOf(BeltId id) const { return nearby.Find(uint64_t(id.value)); }
    /// While a tool shows how the belt would change.
    void SetHidden(BeltId id, bool hidden);
    int FarBelts() const { return int(all - views.size()); }

    void Update();

protected:
    void OnStart() override;

private:
    void Look(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after);
    void ShowFar(BeltId id);
    SceneObject* MakeView(BeltId id);
    void AddColliders(SceneObject& view, const VaelConveyorPath& course) const;
    VaelWorld& World() const;

    std::shared_ptr<const VaelConveyorKit> kit;
    std::shared_ptr<const StillLook> belt, support; ///< from afar
    size_t all = 0;
    std::unordered_map<BeltId, Ref<SceneObject>> views;
    BeltId hidden;
    Ref<StillThings> still;
    NearbyThings nearby;
};
