#pragma once
#include "rules/records/VaelCargo.h"

#include <span>

/// What a machine that turns dust into heavier cargo holds, needs and makes. Texts are English, and
/// translated where they are shown.
struct ProcessorSpec {
    struct Slot {
        VaelCargo cargo;
        double capacity;               ///< kilograms
        const char* missing = nullptr; ///< for what comes in: says that it is lacking
    };
    int kind;
    float runningKw;
    float cycleSeconds; ///< at full power
    float patience;     ///< seconds without new dust, after which it works on less than a batch; 0: never
    /// What comes in, then what one cycle takes of each, then what comes out.
    std::span<const Slot> slots;
    const char *takes, *product; ///< "dust or sand", "vael stone"
    const char *title, *works;   ///< what it makes of what; what it is doing
    const char* note;            ///< kilograms a cycle, its seconds, how much more it sells for, kilowatts

    int Inputs() const { return int(slots.size()) / 2; }
    int Output() const { return int(slots.size()) - 1; }
    double BatchKilograms() const;

    /// None for other kinds of structures.
    static const ProcessorSpec* Of(int kind);
    /// The slot that takes a cargo; −1 when none does.
    static int InputFor(int kind, VaelCargo cargo);
};

// The slots of those that have views of their own
namespace chamber {
enum Slot { DustIn, Batch, SandOut };
}
namespace press {
enum Slot { DustIn, SandIn, BatchDust, BatchSand, StoneOut };
}

/// A kind of solar panel.
struct PanelSpec {
    float peakKw; ///< with the sun square on it
    float batteryKwh;
    float range;          ///< metres within which it links with panels and machines
    float tilt, steepest; ///< degrees from lying flat
    bool tracker = false; ///< follows the sun

    static const PanelSpec Post, Twin, Tracker;

    /// None for other kinds of structures.
    static const PanelSpec* Of(int kind);
};

/// Whether a kind of structure takes part in the power grid.
inline bool IsPowerNode(int kind) { return ProcessorSpec::Of(kind) || PanelSpec::Of(kind); }

/// Kilograms in one full capsule or block.
constexpr double UnitKilograms(VaelCargo cargo) { return cargo == VaelCargo::Stone ? 2 : 1; }
