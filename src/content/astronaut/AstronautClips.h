#pragma once

/// Registers the astronaut's movements: `AstronautMotions` under "Vael/Astronaut".
void RegisterAstronautClips();
