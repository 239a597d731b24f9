#pragma once

/// Registers "Gallery/Crew": sixteen astronauts at work on the moon, each with a look and a tool of his own, to fly
/// about.
void RegisterCrewScene();
