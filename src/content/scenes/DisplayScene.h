#pragma once

/// Registers "Gallery/Display": all that the display shows over the game, with something in every part of it.
/// The right arrow key switches between walking, the building tool and driving.
void RegisterDisplayScene();
