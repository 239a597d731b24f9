#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "play/conveyors/machines/MovingPart.h"
#include "rules/records/Ids.h"

class VaelWorld;

/// Shows how much dust a packager holds. On its model.
class VaelPackagerView final : public Component {
    COMPONENT(VaelPackagerView);

public:
    // The model sets these
    MovingPart storeDust;          ///< the heap, in its place when the store is full
    float storeFullHeight = 0.94f; ///< metres that it sinks until the store is empty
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
    double nextLook = 0; ///< unscaled time
};
