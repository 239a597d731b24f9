#pragma once

// Materials whose look is changed by code. `OnePaint`, which merges most materials of a part into one, leaves
// them as they are.
namespace material {

inline constexpr const char* LevelLamps = "Vael/Materials/LevelLamps"; ///< a row of lamps, lit up to "_Level"
/// Fills a sight glass up to "_FillPlane".
inline constexpr const char* SightFill = "Vael/Materials/SightFill";
/// The moving slats of splitters and mergers.
inline constexpr const char* Slats = "Vael/Materials/Slats";

} // namespace material

void RegisterMachineMaterials();
