#pragma once

/// Registers "Gallery/Crew", sixteen astronauts at work on the moon, each with a look and a tool of his own,
/// and "Gallery/Sweeper", one with the extra wide broom.
void RegisterCrewScene();
