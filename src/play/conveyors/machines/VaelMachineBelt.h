#pragma once
#include "engine/graphics/MeshRenderer.h"
#include "play/conveyors/machines/MovingPart.h"
#include "rules/records/Ids.h"

class VaelWorld;

/// The short belt inside a machine that passes capsules on, and the arm that steers them to an output. On the
/// machine's model. In metres and degrees.
class VaelMachineBelt final : public Component {
    COMPONENT(VaelMachineBelt);

public:
    // The model sets these
    Ref<MeshRenderer> slats;
    MovingPart selector;  ///< the arm, or none; it turns about its own y axis
    float pitch = 0.082f; ///< from slat to slat
    float end = 1.6f;     ///< how long the strip of slats is
    Vec2 selectorTip{0};  ///< where the arm's tip is from its hinge, across and along the belt
    /// The arm's angle for capsules that leave at +z or +x; for those that leave at −x it is 0.
    float selectorSwing = 0;

    /// A capsule in the machine: its x across and z along the belt, and the x of the port that it leaves by.
    struct Crossing {
        float x, z, port;
    };
    /// Returns the angle in degrees that the arm should turn to. `now` is the angle that it has been turning
    /// to.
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
