#pragma once
#include "engine/maths/Vector.h"
#include "rules/conveyors/MachineSpecs.h"
#include "rules/records/VaelProductionSnapshot.h"

/// The present state of a machine or panel of the power grid. Shares in a slot are in the order in which
/// players brought them.
struct VaelProductionState : VaelProductionSnapshot {
    using Store = std::vector<PlayerShare>;

    int kind = 0;
    const ProcessorSpec* spec = nullptr; ///< none for a panel
    const PanelSpec* panel = nullptr;    ///< none for a machine
    int32_t cycles = 0;                  ///< finished since the world was loaded
    bool heard = false;                  ///< a guest knows the state of the host's
    double lastInput = 0;                ///< game time

    /// What lies at an input that takes something else.
    struct {
        VaelCargo cargo = VaelCargo::Dust, wanted = VaelCargo::Dust;
        double until = 0; ///< game time
    } misfit;

    /// Shares of what a machine needs: with less than the first it stands still, with less than the second it
    /// runs slower, and players are told.
    static constexpr float StallPower = 0.08f, FullPower = 0.999f;
    // Power, as it was shared last
    float power = 0;                     ///< share of what a machine needs, 0 to 1
    float demandKw = 0;                  ///< of a machine
    float usedKw = 0;                    ///< by a machine; what a panel makes
    const char* powerStatus = nullptr;   ///< English: why it has none
    float suppliedKw = 0, batteryKw = 0; ///< of a panel: to machines, into its battery
    float sunFactor = 0;                 ///< share of its peak
    bool daylight = false;
    Vec3 sunAim{0}; ///< to which a tracker turns
    float trackerTilt = 0;

    static double Total(const Store& store);
    double Stored(int slot) const { return spec ? Total(stores[size_t(slot)]) : 0; }
    double Capacity(int slot) const { return spec ? spec->slots[size_t(slot)].capacity : 0; }
    double Room(int slot) const { return std::max(0.0, Capacity(slot) - Stored(slot)); }

    static void Put(Store& store, PlayerId owner, double kilograms);
    /// Returns what was moved. Each part stays its owner's.
    static double Move(Store& from, Store& to, double kilograms);

    /// How much of a batch it could work on now; 0: it can't begin a cycle.
    double NextBatch(double now) const;
    void Start(double batch);
    void Finish();
};
