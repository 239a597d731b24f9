#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"

class VaelWorld;

/// Light in the collector's doorway that lets nobody out: a new hire goes to work with their first tool. On
/// an object of the building.
class FirstShiftBarrier final : public Component {
    COMPONENT(FirstShiftBarrier);

public:
    /// In the door nearest to a point; none before the buildings stand.
    static FirstShiftBarrier* Create(VaelWorld& world, DVec3 near);

    /// Every frame: whether it closes the way, and how much it glows besides for `who` comes near; 0 to 1.
    void Show(bool closed, float pulse, DVec3 who);

private:
    Ref<MeshRenderer> light;
    Ref<BoxCollider> wall;
    float shown = 0;
};
