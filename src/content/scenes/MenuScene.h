#pragma once

/// Registers "MainMenu": an astronaut under the Earth, and the menu before them.
void RegisterMenuScene();
