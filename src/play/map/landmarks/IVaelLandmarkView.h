#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

class VaelWorld;

/// A flag or survey site as it stands in the scene. Created and destroyed by `VaelLandmarkField`.
class IVaelLandmarkView : public Component {
    COMPONENT(IVaelLandmarkView);

public:
    /// Puts the landmark onto its ground, and shows it raised if the crew has raised it.
    virtual void SetUp(VaelWorld& world, int landmark) = 0;
    virtual void Raise() = 0;
    virtual void Lower() = 0; ///< undoes `Raise`, because the host has refused it
    /// Where confetti appears when the landmark is raised.
    virtual DVec3 Head() const = 0;
};
