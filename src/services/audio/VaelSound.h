#pragma once
#include <cstdint>

/// The game's common sound effects. The values are positions in an array, so they run from 0 without gaps.
enum class VaelSound : int32_t {
    Walking = 0,
    Jump = 1,
    Land = 2,
    ToolSwap = 3,
    Brushing = 4,
    RegionCleaned = 5,
    Purchase = 6,
    UiHover = 7,
    UiClick = 8,
    UiError = 9,
    StructureOut = 10,
    Motor = 11,
    VehicleDump = 12,
    JetpackBurst = 13,
    GravityBootsOn = 14,
    GravityBootsOff = 15,
};
inline constexpr int VaelSoundCount = 16;
