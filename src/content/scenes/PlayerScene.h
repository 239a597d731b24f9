#pragma once

/// Registers "Gallery/Player": the game with vehicles to drive and ride in, and decks that move. They only go
/// round in circles, so that what the player does in and on them can be tried alone. Also registers
/// "Gallery/Look", where players choose how they look, and "Gallery/FieldManual".
void RegisterPlayerScene();
