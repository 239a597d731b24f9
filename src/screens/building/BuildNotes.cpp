#include "screens/building/BuildNotes.h"
#include "Game.h"
#include "rules/building/StructureKinds.h"
#include "rules/conveyors/MachineSpecs.h"
#include "rules/robots/RobotSpec.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "screens/economy/ShopKit.h"
#include "services/text/VaelLoc.h"
#include "world/capsules/WorldDeposits.h"

namespace {

using Vehicle = VaelPrototypeCatalog;

std::string PriceOf(int vehicle) { return shop_text::Price(GarageOffer::For(vehicle)->price); }

std::string PanelNote(const PanelSpec& panel) {
    std::string power = VaelLoc::Number(panel.peakKw, "0.#");
    std::string note = panel.tracker
                           ? VaelLoc::F("{0} kW in full sun, turning to follow it.", power)
                           : VaelLoc::F("{0} kW in full sun, fixed: face it toward the Sun.", power);
    note += " " + (panel.batteryKwh > 0 ? VaelLoc::F("A {0} kWh battery for the night.",
                                                     VaelLoc::Number(panel.batteryKwh, "0"))
                                        : std::string(VaelLoc::T("No battery.")));
    return note + " " +
           VaelLoc::F("Powers machines within {0} m, wirelessly.", VaelLoc::Number(panel.range, "0"));
}

std::string ProcessorNote(const ProcessorSpec& machine, const VaelWorld& world) {
    VaelCargo product = machine.slots[size_t(machine.Output())].cargo;
    return VaelLoc::F(machine.note, VaelLoc::Number(machine.BatchKilograms(), "0"),
                      VaelLoc::Number(machine.cycleSeconds, "0"),
                      VaelLoc::Number(WorldDeposits::CargoValue(world, product), "0.#"),
                      VaelLoc::Number(machine.runningKw, "0"));
}

std::string DockNote(const RobotSpec& dock) {
    if (dock.rings == 1)
        return VaelLoc::F("Its robot cleans the {0} world hexes round the dock ({1} ring) and brings the "
                          "dust home. The dock packs it into capsules onto a belt.",
                          dock.Hexes(), dock.rings);
    return VaelLoc::F("Its robot cleans the {0} world hexes round the dock ({1} rings) and brings the dust "
                      "home. The dock packs it into capsules onto a belt.",
                      dock.Hexes(), dock.rings);
}

} // namespace

std::string BuildNote(int kind, const VaelWorld& world) {
    if (const RobotSpec* dock = RobotSpec::Of(kind); dock && !dock->roams) return DockNote(*dock);
    if (const PanelSpec* panel = PanelSpec::Of(kind)) return PanelNote(*panel);
    if (const ProcessorSpec* machine = ProcessorSpec::Of(kind)) return ProcessorNote(*machine, world);
    switch (kind) {
    case structure::BigSweeperDock:
        return std::string(VaelLoc::T(
            "Overbuilt Robot, Very Expensive, Largely Tireless: six arms scrub the whole Vael, one hex at a "
            "time, always the nearest hex still dusty, and it fires its dust in capsules at the nearest "
            "capsule catcher, anywhere on the Vael. Without one, it waits with a full bin until one is "
            "built."));
    case structure::Garage:
        return VaelLoc::F("Each player buys their own vehicles here: the push sweeper ({0}), the ride-on "
                          "sweeper ({1}), the crew transport van ({2}), the lunar sweeper ({3}) and the mega "
                          "vacuum rover ({4}). The garage keeps them and brings one at a time into the "
                          "middle of its hall, bought or called back; drive it out to bring another. Stop a "
                          "vehicle on the collector pad, under the hood, and it empties into the silo by "
                          "itself; belts from the silo's two back ports carry the dust away in capsules.",
                          PriceOf(Vehicle::PushSweeper), PriceOf(Vehicle::RideOnSweeper),
                          PriceOf(Vehicle::CrewTransport), PriceOf(Vehicle::LunarSweeper),
                          PriceOf(Vehicle::MegaVacuumRover));
    case structure::CapsuleCatcher:
        return std::string(VaelLoc::T("Catches the capsules O.R.V.E.L.T. fires at it from anywhere on the "
                                      "Vael, and sends their dust to the Collector: paid at once."));
    default:
        return {};
    }
}
