#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

class Prompts;
class VaelWalker;

/// What the player can do with an object that they look at. The component is on the object that has the
/// colliders, or on a parent of that object. An interaction on the player's own object, such as one for what
/// they carry, is offered wherever they look.
class Interaction : public Component {
    COMPONENT(Interaction);

public:
    /// How far away the object can be used: metres from the player's eyes to the point they look at.
    virtual float Reach(const VaelWalker& player) const { return reach; }
    /// Offers actions through `prompts`, and does them when their keys are pressed. Called in every frame in
    /// which the player may use the object.
    virtual void Offer(Prompts& prompts) {}

    float reach = 3;
};
