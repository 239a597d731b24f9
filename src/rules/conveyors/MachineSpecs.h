#pragma once
#include "rules/records/VaelCargo.h"

#include <span>

/// What a pressure chamber or a stone press holds, needs and makes. Texts are English, and translated where
/// they are shown.
struct ProcessorSpec {
    struct Slot {
        VaelCargo cargo;
        double capacity;               ///< kilograms
        const char* missing = nullptr; ///< for inputs: the text to show while this cargo is missing
    };
    int kind;
    float runningKw;
    float cycleSeconds; ///< at full power
    /// Seconds without new dust, after which it no longer waits for a whole batch of it. 0: it always waits.
    float patience;
    /// What comes in, then what one cycle takes of each, then what comes out.
    std::span<const Slot> slots;
    const char *takes, *product; ///< for texts, such as "dust or sand" and "vael stone"
    const char *title, *works;   ///< such as "DUST INTO SAND" and "Pressing dust into sand"
    /// A text into which kilograms and seconds per cycle, the price compared with dust, and kilowatts are
    /// filled.
    const char* note;

    int Inputs() const { return int(slots.size()) / 2; }
    int Output() const { return int(slots.size()) - 1; }
    double BatchKilograms() const;

    /// None for other kinds of structures.
    static const ProcessorSpec* Of(int kind);
    /// The slot that takes a cargo; −1 when none does.
    static int InputFor(int kind, VaelCargo cargo);
};

// Names for the slots of the pressure chamber and the stone press
namespace chamber {
enum Slot { DustIn, Batch, SandOut };
}
namespace press {
enum Slot { DustIn, SandIn, BatchDust, BatchSand, StoneOut };
}

/// A kind of solar panel.
struct PanelSpec {
    float peakKw; ///< when the sun shines straight onto it
    float batteryKwh;
    float range;          ///< metres within which it links with panels and machines
    float tilt, steepest; ///< degrees from lying flat; a tracker moves between the two
    bool tracker = false; ///< follows the sun

    static const PanelSpec Post, Twin, Tracker;

    /// None for other kinds of structures.
    static const PanelSpec* Of(int kind);
};

/// Whether a kind of structure takes part in the power grid.
inline bool IsPowerNode(int kind) { return ProcessorSpec::Of(kind) || PanelSpec::Of(kind); }

/// Kilograms in one full capsule or block.
constexpr double UnitKilograms(VaelCargo cargo) { return cargo == VaelCargo::Stone ? 2 : 1; }
