#pragma once

/// The measures of the building kit, for its models and its rules, in metres.
namespace kit_size {

inline constexpr float Cell = 8;       ///< the side of a square foundation, before it is fitted
inline constexpr float DeckTop = 0.5f; ///< a foundation's top above its origin
inline constexpr float PierTop = -0.5f, PierWidth = 1.2f; ///< of the piers below a hillside foundation
inline constexpr float PierMiddle = 3.3f;                 ///< from the foundation's middle, along x and z
inline constexpr float WallHeight = 3;                    ///< from a deck to the roof or floor above
inline constexpr float FloorThickness = 0.25f;
inline constexpr float Storey = WallHeight + FloorThickness;
inline constexpr float WallThickness = 0.3f;
inline constexpr float CornerSeat = 0.24f; ///< the part of an edge that a joint takes at each corner

inline constexpr float RailHeight = 1.12f;
inline constexpr float StairwellX = 1.5f, StairwellZ = 2.1f; ///< half of the hole in a stairwell floor
inline constexpr float StairwellRailX = 1.64f, StairwellRailZ = 2.2f;
inline constexpr float StairwellGate = 0.04f; ///< x from which the +z side of its railing is open

inline constexpr float CatwalkWidth = 1.6f, CatwalkLength = 4;
inline constexpr float CatwalkStairsRun = 5.2f;
inline constexpr float CatwalkSupportDepth = 0.13f;

} // namespace kit_size
