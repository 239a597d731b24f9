#pragma once
#include "Game.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/BoxCollider.h"

class VaelWorld;

/// A wall of light in a station's doorway that keeps new players inside until they have their first tool. On
/// an object of the station's building.
class FirstShiftBarrier final : public Component {
    COMPONENT(FirstShiftBarrier);

public:
    /// Creates a barrier in the doorway of the station nearest to a point. Null while no station's building
    /// stands.
    static FirstShiftBarrier* Create(VaelWorld& world, DVec3 near);

    /// Updates the barrier; call it in every frame. `closed` says whether it blocks the doorway, `pulse` how
    /// strongly it glows, 0 to 1. It also glows when a player at `who` comes near.
    void Show(bool closed, float pulse, DVec3 who);

private:
    Ref<MeshRenderer> light;
    Ref<BoxCollider> wall;
    float shown = 0;
};
