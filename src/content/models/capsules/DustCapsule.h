#pragma once

/// Registers "Vael/DustCapsule": a capsule of dust or sand, or a block of stone. The game changes these
/// parts: "Dust", modelled full, with its origin at the bottom; "Gauge", which shows an empty capsule, and
/// the meshes "Gauge 1" to "Gauge 10" that replace it; "Stone", a block of pressed stone that is shown
/// instead of all the others.
void RegisterDustCapsule();
