#pragma once

/// Registers "Gallery/Player": the game with vehicles to drive and ride in, and decks that move. They only go
/// round, so that what the player does in and on them can be tried by itself. And "Gallery/Look", where they
/// choose how they look, and "Gallery/FieldManual".
void RegisterPlayerScene();
