#pragma once

/// Registers "Gallery/Garage": the player stands in front of a garage's order desk, with money to spend.
void RegisterGarageScene();
