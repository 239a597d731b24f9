#pragma once

// Materials of machines that code animates; each is separate.
namespace material {

inline constexpr const char* LevelLamps = "Vael/Materials/LevelLamps"; ///< "_Level" lights them up
inline constexpr const char* SightFill = "Vael/Materials/SightFill";   ///< "_FillPlane" cuts it off
inline constexpr const char* Slats = "Vael/Materials/Slats";

} // namespace material

void RegisterMachineMaterials();
