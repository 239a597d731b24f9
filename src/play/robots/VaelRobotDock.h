#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/Ids.h"

class VaelWorld;

/// Shows how full a robot dock's store is. The world and the robot do everything else. On the dock's model.
class VaelRobotDock final : public Component {
    COMPONENT(VaelRobotDock);

public:
    // The model can set these
    Ref<SceneObject> dustFill;
    float dustModelledFraction = 0.5f; ///< how full the store is when `dustFill` isn't scaled

    void Update();

private:
    Ref<VaelWorld> world;
    StructureId id;
    float shown = -1;
};
