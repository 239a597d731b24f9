#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

class VaelWorld;

/// A flag or survey site as it stands in the scene. The landmark field makes and ends them.
class IVaelLandmarkView : public Component {
    COMPONENT(IVaelLandmarkView);

public:
    /// Puts it onto its ground, raised or not.
    virtual void SetUp(VaelWorld& world, int landmark) = 0;
    virtual void Raise() = 0;
    virtual void Lower() = 0; ///< the host has refused it
    /// The place where raising it is celebrated.
    virtual DVec3 Head() const = 0;
};
