#pragma once
#include "Game.h"
#include "engine/graphics/StillThings.h"

/// The light that the windows of a lit room throw on the ground in front of a wall of this length: a look of
/// its own, because walls are also shown as previews. Its origin is the wall's, +z is outdoors.
std::shared_ptr<const StillLook> LightOfWindows(float wallLength);
