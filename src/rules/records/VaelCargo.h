#pragma once
#include <cstdint>

/// What a capsule holds.
enum class VaelCargo : uint8_t { Dust, Sand, Stone };

inline constexpr bool Sound(VaelCargo cargo) { return cargo <= VaelCargo::Stone; }
