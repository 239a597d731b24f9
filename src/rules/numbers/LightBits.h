#pragma once
#include <cstdint>

/// A lamp lights, and throws shadows from, what shares a bit with its masks.
namespace light_bit {
inline constexpr uint32_t Outside = 1;
inline constexpr uint32_t Building = 2;   ///< the inner faces of halls
inline constexpr uint32_t Indoors = 4;    ///< what stands or walks in them
inline constexpr uint32_t GarageHall = 8; ///< the same in a garage
inline constexpr uint32_t OwnBody = 16;   ///< of the player who looks out of it
inline constexpr uint32_t Facade = 32;    ///< the outer faces of stations, for lamps that graze them
} // namespace light_bit
