#include "rules/conveyors/MachineSpecs.h"
#include "rules/building/StructureKinds.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

using enum VaelCargo;

namespace {

constexpr ProcessorSpec::Slot ChamberSlots[] = {
    {Dust, 20, VaelLoc::N("Waiting for dust")}, {Dust, 5}, {Sand, 10}};
constexpr ProcessorSpec::Slot PressSlots[] = {{Dust, 12, VaelLoc::N("Waiting for dust")},
                                              {Sand, 12, VaelLoc::N("Waiting for sand")},
                                              {Dust, 1},
                                              {Sand, 1},
                                              {Stone, 10}};

constexpr ProcessorSpec Processors[] = {
    {.kind = structure::PressureChamber,
     .runningKw = 10,
     .cycleSeconds = 12,
     .patience = 3,
     .slots = ChamberSlots,
     .takes = VaelLoc::N("dust"),
     .product = VaelLoc::N("sand"),
     .title = VaelLoc::N("DUST INTO SAND"),
     .works = VaelLoc::N("Pressing dust into sand"),
     .note =
         VaelLoc::N("Presses vael dust into vael sand, up to {0} kg every {1} s. Sand sells for {2}× dust. "
                    "Needs {3} kW from solar panels in range.")},
    {.kind = structure::StonePress,
     .runningKw = 18,
     .cycleSeconds = 6,
     .patience = 0,
     .slots = PressSlots,
     .takes = VaelLoc::N("dust or sand"),
     .product = VaelLoc::N("vael stone"),
     .title = VaelLoc::N("DUST + SAND INTO VAEL STONE"),
     .works = VaelLoc::N("Firing and pressing vael stone"),
     .note =
         VaelLoc::N("Fires 1 kg of dust and 1 kg of sand into a {0} kg vael stone block every {1} s. Stone "
                    "sells for {2}× dust. Needs {3} kW.")},
};

} // namespace

double ProcessorSpec::BatchKilograms() const {
    double sum = 0;
    for (int input = 0; input < Inputs(); input++) sum += slots[size_t(Inputs() + input)].capacity;
    return sum;
}

const ProcessorSpec* ProcessorSpec::Of(int kind) {
    auto found = std::ranges::find(Processors, kind, &ProcessorSpec::kind);
    return found == std::end(Processors) ? nullptr : found;
}

int ProcessorSpec::InputFor(int kind, VaelCargo cargo) {
    const ProcessorSpec* spec = Of(kind);
    for (int input = 0; spec && input < spec->Inputs(); input++) {
        if (spec->slots[size_t(input)].cargo == cargo) return input;
    }
    return -1;
}

constexpr PanelSpec PanelSpec::Post{3, 0, 16, 25, 25}, PanelSpec::Twin{7.5f, 4, 24, 30, 30},
    PanelSpec::Tracker{16, 10, 34, 35, 50, true};

const PanelSpec* PanelSpec::Of(int kind) {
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
