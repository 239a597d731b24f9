#pragma once

// What code drives on machines; each is a material of its own.
namespace material {

inline constexpr const char* LevelLamps = "Vael/Materials/LevelLamps"; ///< "_Level" lights them up
inline constexpr const char* SightFill = "Vael/Materials/SightFill";   ///< "_FillPlane" cuts it off
inline constexpr const char* Slats = "Vael/Materials/Slats";

} // namespace material

void RegisterMachineMaterials();
