#pragma once
#include "Game.h"

namespace engine {
class Component;
}
class VaelWalker;
class VaelWorld;

/// The astronaut of the player at this computer. Null in the menus, and until the astronaut has a world and a
/// camera.
VaelWalker* LocalPlayer();

/// Returns the world that a component belongs to, if it sits on the world's object or on the player's;
/// otherwise null. Also null while the player has no world yet.
VaelWorld* WorldOf(const Component& part);
