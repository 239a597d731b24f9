#pragma once

/// Registers "Gallery/Crew", sixteen astronauts at work on the moon, each with their own look and tool,
/// "Gallery/Sweeper", one with the extra wide broom, and "Gallery/Riders", some in and behind vehicles.
void RegisterCrewScene();
