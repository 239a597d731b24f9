#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "play/conveyors/machines/MovingPart.h"
#include "rules/records/Ids.h"

class VaelWorld;

/// Shows how much dust a packager holds. On its model.
class VaelPackagerView final : public Component {
    COMPONENT(VaelPackagerView);

public:
    // The model's parts and measures
    MovingPart storeDust;          ///< the heap of dust; its place in the model is that of a full store
    float storeFullHeight = 0.94f; ///< metres that the heap sinks until the store is empty
    Ref<MeshRenderer> storeGauge;
    std::vector<std::shared_ptr<Mesh>> storeGaugeLevels; ///< from empty to full

    void Update();

protected:
    void OnCreated() override { Show(0); }
    void OnStart() override;

private:
    void Show(float fill);

    Ref<VaelWorld> world;
    StructureId id;
    double nextLook = 0; ///< by `Time::Unscaled`: when to look at the store again
};
