#pragma once

/// Registers three small maps of the whole moon by longitude and latitude, for screens that show it turning:
/// "Vael/UI/NightSky/vael_colour", "…/vael_normal" and "…/vael_dust".
void RegisterMoonMaps();
