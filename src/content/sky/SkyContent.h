#pragma once

/// Registers the material of the moon's sky, "Vael/Sky", with its picture of the Earth.
void RegisterSky();
