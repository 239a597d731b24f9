#pragma once

/// Registers "Vael/Collector", the building that takes the moon's dust.
void RegisterCollector();

/// Registers the signs over the doors, "Vael/Stations/" + site + "_station_logo", and the material that shows
/// them.
void RegisterStationLogos();
inline constexpr const char* StationLogo = "Vael/Stations/Logo";
void RegisterUpgradeHologram();
inline constexpr const char* UpgradeHologram = "Vael/Hologram/UpgradeHologram";
inline constexpr const char* HologramEmitter = "Vael/Hologram/Emitter";

/// Registers materials that only the hall uses.
void RegisterHallMaterials();
inline constexpr const char* Greenery = "Vael/Collector/Greenery";
inline constexpr const char* WhiteboardPaper = "Vael/Collector/WhiteboardPaper";
/// The colour of home: a blue green on walls and cloth, against which white and orange stand out.
inline constexpr const char* HomePaint = "Vael/Collector/HomePaint";
inline constexpr const char* HomeCloth = "Vael/Collector/HomeCloth";
inline constexpr const char* HomeFloor = "Vael/Collector/HomeFloor";
inline constexpr const char* HomeLine = "Vael/Collector/HomeLine"; ///< painted on the floor
