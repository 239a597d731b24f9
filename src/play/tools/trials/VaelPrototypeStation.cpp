#include "play/tools/trials/VaelPrototypeStation.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/graphics/Light.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/save/WorldProgress.h"

using Work = VaelPrototypeCatalog::Work;

namespace {

// Rows of stations that do something of their own
enum Row : int {
    Floodlight = 4,
    SolarArray = 5,
    BatteryBank = 6,
    LandingPad = 7,
    Workbench = 10,
    ChargingDock = 12,
    Sorter = 13,
    Silo = 15,
    Terminal = 17,
    Relay = 18,
    Workshop = 19
};

constexpr float SolarRate = 8, BatteryRate = 3;      // charge gained, in percent per second
constexpr float TerminalRange = 30, RelayRange = 70; // how far they scan to each side, in metres
constexpr double BayReach = 10;
constexpr float SiloBeside = 2; // metres beside the silo at which its capsules are packed
constexpr Colour White{0.77f, 0.89f, 1, 1};

/// Returns one of the two actions in a hint, without its key: "F load nearby capsules | T unload" gives "Load
/// nearby capsules" or "Unload".
std::string Offered(std::string_view hint, bool second) {
    size_t bar = hint.find(" | ");
    if (second && bar == hint.npos) return {};
    std::string_view text = second ? hint.substr(bar + 3) : hint.substr(0, bar);
    size_t key = text.find(' ');
    if (key == 1 && text[0] != 'A') text.remove_prefix(2);
    return UpperFirst(text, VaelLoc::Culture());
}

} // namespace

const VaelPrototypeCatalog::Item& VaelPrototypeStation::SpecOf(int row) {
    static constexpr VaelPrototypeCatalog::Item Folding{VaelLoc::N("Folding cargo crate"),
                                                        VaelLoc::N("F load nearby capsules | T unload"),
                                                        Work::Store,
                                                        0.5f,
                                                        0.2f,
                                                        5.5f,
                                                        5,
                                                        65,
                                                        4};
    return row == Crate ? Folding : *VaelPrototypeCatalog::Get(3, row);
}

void VaelPrototypeStation::SetUp(VaelPrototypeEquipment& player, int which) {
    owner = player;
    row = which;
    VaelWorld& world = *player.Object().Get<VaelWalker>()->world;
    if (int capacity = SpecOf(row).capacity) {
        cargo = Object().Add<VaelPrototypeCargo>();
        cargo->SetUp(world, player.StorageFor("station", row), capacity);
    }
    if (row == SolarArray) energy = 0;
    if (row != Floodlight && row != LandingPad && row != Workshop) return;
    SceneObject& lamp = SceneObject::Create("Work light", &Object());
    lamp.SetLocalPosition({0, row == Workshop ? 2.5 : 3, 0});
    light = lamp.Add<Light>();
    light->colour = White;
    light->intensity = 4;
    light->range = row == Workshop ? 6 : 14;
}

void VaelPrototypeStation::Remove() {
    if (cargo) cargo->Release(owner->Object().Get<VaelDustInventory>()->playerId);
    Object().SetActive(false);
    Object().Destroy();
}

void VaelPrototypeStation::Update() {
    bool battery = row == BatteryBank || row == ChargingDock;
    float rate = row == SolarArray ? SolarRate : battery ? BatteryRate : 0;
    energy = std::min(100.0f, energy + rate * Time::Delta());
}

void VaelPrototypeStation::Offer(Prompts& prompts) {
    if (!owner) return;
    std::string_view hint = VaelLoc::T(SpecOf(row).hint);
    if (prompts.Pressed(VaelInput::Action, Offered(hint, false))) return Use(false);
    std::string other = Offered(hint, true);
    if (!other.empty() && prompts.Pressed(VaelInput::Cargo, other)) Use(true);
}

void VaelPrototypeStation::Use(bool otherwise) {
    if (!owner->Object().Get<VaelWalker>()->world->progress.MayChange())
        return owner->Notify(VaelLoc::T("Save unavailable; equipment transfers are paused."));
    switch (SpecOf(row).work) {
    case Work::Shop:
        return owner->ShopAsked();
    case Work::Store:
        return row == Silo && !otherwise ? FillSilo() : UseStore(otherwise);
    case Work::Grab:
        return UseStore(otherwise);
    case Work::Light:
        return UseLight();
    case Work::Platform:
        if (row == LandingPad) return UseLight();
        [[fallthrough]];
    case Work::Barrier:
        return owner->Notify(
            VaelLoc::T("Solid prototype collision is active. Walk on or around the structure."));
    case Work::Solar:
    case Work::Power:
        energy -= owner->Recharge(energy);
        return owner->Notify(VaelLoc::F("Tool {0:0}% / station reserve {1:0}%", owner->Energy(), energy));
    case Work::Service:
        if (row != Workbench) return UseBay();
        return otherwise ? owner->CycleTool() : owner->ServiceTools();
    case Work::Sort:
        return Sort();
    case Work::Pack:
        owner->PackAtPlayer(otherwise ? owner->Object().Get<VaelDustInventory>()->Kilograms() : 10);
        return;
    default:
        break;
    }
    owner->Scan(Object().ExactPosition(), row == Relay ? RelayRange : TerminalRange);
    if (VaelPrototypeVehicle* vehicle = row == Relay ? owner->Vehicle() : nullptr)
        owner->Notify(VaelLoc::F("Relay survey active. Test vehicle: {0:0} m away.",
                                 Distance(vehicle->Object().Position(), Object().Position())));
}

void VaelPrototypeStation::UseStore(bool unload) {
    PlayerId player = owner->Object().Get<VaelDustInventory>()->playerId;
    if (!unload)
        return owner->Notify(VaelLoc::F("{0} capsules loaded into {1}.", cargo->LoadNearby(player),
                                        VaelLoc::T(SpecOf(row).name)));
    cargo->Unload(player);
    owner->Notify(row == Silo ? VaelLoc::T("Stored capsules unloaded.") : VaelLoc::T("Capsules unloaded."));
}

void VaelPrototypeStation::UseLight() {
    light->SetEnabled(!light->Enabled());
    owner->Notify(light->Enabled() ? VaelLoc::T("Lighting enabled.") : VaelLoc::T("Lighting disabled."));
}

void VaelPrototypeStation::UseBay() {
    VaelPrototypeVehicle* vehicle = owner->Vehicle();
    if (!vehicle || Distance(vehicle->Object().ExactPosition(), Object().ExactPosition()) >= BayReach)
        return owner->Notify(VaelLoc::T("Park the test vehicle within 10 m of the bay."));
    owner->ServiceTools();
    owner->Notify(VaelLoc::T("Nearby test vehicle serviced."));
}

void VaelPrototypeStation::Sort() {
    double third = owner->Object().Get<VaelDustInventory>()->Kilograms() / 3;
    int packed = 0;
    for (int i = 0; i < 3; i++) packed += owner->PackAtPlayer(third);
    owner->Notify(VaelLoc::F("Sorted into {0} equal-mass capsules. Total dust mass is preserved.", packed));
}

void VaelPrototypeStation::FillSilo() {
    MoonPlace here(Object().ExactPosition(), Object().ForwardAxis());
    double all = owner->Object().Get<VaelDustInventory>()->Kilograms();
    if (owner->Pack(all, here.MovedTo(here.Offset({SiloBeside, 0, 0}))))
        cargo->LoadNearby(owner->Object().Get<VaelDustInventory>()->playerId);
}
