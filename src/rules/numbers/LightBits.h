#pragma once
#include <cstdint>

/// Bits that decide what a lamp lights: all renderers whose light mask shares a bit with the lamp's mask. Of
/// these, only those that share a bit with its caster mask throw shadows.
namespace light_bit {
inline constexpr uint32_t Outside = 1;
inline constexpr uint32_t Building = 2;   ///< the inner faces of a station's hall
inline constexpr uint32_t Indoors = 4;    ///< furniture, players and other things in such a hall
inline constexpr uint32_t GarageHall = 8; ///< the inside of a garage, and the players and vehicles in it
inline constexpr uint32_t OwnBody = 16;   ///< the player's own body while only its shadow is drawn
inline constexpr uint32_t Facade = 32;    ///< the outer faces of stations, lit by lamps in front of them
} // namespace light_bit
