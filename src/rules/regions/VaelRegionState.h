#pragma once
#include <cstdint>

/// How far a region has been cleaned. Takes one byte in saves and crew messages.
enum class VaelRegionState : uint8_t {
    Open = 0,      ///< still to be cleaned
    Completed = 1, ///< cleaned and paid for
    Empty = 2,     ///< never had dust, or lies under a station
};
