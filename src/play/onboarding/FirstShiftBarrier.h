#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"

class VaelWorld;

/// A wall of light in the collector's doorway that keeps new hires in until they have their first tool. On an
/// object of the building.
class FirstShiftBarrier final : public Component {
    COMPONENT(FirstShiftBarrier);

public:
    /// In the door nearest to a point; none before the buildings stand.
    static FirstShiftBarrier* Create(VaelWorld& world, DVec3 near);

    /// Call it in every frame: whether it closes the way, and how strongly it glows, 0 to 1. It also glows
    /// when `who` comes near.
    void Show(bool closed, float pulse, DVec3 who);

private:
    Ref<MeshRenderer> light;
    Ref<BoxCollider> wall;
    float shown = 0;
};
