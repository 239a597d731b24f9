#pragma once

/// "Gallery/Display": all that the display shows over the game, with something in every part of it. The right
/// arrow leads on: on foot, with the building tool, at the wheel.
void RegisterDisplayScene();
