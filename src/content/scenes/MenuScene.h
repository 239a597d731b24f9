#pragma once

/// Registers "MainMenu": an astronaut under the Earth, with the menu in front of them.
void RegisterMenuScene();
