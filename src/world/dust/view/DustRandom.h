#pragma once
#include <cstdint>

/// A small random number generator for effects with dust. It gives the same numbers in every run.
struct DustRandom {
    uint32_t state;

    uint32_t Next() {
        state ^= state << 13;
        state ^= state >> 17;
        return state ^= state << 5;
    }
    /// 0 to 1.
    float Value() { return float(Next() & 0xffff) / 0xffff; }
};
