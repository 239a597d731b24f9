#pragma once

/// Registers "Gallery/Player": the game with vehicles that drive in circles, and with a few platforms, some
/// of them moving, to try what the player can do in and on them. Also registers "Gallery/Look", where players
/// choose how they look, and "Gallery/FieldManual".
void RegisterPlayerScene();
