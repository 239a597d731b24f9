#pragma once

/// Registers the sky's material, "Vael/Sky", with its pictures of the Earth and the galaxy.
void RegisterSky();
