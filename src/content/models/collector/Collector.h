#pragma once

/// Registers "Vael/Collector", the building that takes the moon's dust.
void RegisterCollector();

/// Registers the signs over the doors, "Vael/Stations/" + site + "_station_logo", and the material that shows
/// them.
void RegisterStationLogos();
inline constexpr const char* StationLogo = "Vael/Stations/Logo";
/// Registers the materials of the display above the shop for upgrades.
void RegisterUpgradeHologram();
inline constexpr const char* UpgradeHologram = "Vael/Hologram/UpgradeHologram";
inline constexpr const char* HologramEmitter = "Vael/Hologram/Emitter";

/// Registers materials that only the hall uses.
void RegisterHallMaterials();
inline constexpr const char* Greenery = "Vael/Collector/Greenery";
inline constexpr const char* WhiteboardPaper = "Vael/Collector/WhiteboardPaper";
/// `HomePaint` on walls and `HomeCloth` on carpets and blankets are a blue-green that only the hall has.
/// White and orange stand out against it.
inline constexpr const char* HomePaint = "Vael/Collector/HomePaint";
inline constexpr const char* HomeCloth = "Vael/Collector/HomeCloth";
inline constexpr const char* HomeFloor = "Vael/Collector/HomeFloor";
inline constexpr const char* HomeLine = "Vael/Collector/HomeLine"; ///< orange lines on the floor
