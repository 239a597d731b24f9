#pragma once
#include "rules/records/VaelCargo.h"

#include <span>

/// What a machine that turns dust into heavier cargo holds, needs and makes.
struct ProcessorSpec {
    struct Slot {
        VaelCargo cargo;
        double capacity; ///< kilograms
    };
    const char* product; ///< English; translated where it is shown
    float runningKw;
    float cycleSeconds; ///< at full power
    std::span<const Slot> slots;
    int output; ///< the slot from which capsules leave

    /// None for other kinds of structures.
    static const ProcessorSpec* Of(int kind);
    /// The slot that takes a cargo; −1 when none does.
    static int InputFor(int kind, VaelCargo cargo);
};

namespace chamber {
enum Slot { DustIn, Batch, SandOut };
inline constexpr double BatchKg = 5;
inline constexpr double PartBatchSeconds = 3; ///< without new dust, after which it presses less
} // namespace chamber

namespace press {
enum Slot { DustIn, SandIn, BatchDust, BatchSand, StoneOut };
inline constexpr double DustPerBlockKg = 1, SandPerBlockKg = 1, BlockKg = 2;
} // namespace press

/// A kind of solar panel.
struct PanelSpec {
    float peakKw; ///< with the sun square on it
    float batteryKwh;
    float range;          ///< metres within which it links with panels and machines
    float tilt, steepest; ///< degrees from lying flat
    bool tracker = false; ///< follows the sun

    /// None for other kinds of structures.
    static const PanelSpec* Of(int kind);
};

/// Whether a kind of structure takes part in the power grid.
inline bool IsPowerNode(int kind) { return ProcessorSpec::Of(kind) || PanelSpec::Of(kind); }

/// Kilograms in one full capsule or block.
constexpr double UnitKilograms(VaelCargo cargo) { return cargo == VaelCargo::Stone ? press::BlockKg : 1; }
