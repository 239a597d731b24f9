#pragma once

// What code drives on machines; each is a material of its own.
namespace material {

inline constexpr const char* LevelLamps = "Vael/Materials/LevelLamps"; ///< "_Level" lights them up
inline constexpr const char* SightDust = "Vael/Materials/SightDust";   ///< "_FillPlane" cuts them off
inline constexpr const char* SightSand = "Vael/Materials/SightSand";
inline constexpr const char* Slats = "Vael/Materials/Slats";

} // namespace material

void RegisterMachineMaterials();
