#pragma once

/// Registers "Vael/DustCapsule", in which dust, sand and stone are carried and shipped. Its parts, which the
/// game shows and hides: "Dust", modelled full, with its origin at the bottom; "Gauge", which is empty, and
/// the meshes "Gauge 1" to "Gauge 10" that replace it; "Stone", a block of pressed stone that represents
/// everything else.
void RegisterDustCapsule();
