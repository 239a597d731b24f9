#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/text/VaelLoc.h"

using Item = VaelPrototypeCatalog::Item;
using Work = VaelPrototypeCatalog::Work;

namespace {

constexpr float Reach = 5.5f, Speed = 5, Turn = 65; // for items with no reach or drive of their own
constexpr float VehicleDepth = 0.8f, VehicleReach = 6;

/// The text that explains how to drive a vehicle, by what the vehicle does.
const char* DrivingHint(Work work) {
    switch (work) {
    case Work::Clean:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | LMB toggle cleaning");
    case Work::Scan:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | LMB scan");
    case Work::Lift:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | Hold LMB lift");
    case Work::Service:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | LMB service tools");
    case Work::Power:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | LMB recharge");
    case Work::Auto:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | LMB toggle autopilot");
    default:
        return VaelLoc::N(
            "W drive | S brake/reverse | A/D steer | Shift boost | F exit | T cargo | Cargo transport");
    }
}

constexpr Item Tool(const char* name, Work work, float width, float depth, float reach, const char* hint) {
    return {name, hint, work, width, depth, reach, Speed, Turn, 0};
}
Item Driven(const char* name, Work work, float speed, float turn, int cargo, float width, double kilograms,
            float heft = 1) {
    return {name,  DrivingHint(work), work, width, VehicleDepth, VehicleReach, speed, turn,
            cargo, kilograms,         heft};
}
constexpr Item Worn(const char* name, Work work, int kilograms, const char* hint) {
    return {name, hint, work, 0.5f, 0.2f, Reach, Speed, Turn, kilograms};
}
constexpr Item Station(const char* name, Work work, float size, int cargo, const char* hint) {
    return {name, hint, work, size, size, Reach, Speed, Turn, cargo};
}

} // namespace

// One row per line
// clang-format off
std::span<const Item> VaelPrototypeCatalog::Tools() {
    static constexpr Item Rows[] = {
        Tool(VaelLoc::N("Toothbrush"), Work::Clean, 0.045f, 0.024f, 5.5f, VaelLoc::N("LMB clean with the original toothbrush")),
        Tool(VaelLoc::N("Hand brush"), Work::Clean, 0.12f, 0.06f, 5.5f, VaelLoc::N("LMB clean with the original hand brush")),
        Tool(VaelLoc::N("Household broom"), Work::Clean, 0.4f, 0.14f, 5.5f, VaelLoc::N("LMB sweep with the original broom")),
        Tool(VaelLoc::N("Wide broom"), Work::Clean, 0.7f, 0.18f, 5.5f, VaelLoc::N("LMB sweep a wider strip")),
        Tool(VaelLoc::N("Extra wide broom"), Work::Clean, 1.1f, 0.24f, 5.5f, VaelLoc::N("LMB sweep with the largest original broom")),
        Tool(VaelLoc::N("Detail brush"), Work::Clean, 0.08f, 0.04f, 4, VaelLoc::N("LMB precision cleaning: 8 cm head")),
        Tool(VaelLoc::N("Angled edge brush"), Work::Clean, 0.3f, 0.07f, 5, VaelLoc::N("LMB narrow edge cleaning: angled 30 cm head")),
        Tool(VaelLoc::N("Telescopic brush"), Work::Clean, 0.45f, 0.12f, 8, VaelLoc::N("LMB reach dust up to 8 m away")),
        Tool(VaelLoc::N("Regolith rake"), Work::Clean, 1.15f, 0.4f, 5, VaelLoc::N("Hold LMB to rake a broad, shallow strip")),
        Tool(VaelLoc::N("Crust scraper"), Work::Clean, 0.32f, 0.3f, 3.5f, VaelLoc::N("LMB scrape a compact, deep patch")),
        Tool(VaelLoc::N("Rotary scrubber"), Work::Clean, 0.65f, 0.65f, 4.5f, VaelLoc::N("Hold LMB to scrub with a rotating head")),
        Tool(VaelLoc::N("Twin-disc polisher"), Work::Clean, 1.25f, 0.65f, 4.5f, VaelLoc::N("Hold LMB for a wide twin-disc cleaning pass")),
        Tool(VaelLoc::N("Hand vacuum"), Work::Clean, 0.22f, 0.3f, 4, VaelLoc::N("Hold LMB to collect dust through the small nozzle")),
        Tool(VaelLoc::N("Backpack vacuum"), Work::Clean, 0.7f, 0.55f, 6, VaelLoc::N("Hold LMB for steady collection with a wider hose")),
        Tool(VaelLoc::N("Cyclone collector"), Work::Clean, 1.5f, 1, 6, VaelLoc::N("Hold LMB for high-volume collection; uses more energy")),
        Tool(VaelLoc::N("Electrostatic wand"), Work::Clean, 0.9f, 0.7f, 6, VaelLoc::N("Hold LMB for a gentle, broad particle pickup")),
        Tool(VaelLoc::N("Magnetic separator"), Work::Clean, 0.45f, 0.45f, 5, VaelLoc::N("Hold LMB to test a focused pickup head on lunar dust")),
        Tool(VaelLoc::N("Dust scanner"), Work::Scan, 0.2f, 0.2f, 24, VaelLoc::N("LMB scan the aimed area; cyan markers show remaining dust")),
        Tool(VaelLoc::N("Regolith sieve"), Work::Clean, 0.95f, 0.75f, 4, VaelLoc::N("Hold LMB for a slow, wide screening pass")),
        Tool(VaelLoc::N("Capsule grabber"), Work::Grab, 0.3f, 0.3f, 10, VaelLoc::N("LMB retrieve an aimed capsule up to 10 m away; Q drop/throw")),
    };
    return Rows;
}

std::span<const Item> VaelPrototypeCatalog::Vehicles() {
    static const Item Rows[] = {
        Driven(VaelLoc::N("Push sweeper"), Work::Clean, 2.8f, 145, 1, 0.9f, 100),
        Driven(VaelLoc::N("Ride-on sweeper"), Work::Clean, 7.2f, 100, 2, 1.5f, 500),
        Driven(VaelLoc::N("Compact utility rover"), Work::Transport, 9, 85, 2, 1, 200),
        Driven(VaelLoc::N("Long-range scout"), Work::Scan, 14, 72, 1, 1, 100),
        Driven(VaelLoc::N("Crew transport"), Work::Transport, 7, 55, 4, 1, 400, 0.8f),
        Driven(VaelLoc::N("Cargo buggy"), Work::Transport, 8, 80, 3, 1, 300),
        Driven(VaelLoc::N("Capsule carrier"), Work::Transport, 6, 65, 8, 1, 800),
        Driven(VaelLoc::N("Heavy dust hauler"), Work::Transport, 5, 40, 12, 1, 1200),
        Driven(VaelLoc::N("Articulated hauler"), Work::Transport, 6, 55, 10, 1, 1000),
        Driven(VaelLoc::N("Tracked sweeper"), Work::Clean, 4, 95, 4, 2, 400),
        Driven(VaelLoc::N("Wide-area sweeper"), Work::Clean, 5.5f, 45, 4, 3.2f, 400),
        Driven(VaelLoc::N("Vacuum tanker"), Work::Clean, 4.5f, 50, 8, 2.4f, 800),
        Driven(VaelLoc::N("Regolith loader"), Work::Clean, 4, 65, 4, 1.8f, 400),
        Driven(VaelLoc::N("Excavator crawler"), Work::Clean, 2.8f, 85, 3, 1.1f, 300),
        Driven(VaelLoc::N("Crane rover"), Work::Lift, 4, 55, 2, 1, 200),
        Driven(VaelLoc::N("Forklift rover"), Work::Lift, 3.5f, 90, 2, 1, 200),
        Driven(VaelLoc::N("Mobile workshop"), Work::Service, 6, 50, 4, 1, 400),
        Driven(VaelLoc::N("Battery tender"), Work::Power, 5, 60, 4, 1, 400),
        Driven(VaelLoc::N("Survey crawler"), Work::Scan, 3.5f, 100, 1, 1, 100),
        Driven(VaelLoc::N("Autonomous sweeper"), Work::Auto, 3, 90, 1, 0.95f, 100),
        Driven(VaelLoc::N("Lunar sweeper"), Work::Clean, 6.5f, 70, 4, 2.8f, 1200, 0.75f),
        Driven(VaelLoc::N("Mega vacuum rover"), Work::Clean, 5, 48, 6, 3.7f, 3000, 0.55f),
    };
    return Rows;
}

std::span<const Item> VaelPrototypeCatalog::Inventory() {
    static constexpr Item Rows[] = {
        Worn(VaelLoc::N("2 kg capacity trial"), Work::Capacity, 2, VaelLoc::N("Adds 2 kg to your normal capacity")),
        Worn(VaelLoc::N("5 kg capacity trial"), Work::Capacity, 5, VaelLoc::N("Adds 5 kg to your normal capacity")),
        Worn(VaelLoc::N("10 kg capacity trial"), Work::Capacity, 10, VaelLoc::N("Adds 10 kg to your normal capacity")),
        Worn(VaelLoc::N("25 kg capacity trial"), Work::Capacity, 25, VaelLoc::N("Adds 25 kg to your normal capacity")),
        Worn(VaelLoc::N("50 kg capacity trial"), Work::Capacity, 50, VaelLoc::N("Adds 50 kg to your normal capacity")),
        Worn(VaelLoc::N("Quick-access belt"), Work::QuickSwap, 0, VaelLoc::N("T cycles through all 20 test tools")),
        Worn(VaelLoc::N("Utility backpack"), Work::Capacity, 75, VaelLoc::N("Adds 75 kg capacity")),
        Worn(VaelLoc::N("Sealed dust pouch"), Work::Pack, 10, VaelLoc::N("T packs a small 1 kg capsule")),
        Worn(VaelLoc::N("Sample capsule set"), Work::Pack, 5, VaelLoc::N("T packs a 0.25 kg sample capsule")),
        Worn(VaelLoc::N("Reinforced canister"), Work::Pack, 30, VaelLoc::N("T packs 10 kg; reinforced capsule has reduced bounce")),
        Worn(VaelLoc::N("Large dust capsule"), Work::Pack, 100, VaelLoc::N("T packs up to 100 kg in one capsule")),
        Worn(VaelLoc::N("Compression cartridge"), Work::Capacity, 150, VaelLoc::N("Adds 150 kg carrying capacity")),
        Worn(VaelLoc::N("Split-compartment pack"), Work::Sort, 60, VaelLoc::N("Adds 60 kg; T displays a three-compartment mass breakdown")),
        Worn(VaelLoc::N("Capsule sling"), Work::Grab, 20, VaelLoc::N("T sling a nearby capsule / T place it; your hands stay free")),
        Worn(VaelLoc::N("Magnetic tool holster"), Work::QuickSwap, 0, VaelLoc::N("T switches between the last two test tools")),
        Worn(VaelLoc::N("Portable battery pack"), Work::Power, 0, VaelLoc::N("Adds 100 energy; T transfers reserve energy to your tool")),
        Worn(VaelLoc::N("Spare brush kit"), Work::Service, 0, VaelLoc::N("T replaces a brush head: restores its working efficiency")),
        Worn(VaelLoc::N("Capsule labeler"), Work::Label, 0, VaelLoc::N("T label an aimed capsule; label follows it in this session")),
        Worn(VaelLoc::N("Load-balancing harness"), Work::Capacity, 40, VaelLoc::N("Adds 40 kg and a 20% walking speed boost")),
        Worn(VaelLoc::N("Folding cargo crate"), Work::Store, 0, VaelLoc::N("T deploy a crate; F load nearby capsules / T unload at crate")),
    };
    return Rows;
}

std::span<const Item> VaelPrototypeCatalog::Base() {
    static constexpr Item Rows[] = {
        {}, // no item
        Station(VaelLoc::N("Equipment kiosk"), Work::Shop, 2, 0, VaelLoc::N("F open the equipment catalog")),
        Station(VaelLoc::N("Canister rack"), Work::Store, 2, 6, VaelLoc::N("F load nearby capsules | T unload")),
        Station(VaelLoc::N("Cargo locker"), Work::Store, 2, 10, VaelLoc::N("F load nearby capsules | T unload")),
        Station(VaelLoc::N("Floodlight"), Work::Light, 2, 0, VaelLoc::N("F toggle the work light")),
        Station(VaelLoc::N("Solar array"), Work::Solar, 2, 0, VaelLoc::N("Generates energy over time | F collect stored charge")),
        Station(VaelLoc::N("Battery bank"), Work::Power, 2, 0, VaelLoc::N("F transfer stored energy to your tools")),
        Station(VaelLoc::N("Landing pad"), Work::Platform, 5, 0, VaelLoc::N("A solid, walkable platform | F toggle guide lights")),
        Station(VaelLoc::N("Walkway"), Work::Platform, 3, 0, VaelLoc::N("A solid, walkable connection between work areas")),
        Station(VaelLoc::N("Safety barrier"), Work::Barrier, 2, 0, VaelLoc::N("A solid barrier to mark and block an edge")),
        Station(VaelLoc::N("Tool workbench"), Work::Service, 2, 0, VaelLoc::N("F service brush and recharge | T select the next test tool")),
        Station(VaelLoc::N("Vehicle service bay"), Work::Service, 4, 0, VaelLoc::N("F recharge and reset the nearby test vehicle")),
        Station(VaelLoc::N("Charging dock"), Work::Power, 2, 0, VaelLoc::N("F recharge your tool battery")),
        Station(VaelLoc::N("Dust sorting unit"), Work::Sort, 2, 0, VaelLoc::N("F sort your carried dust into three equal capsules")),
        Station(VaelLoc::N("Capsule packing station"), Work::Pack, 2, 0, VaelLoc::N("F pack a 10 kg capsule | T pack all carried dust")),
        Station(VaelLoc::N("Bulk storage silo"), Work::Store, 2, 16, VaelLoc::N("F pack and store carried dust | T unload stored capsules")),
        Station(VaelLoc::N("Cargo transfer arm"), Work::Grab, 2, 4, VaelLoc::N("F collect nearby capsules | T unload them at the arm")),
        Station(VaelLoc::N("Survey terminal"), Work::Scan, 2, 0, VaelLoc::N("F scan dust within 30 m of the terminal")),
        Station(VaelLoc::N("Communications relay"), Work::Scan, 2, 0, VaelLoc::N("F scan an extended 70 m area and locate your test vehicle")),
        Station(VaelLoc::N("Modular workshop"), Work::Shop, 4.5f, 0, VaelLoc::N("Walk inside the hexagonal workshop | F open equipment")),
    };
    return Rows;
}
// clang-format on

const Item* VaelPrototypeCatalog::Get(int category, int row) {
    const std::span<const Item> all[] = {Tools(), Vehicles(), Inventory(), Base()};
    if (category < 0 || category >= int(std::size(all)) || row < 0 || row >= int(all[category].size()))
        return nullptr;
    const Item& item = all[category][size_t(row)];
    return item.name ? &item : nullptr;
}

std::string VaelPrototypeCatalog::VehicleName(int row) { return std::string(VaelLoc::T(Vehicle(row)->name)); }

std::string_view VaelPrototypeCatalog::AuthoredPrefab(int vehicle) {
    switch (vehicle) {
    case PushSweeper:
        return "Vael/Vehicles/PushSweeper";
    case RideOnSweeper:
        return "Vael/Vehicles/RideOnSweeper";
    case CrewTransport:
        return "Vael/Vehicles/CrewTransportVan";
    case LunarSweeper:
        return "Vael/Vehicles/LunarSweeper";
    case MegaVacuumRover:
        return "Vael/Vehicles/MegaVacuumRover";
    default:
        return {};
    }
}

std::string VaelPrototypeCatalog::TrialModel(int category, int row) {
    constexpr const char* Kinds[] = {"Tool", "Vehicle", "Gear", "Station"};
    return std::string("Vael/Trials/") + Kinds[category] + " " + std::to_string(row);
}
