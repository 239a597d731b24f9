#pragma once

/// Registers "Vael/DustCapsule": what dust, sand and stone are carried and shipped in. Its parts, which the
/// game shows and hides: "Dust", made full, with its origin at the bottom; "Gauge", which is empty, and the
/// meshes "Gauge 1" to "Gauge 10" that take its place; "Stone", a block of pressed stone that stands for all
/// else.
void RegisterDustCapsule();
