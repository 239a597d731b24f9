#pragma once

/// Registers "Vael/Collector", the building that takes the moon's dust.
void RegisterCollector();

/// The signs over the doors, "Vael/Stations/" + site + "_station_logo", and the material that shows them.
void RegisterStationLogos();
inline constexpr const char* StationLogo = "Vael/Stations/Logo";
void RegisterUpgradeHologram();
inline constexpr const char* UpgradeHologram = "Vael/Hologram/UpgradeHologram";
inline constexpr const char* HologramEmitter = "Vael/Hologram/Emitter";
inline constexpr const char* Greenery = "Vael/Collector/Greenery";
inline constexpr const char* WhiteboardPaper = "Vael/Collector/WhiteboardPaper";
