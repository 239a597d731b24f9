#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "play/conveyors/machines/MovingPart.h"
#include "rules/records/Ids.h"

class VaelWorld;

/// The short belt within a machine through which capsules pass, and the arm that steers them to their way
/// out. On the machine's model; metres and degrees.
class VaelMachineBelt final : public Component {
    COMPONENT(VaelMachineBelt);

public:
    // The model sets these
    Ref<MeshRenderer> slats;
    MovingPart selector;     ///< or none: turns about its own y axis
    float pitch = 0.082f;    ///< from slat to slat
    float end = 1.6f;        ///< how long the strip of slats is
    Vec2 selectorTip{0};     ///< from the hinge: across, and along the belt
    float selectorSwing = 0; ///< for capsules that leave on the hinge's positive x side

    /// A capsule in the machine: where it is across and along, and how far across its way out lies.
    struct Crossing {
        float x, z, port;
    };
    /// Where the arm should go, in degrees, when it aims at `now`.
    float Steer(std::span<const Crossing> capsules, float now) const;

    void LateUpdate();

protected:
    void OnStart() override;

private:
    void FindCrossings();

    Ref<VaelWorld> world;
    StructureId machine;
    float angle = 0, velocity = 0, target = 0; ///< of the arm
    std::vector<Crossing> crossings;
};
