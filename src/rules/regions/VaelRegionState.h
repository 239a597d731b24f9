#pragma once
#include <cstdint>

/// How far the cleaning of a region is, one byte each in saves and crew messages.
enum class VaelRegionState : uint8_t {
    Open = 0,      ///< still to be cleaned
    Completed = 1, ///< cleaned and paid
    Empty = 2,     ///< never had dust, or lies under a station
};
