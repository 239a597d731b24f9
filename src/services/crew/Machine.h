#pragma once
#include "Game.h"
#include <array>
#include <atomic>
#include <compare>
#include <cstdint>

/// The computer of one player, as the rest of the crew knows it: by its net id. Not to be confused with the
/// machines that players build.
struct Machine {
    uint64_t netId = 0;

    explicit operator bool() const { return netId != 0; }
    auto operator<=>(const Machine&) const = default;
};

/// Gives each player's machine its own copy of a service's state. The game has one machine; a test that plays
/// a whole crew in one program has several, and says whose turn it is.
class MachineTurn {
public:
    static constexpr int Most = 16; ///< players of a crew
    static int Current() { return current; }
    static void Set(int machine) { current = machine; }

private:
    static inline constinit std::atomic<int> current = 0;
};

template <class T> class PerMachine {
public:
    constexpr PerMachine() = default;
    T& operator*() { return states[size_t(MachineTurn::Current())]; }
    T* operator->() { return &**this; }

private:
    std::array<T, MachineTurn::Most> states{};
};
