#pragma once
#include "Game.h"
#include "engine/graphics/StillThings.h"

/// Returns the light that the windows of a lit room throw on the ground outside. `wallLength` is in metres.
/// The light isn't part of the wall's model, because that also serves for previews. Put it at the wall's
/// origin, with +z pointing outdoors.
std::shared_ptr<const StillLook> LightOfWindows(float wallLength);
