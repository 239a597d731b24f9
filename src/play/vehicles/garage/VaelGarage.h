#pragma once
#include "Game.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"

/// A garage: its hall, where vehicles stand and are delivered, and the hood and silo that take their dust. On
/// its model; metres.
class VaelGarage final : public Component {
    COMPONENT(VaelGarage);

public:
    // The model sets these
    std::vector<Ref<SceneObject>> bays; ///< one for each vehicle on offer, in that order
    Ref<Collider> orderDesk;
    Ref<SceneObject> unloadPoint; ///< the middle of the pad
    Ref<SceneObject> collectorHood, collectorBellows;
    Ref<Renderer> hoodRenderer;
    int hoodLightSlot = -1;   ///< the material of its ring of light
    float hoodHeight = 0.32f; ///< from its rim up to its origin
    float bellowsLength = 0.435f, hoodTravel = 1.6f;
    Ref<SceneObject> siloDust;
    Vec2 siloDustTravel{-3.11f, 1.11f}; ///< of an empty and a full silo, from its place in the model
    Ref<Renderer> halo;                 ///< round the place of delivery
    int haloLightSlot = -1;
};
