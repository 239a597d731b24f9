#include "world/vehicles/WorldVehicles.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"
#include "engine/core/NumberText.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/text/TextLayout.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/crew/VaelLobby.h"
#include "services/dev/VaelMarkers.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldStorages.h"

#include <set>

namespace {

constexpr double LookEvery = 1; // `Step` does its work once in this many seconds
constexpr int Most = limit::Vehicles;

/// An upgrade's id, such as "0@garage/7/1/local": tuned motors for the vehicle with that storage id.
struct UpgradeName {
    explicit UpgradeName(std::string_view text) {
        size_t at = text.find('@');
        std::optional<int> kind = ParseInt(text.substr(0, at));
        if (!kind || *kind < 0 || *kind >= VaelVehicleUpgrades::Count || at == text.npos) return;
        upgrade = &VaelVehicleUpgrades::All()[size_t(*kind)];
        vehicle = StorageId(text.substr(at + 1));
    }
    const VaelVehicleUpgrades::Def* upgrade = nullptr;
    StorageId vehicle;
};

/// The price of a vehicle with all its upgrades.
Decimal WorthOf(const VaelOwnedVehicle& vehicle) {
    Decimal sum = GarageOffer::For(vehicle.vehicle)->price;
    for (const VaelVehicleUpgrades::Def& upgrade : VaelVehicleUpgrades::All()) {
        for (int level = 0; level < vehicle.upgrades[size_t(upgrade.kind)]; level++)
            sum += VaelVehicleUpgrades::Price(upgrade, vehicle.vehicle, level);
    }
    return sum;
}

} // namespace

// Messages

struct WorldVehicles::Purchase {
    static constexpr CrewKind Kind{CrewMessage::VehiclePurchase, Way::Action};
    StructureId garage;
    uint8_t vehicle = 0;
    template <class V> void Visit(V& v) { v(garage, vehicle); }
};

/// All vehicles in the host's world, with what is in their hoppers.
struct WorldVehicles::List {
    static constexpr CrewKind Kind{CrewMessage::VehicleList, Way::FromHost};
    struct Row {
        VaelOwnedVehicle vehicle;
        double kilograms = 0, capacity = 0;
        template <class V> void Visit(V& v) { v(vehicle, vehicle.lights, kilograms, capacity); }
    };
    std::vector<Row> rows;
    template <class V> void Visit(V& v) { v.List(rows, Most, "Vehicle list"); }
};

void WorldVehicles::Listen() {
    world.structures.OnRemoval({.worth = [this](StructureId id) { return Worth(id); }});
    world.structures.Changed.Add([this](const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
        if (before && !after && before->kind == structure::Garage) DropGarage(before->id);
    });
    world.purchases.vehicles = {
        .look = [this](auto player, auto id, int level,
                       auto& price) { return LookAtUpgrade(player, id, level, price); },
        .raise = [this](auto id) { RaiseLevel(id); },
    };

    WorldCrew& crew = world.crew;
    crew.Does<Purchase>(
        [this](PlayerId player, auto& deed) { return Buy(player, deed.garage, deed.vehicle); });
    holders.Listen();
    crew.Repeats<List>(0.5, 10, [this] {
        List list;
        for (auto& [id, vehicle] : owned)
            list.rows.push_back({vehicle, world.storages.Kilograms(id), world.storages.Capacity(id)});
        return list;
    });
    crew.Hears<List>([this](auto&, auto& told) { Hear(told); });
    silos.Listen();
}

// Looking up vehicles and garages

const VaelOwnedVehicle* WorldVehicles::Find(StorageId id) const {
    auto found = owned.find(id);
    return found == owned.end() ? nullptr : &found->second;
}

bool WorldVehicles::IsGarage(StructureId id) const {
    const VaelDepotSnapshot* structure = world.structures.Find(id);
    return structure && structure->kind == structure::Garage;
}

Decimal WorldVehicles::Worth(StructureId garage) const {
    Decimal sum;
    for (auto& [id, vehicle] : owned) {
        if (vehicle.garage == garage) sum += WorthOf(vehicle);
    }
    return sum;
}

int WorldVehicles::Level(StorageId id, Upgrade upgrade) const {
    const VaelOwnedVehicle* vehicle = Find(id);
    return vehicle ? vehicle->upgrades[size_t(upgrade)] : 0;
}

void WorldVehicles::Store(VaelOwnedVehicle vehicle) {
    StorageId id = vehicle.Storage();
    owned[id] = std::move(vehicle);
    world.progress.MarkDirty();
    Changed(id);
}

void WorldVehicles::Drop(StorageId id) {
    holders.Forget(id);
    if (owned.erase(id) == 0) return;
    world.storages.Remove(id);
    world.progress.MarkDirty();
    Changed(id);
}

/// Removes a garage's vehicles, whoever owns them.
void WorldVehicles::DropGarage(StructureId garage) {
    std::vector<StorageId> gone;
    for (auto& [id, vehicle] : owned) {
        if (vehicle.garage == garage) gone.push_back(id);
    }
    for (StorageId id : gone) {
        NoteSold(id);
        Drop(id);
    }
}

/// Notes that one of this player's vehicles was sold. A crewmate may have sold it, far from the player.
void WorldVehicles::NoteSold(StorageId id) {
    const VaelOwnedVehicle& vehicle = owned.at(id);
    if (world.crew.Connected() && world.crew.IsLocal(vehicle.owner)) sold.push_back(vehicle.vehicle);
}

/// Gives the hopper at least the capacity that follows from the vehicle's levels.
void WorldVehicles::FitHopper(const VaelOwnedVehicle& vehicle) {
    StorageId id = vehicle.Storage();
    double kilograms = VaelPrototypeCatalog::Vehicle(vehicle.vehicle)->storageKg *
                       VaelVehicleUpgrades::HopperFactor(vehicle.upgrades[VaelVehicleUpgrades::Hopper]);
    world.storages.Register(id, kilograms);
    world.storages.RaiseCapacity(id, kilograms);
}

void WorldVehicles::Foresee(StorageId id) {
    if (!world.crew.IsHost()) foreseen[id] = world.crew.ThisAction();
}

bool WorldVehicles::Awaited(StorageId id) const {
    auto deed = foreseen.find(id);
    return deed != foreseen.end() && !world.crew.Counted(deed->second);
}

// Names

std::string WorldVehicles::NameOf(int vehicle) {
    return VaelLoc::Lower(VaelPrototypeCatalog::VehicleName(vehicle));
}

std::string WorldVehicles::OwnerName(const VaelOwnedVehicle& vehicle) const {
    bool known = world.crew.IsLocal(vehicle.owner) || vehicle.ownerName.empty() ||
                 !VaelLobby::KnownName(vehicle.owner).empty();
    return known ? VaelLobby::PlayerName(vehicle.owner) : EscapeTags(vehicle.ownerName);
}

std::string WorldVehicles::Label(StorageId id) const {
    const VaelOwnedVehicle* vehicle = Find(id);
    if (!vehicle || world.crew.IsLocal(vehicle->owner)) return {};
    return VaelLoc::F("{0}'s {1}", OwnerName(*vehicle),
                      VaelLoc::LowerFirst(VaelPrototypeCatalog::VehicleName(vehicle->vehicle)));
}

/// Notes the owners' names, so that they are still known when the owners are away.
void WorldVehicles::NoteNames() {
    for (auto& [id, vehicle] : owned) {
        std::string name = VaelLobby::KnownName(vehicle.owner);
        if (name.empty() || name == vehicle.ownerName) continue;
        vehicle.ownerName = std::move(name);
        world.progress.MarkDirty();
    }
}

// Buying

Answer WorldVehicles::MayBuy(PlayerId player, StructureId garage, int vehicle) const {
    const GarageOffer* offer = GarageOffer::For(vehicle);
    if (!offer || !player || !IsGarage(garage) || owned.size() >= Most)
        return Answer::No(VaelLoc::T("This vehicle is unavailable."));
    if (Find(StorageId::Vehicle(garage, vehicle, player)))
        return Answer::No(VaelLoc::F("You already have a {0} here: call it back.", NameOf(vehicle)));
    if (!world.progress.MayChange()) return Answer::No(VaelLoc::T("Save unavailable. Purchase not made."));
    if (world.money.Balance() < offer->price)
        return Answer::No(VaelLoc::T("Not enough money. Launch deposited dust to earn more."));
    return Answer::Yes();
}

Answer WorldVehicles::TryBuyVehicle(PlayerId player, StructureId garage, int vehicle) {
    return world.crew.Act(player, Purchase{garage, uint8_t(vehicle)});
}

Answer WorldVehicles::Buy(PlayerId player, StructureId garage, int vehicle) {
    if (Answer may = MayBuy(player, garage, vehicle); !may) return may;
    VaelOwnedVehicle bought;
    bought.garage = garage;
    bought.vehicle = uint8_t(vehicle);
    bought.owner = player;
    bought.ownerName = VaelLobby::KnownName(player);
    Foresee(bought.Storage());
    world.money.ChargeBuild(player, -GarageOffer::For(vehicle)->price);
    FitHopper(bought);
    Store(std::move(bought));
    world.progress.Save();
    return Answer::Yes(VaelLoc::F("{0} bought.", VaelPrototypeCatalog::VehicleName(vehicle)));
}

const char* WorldVehicles::LookAtUpgrade(PlayerId player, std::string_view text, int level,
                                         std::optional<Decimal>& price) const {
    UpgradeName name(text);
    const VaelOwnedVehicle* vehicle = Find(name.vehicle);
    if (!vehicle || !player || vehicle->owner != player || !name.upgrade ||
        !VaelVehicleUpgrades::Applies(*name.upgrade, vehicle->vehicle) ||
        level != Level(name.vehicle, name.upgrade->kind))
        return VaelLoc::N("This upgrade is unavailable.");
    if (level >= name.upgrade->MaxLevel()) return VaelLoc::N("Fully upgraded.");
    price = VaelVehicleUpgrades::Price(*name.upgrade, vehicle->vehicle, level);
    return nullptr;
}

void WorldVehicles::RaiseLevel(std::string_view text) {
    UpgradeName name(text);
    VaelOwnedVehicle vehicle = *Find(name.vehicle);
    vehicle.upgrades[size_t(name.upgrade->kind)]++;
    Foresee(name.vehicle);
    FitHopper(vehicle);
    Store(std::move(vehicle));
}

Answer WorldVehicles::TryUpgrade(PlayerId player, StorageId id, Upgrade upgrade, int level) {
    const VaelOwnedVehicle* vehicle = Find(id);
    if (vehicle && player && vehicle->owner != player)
        return Answer::No(
            VaelLoc::F("Only {0} can upgrade their {1}.", OwnerName(*vehicle), NameOf(vehicle->vehicle)));
    Answer bought =
        world.purchases.TryPurchase(player, WorldPurchases::Kind::VehicleUpgrade,
                                    std::to_string(int(upgrade)) + "@" + std::string(id.Text()), level);
    if (!bought) return bought;
    const VaelVehicleUpgrades::Def& def = VaelVehicleUpgrades::All()[size_t(upgrade)];
    std::string title(VaelLoc::T(def.title)), name = NameOf(Find(id)->vehicle);
    if (def.MaxLevel() < 2) return Answer::Yes(VaelLoc::F("{0} installed on your {1}.", title, name));
    return Answer::Yes(
        VaelLoc::F("{0} {1} installed on your {2}.", title, WorldUpgrades::Roman(level + 1), name));
}

// With a crew, and in saves

void WorldVehicles::Hear(const List& told) {
    std::set<StorageId> named;
    for (const List::Row& row : told.rows) {
        VaelOwnedVehicle next = row.vehicle;
        StorageId id = next.Storage();
        if (!next.Sound() || !IsGarage(next.garage) || !named.insert(id).second || Awaited(id)) continue;
        foreseen.erase(id);
        auto known = owned.find(id);
        // The contents of a vehicle that runs here are newer than the host's, unless the host has counted all
        // actions from here and still has more.
        bool more = world.crew.IsLocal(next.holder) && world.crew.Counted(world.crew.LastAction()) &&
                    row.kilograms > world.storages.Kilograms(id);
        if (!holders.Correct(next) || more) world.storages.Set(id, row.kilograms, row.capacity);
        FitHopper(next);
        if (known == owned.end() || known->second.lights != next.lights ||
            FieldHash::Of(known->second) != FieldHash::Of(next))
            Store(next);
    }
    std::vector<StorageId> gone;
    for (auto& [id, vehicle] : owned) {
        if (!named.contains(id) && !Awaited(id)) gone.push_back(id);
    }
    for (StorageId id : gone) {
        if (!foreseen.contains(id)) NoteSold(id); // no notice if the host refused its purchase
        Drop(id);
    }
    holders.GiveWay();
}

void WorldVehicles::Step() {
    ProfileScope scope(VaelMarkers::OwnedVehicles);
    double now = Time::Unscaled();
    if (now < nextLook) return;
    nextLook = now + LookEvery;
    if (world.crew.Connected()) NoteNames();
    holders.Step();
    if (sold.empty()) return;
    holders.Notice(VaelLoc::F("Your {0} was sold with its garage.", NameOf(sold.back())));
    sold.pop_back();
}

void WorldVehicles::Restore(const VaelLooseDustSnapshot& from) {
    std::set<StorageId> touched;
    for (auto& [id, vehicle] : owned) touched.insert(id);
    owned.clear();
    foreseen.clear();
    holders.Clear();

    std::vector<VaelOwnedVehicle> saved = from.ownedVehicles;
    for (auto& [garage, kinds] : from.garageVehicles) { // older saves list them by garage, without owners
        for (const GarageOffer& offer : GarageOffer::All()) {
            if (from.version >= 30 || !(kinds & 1 << offer.vehicle)) continue;
            VaelOwnedVehicle& vehicle = saved.emplace_back();
            vehicle.garage = garage;
            vehicle.vehicle = uint8_t(offer.vehicle);
            vehicle.owner = PlayerId::Host();
            StorageId old(Format("garage/{}/{}", garage.value, offer.vehicle));
            if (!world.storages.Has(old)) continue;
            world.storages.Set(vehicle.Storage(), world.storages.Kilograms(old),
                               world.storages.Capacity(old));
            world.storages.Remove(old);
        }
    }
    for (VaelOwnedVehicle& vehicle : saved) {
        if (!vehicle.Sound()) continue;
        if (!IsGarage(vehicle.garage)) { // the garage stood on pieces that can't be built any more
            if (world.crew.IsHost()) world.money.SetTeamDollars(world.money.Balance() + WorthOf(vehicle));
            continue;
        }
        // Nobody but the host is here yet.
        if (world.crew.IsHost() && !world.crew.IsLocal(vehicle.holder)) vehicle.holder = {};
        FitHopper(vehicle);
        touched.insert(vehicle.Storage());
        owned[vehicle.Storage()] = std::move(vehicle);
    }
    for (StorageId id : touched) Changed(id);
}

void WorldVehicles::Snapshot(VaelLooseDustSnapshot& to) const {
    for (auto& [id, vehicle] : owned) to.ownedVehicles.push_back(vehicle);
}
