#pragma once
#include "Game.h"

namespace engine {
class Component;
}
class VaelWalker;
class VaelWorld;

/// The walker of the player at this machine, once they stand in a world and see it; none in the menus.
VaelWalker* LocalPlayer();

/// The world that a component belongs to, when it sits on the world's object or on a player's; none for a
/// player who has no world yet.
VaelWorld* WorldOf(const Component& part);
