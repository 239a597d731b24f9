#pragma once

/// Registers "Gallery/Crew", sixteen astronauts at work on the moon, each with a look and a tool of his own,
/// and "Gallery/Sweeper", one with the extra wide broom. The README's picture is
///   picture Gallery/Sweeper --size 1600 900 ready frames 90 day 0.64 look 187 -4 frames 30
///     sweep 2.7 16 1.3 5.2 2.2 frames 70 sweep 1.3 5.2 0.9 4 2.2 frames 12 shot first-walk.png
void RegisterCrewScene();
