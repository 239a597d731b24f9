#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

/// A robot that cleans by itself. On its model's root; metres and seconds unless told otherwise.
class VaelRobotVacuum final : public Component {
    COMPONENT(VaelRobotVacuum);

public:
    // The model sets these
    float halfLength = 0.65f, halfWidth = 0.65f;
    float cleaningSpeed = 0.9f, travelSpeed = 1.35f, acceleration = 1.2f;
    float turnRate = 150; ///< degrees a second
    float cleaningWidth = 1.3f, cleaningDepth = 0.5f, cleaningOffset = 0.2f;
    float laneOverrun = 0.5f, laneEdgeRun = 0.3f;
    double capacityKilograms = 15, unloadKilogramsPerSecond = 6;
    float bodyHeight = 0.3f, wheelRadius = 0.098f, brushRpm = 120;
    float dustModelledFraction = 0.7f;
    bool immovable = false;              ///< only its like pushes it aside
    float deckHeight = 0, domeShare = 0; ///< where players stand on it; the size of its raised middle
    bool openDeck = false;               ///< they can step into it

    std::vector<Ref<SceneObject>> wheels, brushes;
    std::vector<float> brushDirections; ///< 1 or −1
    Ref<SceneObject> dustFill;          ///< its origin is at its bottom
    std::vector<Vec2> footprint;        ///< across and ahead; empty: an ellipse
};
