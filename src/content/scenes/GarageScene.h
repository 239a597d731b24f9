#pragma once

/// "Gallery/Garage": a garage with money to spend; the player stands before its order desk.
void RegisterGarageScene();
