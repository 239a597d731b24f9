#include "rules/conveyors/MachineSpecs.h"
#include "rules/building/StructureKinds.h"
#include "services/text/VaelLoc.h"

using enum VaelCargo;

const ProcessorSpec* ProcessorSpec::Of(int kind) {
    static constexpr Slot ChamberSlots[] = {{Dust, 20}, {Dust, chamber::BatchKg}, {Sand, 10}};
    static constexpr Slot PressSlots[] = {
        {Dust, 12}, {Sand, 12}, {Dust, press::DustPerBlockKg}, {Sand, press::SandPerBlockKg}, {Stone, 10}};
    static constexpr ProcessorSpec Chamber{.product = VaelLoc::N("sand"),
                                           .runningKw = 10,
                                           .cycleSeconds = 12,
                                           .slots = ChamberSlots,
                                           .output = chamber::SandOut};
    static constexpr ProcessorSpec Press{.product = VaelLoc::N("vael stone"),
                                         .runningKw = 18,
                                         .cycleSeconds = 6,
                                         .slots = PressSlots,
                                         .output = press::StoneOut};
    if (kind == structure::PressureChamber) return &Chamber;
    return kind == structure::StonePress ? &Press : nullptr;
}

int ProcessorSpec::InputFor(int kind, VaelCargo cargo) {
    if (cargo == Dust && Of(kind)) return 0;
    return cargo == Sand && kind == structure::StonePress ? int(press::SandIn) : -1;
}

const PanelSpec* PanelSpec::Of(int kind) {
    static constexpr PanelSpec Post{3, 0, 16, 25, 25}, Twin{7.5f, 4, 24, 30, 30},
        Tracker{16, 10, 34, 35, 50, true};
    switch (kind) {
    case structure::SolarPost:
        return &Post;
    case structure::SolarTwin:
        return &Twin;
    case structure::SolarTracker:
        return &Tracker;
    default:
        return nullptr;
    }
}
