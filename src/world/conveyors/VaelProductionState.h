#pragma once
#include "engine/maths/Vector.h"
#include "rules/conveyors/MachineSpecs.h"
#include "rules/records/VaelProductionSnapshot.h"

/// The present state of a machine or panel of the power grid. In each slot, players' shares are listed in the
/// order in which the players began to add to it.
struct VaelProductionState : VaelProductionSnapshot {
    using Store = std::vector<PlayerShare>;

    int kind = 0;
    const ProcessorSpec* spec = nullptr; ///< none for a panel
    const PanelSpec* panel = nullptr;    ///< none for a machine
    int32_t cycles = 0;                  ///< finished since the world was loaded
    bool heard = false;                  ///< for guests: the host has sent its state
    double lastInput = 0;                ///< game time when something was last put in

    /// The last capsule that a belt brought to an input for another cargo: what it was, what that input
    /// takes, and until when players are told of it.
    struct {
        VaelCargo cargo = VaelCargo::Dust, wanted = VaelCargo::Dust;
        double until = 0; ///< game time
    } misfit;

    /// Shares of the power that a machine needs. Below the first it stands still; below the second it runs
    /// slower, and players are told so.
    static constexpr float StallPower = 0.08f, FullPower = 0.999f;
    // Power, as it was last shared out
    float power = 0;                     ///< share of what a machine needs, 0 to 1
    float demandKw = 0;                  ///< what a machine needs
    float usedKw = 0;                    ///< used by a machine, or made by a panel
    const char* powerStatus = nullptr;   ///< English text that says why a machine has no power, or null
    float suppliedKw = 0, batteryKw = 0; ///< of a panel: to machines, into its battery (negative: out of it)
    bool spent = false;                  ///< of a panel: its battery ran out, and must recharge first
    float sunFactor = 0;                 ///< what a panel makes, as a share of its peak
    bool daylight = false;
    Vec3 sunAim{0}; ///< the direction that a tracker turns to
    float trackerTilt = 0;

    static double Total(const Store& store);
    double Stored(int slot) const { return spec ? Total(stores[size_t(slot)]) : 0; }
    double Capacity(int slot) const { return spec ? spec->slots[size_t(slot)].capacity : 0; }
    double Room(int slot) const { return std::max(0.0, Capacity(slot) - Stored(slot)); }

    static void Put(Store& store, PlayerId owner, double kilograms);
    /// Returns the kilograms that were moved. They still belong to the same players.
    static double Move(Store& from, Store& to, double kilograms);

    /// Which share of a batch it could work on now, 0 to 1; 0: it can't begin a cycle.
    double NextBatch(double now) const;
    void Start(double batch);
    void Finish();
};
