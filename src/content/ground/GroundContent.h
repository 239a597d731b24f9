#pragma once

/// Registers the material of the moon's ground, "Vael/Ground", and its textures.
void RegisterGround();
