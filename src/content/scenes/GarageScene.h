#pragma once

/// Registers "Gallery/Garage": a garage with money to spend; the player stands in front of its order desk.
void RegisterGarageScene();
