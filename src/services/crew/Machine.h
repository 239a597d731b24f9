#pragma once
#include "Game.h"
#include <array>
#include <atomic>
#include <compare>
#include <cstdint>

/// One player's computer, which the rest of the crew identifies by its net id. Not to be confused with the
/// machines that players build.
struct Machine {
    uint64_t netId = 0;

    explicit operator bool() const { return netId != 0; }
    auto operator<=>(const Machine&) const = default;
};

/// Says which player's computer the running code acts for. In the game this never changes; a test that plays
/// a whole crew in one program switches between several.
class MachineTurn {
public:
    static constexpr int Most = 16; ///< players in a crew
    static int Current() { return current; }
    static void Set(int machine) { current = machine; }

private:
    static inline constinit std::atomic<int> current = 0;
};

/// The state of a service, with a copy for each computer in `MachineTurn`.
template <class T> class PerMachine {
public:
    constexpr PerMachine() = default;
    T& operator*() { return states[size_t(MachineTurn::Current())]; }
    T* operator->() { return &**this; }

private:
    std::array<T, MachineTurn::Most> states{};
};
