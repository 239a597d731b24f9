#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/Ids.h"

class VaelWorld;

/// The view of a robot dock: how full its store is. The world and the robot do everything else. On its model.
class VaelRobotDock final : public Component {
    COMPONENT(VaelRobotDock);

public:
    // The model sets these
    Ref<SceneObject> dustFill;
    float dustModelledFraction = 0.5f; ///< how full the store is when the fill has its size in the model

    void Update();

private:
    Ref<VaelWorld> world;
    StructureId id;
    float shown = -1;
};
