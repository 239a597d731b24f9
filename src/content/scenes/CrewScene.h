#pragma once

/// Registers three scenes with astronauts on the moon. "Gallery/Crew" has sixteen, with different looks,
/// tools and poses, "Gallery/Sweeper" one with the extra wide broom, and "Gallery/Riders" some in and behind
/// vehicles.
void RegisterCrewScene();
