#pragma once

/// The measures of the building kit that its models and its rules share, in metres.
namespace kit_size {

inline constexpr float Cell = 8;                          ///< a square foundation's side, as drawn
inline constexpr float DeckTop = 0.5f;                    ///< of a foundation above its origin
inline constexpr float PierTop = -0.5f, PierWidth = 1.2f; ///< of what a foundation on a hillside stands on
inline constexpr float PierMiddle = 3.3f;                 ///< from the foundation's, along both of its sides
inline constexpr float WallHeight = 3;                    ///< from a deck to the roof or floor above
inline constexpr float FloorThickness = 0.25f;
inline constexpr float Storey = WallHeight + FloorThickness;
inline constexpr float WallThickness = 0.3f;
inline constexpr float CornerSeat = 0.24f; ///< of an edge at each corner, for the joint

inline constexpr float RailHeight = 1.12f;
inline constexpr float StairwellX = 1.5f, StairwellZ = 2.1f; ///< half of the hole in a stairwell floor
inline constexpr float StairwellRailX = 1.64f, StairwellRailZ = 2.2f;
inline constexpr float StairwellGate = 0.04f; ///< from here on its +z side is open

inline constexpr float CatwalkWidth = 1.6f, CatwalkLength = 4;
inline constexpr float CatwalkStairsRun = 5.2f;
inline constexpr float CatwalkSupportDepth = 0.13f;

} // namespace kit_size
