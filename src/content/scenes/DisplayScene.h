#pragma once

/// Registers "Gallery/Display": the in-game display with examples of what it can show. The right arrow key
/// switches between walking, the building tool and driving.
void RegisterDisplayScene();
