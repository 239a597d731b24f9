#pragma once
#include "Game.h"
#include "engine/maths/Colour.h"
#include "engine/scene/SceneObject.h"

#include <string>

/// A dock of a robot vacuum, with its hexagonal plate, its store and its area. On its model; metres.
class VaelRobotDock final : public Component {
    COMPONENT(VaelRobotDock);

public:
    static constexpr const char* ParkedPreview = "Parked preview"; ///< a robot that only menus show

    // The model sets these
    std::string displayName = "Robot vacuum dock";
    std::string robotTemplate; ///< path of its robot's model
    Ref<SceneObject> dustFill;
    float dustModelledFraction = 0.5f; ///< how full the store is when the fill has its size in the model
    Vec3 dockPosition{0};
    float baseApothem = 1.085f; ///< from the middle to a flat side of the plate
    float deckHeight = 0.06f, edgeHeight = 0.01f, rampRun = 0.13f;
    int rings = 1; ///< of cells round its own that its robot cleans
    double capacityKilograms = 100;
    Colour areaColour{0, 0.5f, 1, 0.85f};
};
