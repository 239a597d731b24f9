#pragma once
#include "Game.h"
#include "engine/scene/Component.h"

class Prompts;
class VaelWalker;

/// What the player can do with a thing that they look at. It sits on the thing, at or above its colliders. On
/// the player's own object it is offered wherever they look, as for what they hold.
class Interaction : public Component {
    COMPONENT(Interaction);

public:
    /// How far away the thing can be used: metres from the player's eyes to the point they look at.
    virtual float Reach(const VaelWalker& player) const { return reach; }
    /// Asks for keys and acts on them. Called in every frame in which the player may use the thing.
    virtual void Offer(Prompts& prompts) {}

    float reach = 3;
};
