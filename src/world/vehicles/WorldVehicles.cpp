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
#include "services/crew/VaelCrew.h"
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

#include <cmath>

namespace {

constexpr double LookEvery = 1, UnheardSeconds = 3, OverruledSeconds = 3, AskAgainSeconds = 3;
constexpr float FarthestFromGround = 400;     // metres above or below the moon's radius
constexpr float LeastMove = 0.25f, Jump = 60; // metres between which a move counts as driven
constexpr int Most = limit::Vehicles;
constexpr float Turned = 0.999999f;

/// What the giver says; the asker puts it into a sentence of their own language.
constexpr std::string_view NoLongerOut = "no longer has it out", Driving = "is driving it";

std::string Model(int vehicle) {
    return std::string(VaelLoc::T(std::string_view(VaelPrototypeCatalog::Vehicle(vehicle)->name)));
}
std::string Small(int vehicle) { return VaelLoc::Lower(Model(vehicle)); }

/// "0@garage/7/1/local": tuned motors for that vehicle.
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

bool SamePlace(Vec3 a, Quat turnA, Vec3 b, Quat turnB) {
    return Distance(a, b) < 1e-3f && std::abs(glm::dot(turnA, turnB)) > Turned;
}

} // namespace

// Messages

struct WorldVehicles::Purchase {
    static constexpr CrewKind Kind{CrewMessage::VehiclePurchase, Way::Action};
    StructureId garage;
    uint8_t vehicle = 0;
    template <class V> void Visit(V& v) { v(garage, vehicle); }
};

/// Into its garage.
struct WorldVehicles::SentHome {
    static constexpr CrewKind Kind{CrewMessage::VehicleSentHome, Way::Action};
    StorageId vehicle;
    template <class V> void Visit(V& v) { v(vehicle); }
};

/// All that a guest runs, where it is and what is in it.
struct WorldVehicles::Report {
    static constexpr CrewKind Kind{CrewMessage::VehicleReport, Way::ToHost};
    std::vector<VehicleHandover> vehicles;
    template <class V> void Visit(V& v) { v.List(vehicles, Most, "Vehicle report"); }
};

/// All vehicles as the host knows them, with what is in their hoppers.
struct WorldVehicles::List {
    static constexpr CrewKind Kind{CrewMessage::VehicleList, Way::FromHost};
    struct Row {
        VaelOwnedVehicle vehicle;
        double kilograms = 0, capacity = 0;
        template <class V> void Visit(V& v) { v(vehicle, kilograms, capacity); }
    };
    std::vector<Row> rows;
    template <class V> void Visit(V& v) { v.List(rows, Most, "Vehicle list"); }
};

struct WorldVehicles::Ask {
    static constexpr CrewKind Kind{CrewMessage::VehicleAsked, Way::Crew};
    uint8_t vehicle = 0;
    StorageId storage;
    template <class V> void Visit(V& v) { v(vehicle, storage); }
};

struct WorldVehicles::Give {
    static constexpr CrewKind Kind{CrewMessage::VehicleGiven, Way::Crew};
    StorageId asked;
    bool given = false;
    std::string refusal{NoLongerOut}; ///< in English, without its subject
    VehicleHandover vehicle;
    template <class V> void Visit(V& v) {
        v(asked, given);
        if (given)
            v(vehicle);
        else
            v(refusal);
        v.Check(refusal.size() <= 200 && (!given || vehicle.storage == asked), "Vehicle handover");
    }
};

void WorldVehicles::Listen() {
    world.structures.OnRemoval({.worth = [this](StructureId id) { return Worth(id); }});
    world.structures.Changed.Add([this](const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
        if (before && !after && before->kind == structure::Garage) DropGarage(before->id);
    });

    WorldCrew& crew = world.crew;
    crew.Does<Purchase>(
        [this](PlayerId player, auto& deed) { return Buy(player, deed.garage, deed.vehicle); });
    crew.Hears<SentHome>([this](auto& from, auto& told) { SendHome(from.player, told.vehicle); });

    crew.Repeats<Report>(1, 10, [this] { return Running(); });
    crew.Hears<Report>([this](auto& from, auto& told) { Hear(from.player, told); });
    crew.Repeats<List>(0.5, 10, [this] {
        List list;
        for (auto& [id, vehicle] : owned)
            list.rows.push_back({vehicle, world.storages.Kilograms(id), world.storages.Capacity(id)});
        return list;
    });
    crew.Hears<List>([this](auto&, auto& told) { Hear(told); });

    crew.Hears<Ask>(
        [this](auto& from, auto& told) { world.crew.SendTo(from.machine, Answers(from.player, told)); });
    crew.Hears<Give>([this](auto& from, auto& told) { Hear(from.machine, told); });
    silos.Listen();
}

// What there is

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
        if (vehicle.garage == garage) sum += GarageOffer::For(vehicle.vehicle)->price;
    }
    return sum;
}

int WorldVehicles::Level(StorageId id, Upgrade upgrade) const {
    const VaelOwnedVehicle* vehicle = Find(id);
    return vehicle ? vehicle->upgrades[size_t(upgrade)] : 0;
}

bool WorldVehicles::InReach(Vec3 position) const {
    return std::abs(Length(position) - world.settings.radius) <= FarthestFromGround;
}

void WorldVehicles::Store(VaelOwnedVehicle vehicle) {
    StorageId id = vehicle.Storage();
    owned[id] = std::move(vehicle);
    world.progress.MarkDirty();
    Changed(id);
}

void WorldVehicles::Drop(StorageId id) {
    running.erase(id), unheard.erase(id);
    if (owned.erase(id) == 0) return;
    world.storages.Remove(id);
    world.progress.MarkDirty();
    Changed(id);
}

/// With it go all its players' vehicles.
void WorldVehicles::DropGarage(StructureId garage) {
    std::vector<StorageId> gone;
    for (auto& [id, vehicle] : owned) {
        if (vehicle.garage == garage) gone.push_back(id);
    }
    for (StorageId id : gone) Drop(id);
}

/// Its capacity follows from its levels.
void WorldVehicles::FitHopper(const VaelOwnedVehicle& vehicle) {
    StorageId id = vehicle.Storage();
    double kilograms = VaelPrototypeCatalog::Vehicle(vehicle.vehicle)->storageKg *
                       VaelVehicleUpgrades::HopperFactor(vehicle.upgrades[VaelVehicleUpgrades::Hopper]);
    world.storages.Register(id, kilograms);
    world.storages.RaiseCapacity(id, kilograms);
}

/// A guest's next action changes it: until the host has counted that, the host's lists say nothing about it.
void WorldVehicles::Foresee(StorageId id) {
    if (!world.crew.IsHost()) foreseen[id] = world.crew.LastAction() + 1;
}

bool WorldVehicles::Awaited(StorageId id) const {
    auto deed = foreseen.find(id);
    return deed != foreseen.end() && !world.crew.Counted(deed->second);
}

// Names

std::string WorldVehicles::OwnerName(const VaelOwnedVehicle& vehicle) const {
    bool known = world.crew.IsLocal(vehicle.owner) || vehicle.ownerName.empty() ||
                 !VaelLobby::KnownName(vehicle.owner).empty();
    return known ? VaelLobby::PlayerName(vehicle.owner) : EscapeTags(vehicle.ownerName);
}

std::string WorldVehicles::Label(StorageId id) const {
    const VaelOwnedVehicle* vehicle = Find(id);
    if (!vehicle || world.crew.IsLocal(vehicle->owner)) return {};
    return VaelLoc::F("{0}'s {1}", OwnerName(*vehicle), VaelLoc::LowerFirst(Model(vehicle->vehicle)));
}

/// An owner's name, seen once, is still known when they are away.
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
        return Answer::No(VaelLoc::F("You already have a {0} here: call it back.", Small(vehicle)));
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
    bought.garage = garage, bought.vehicle = uint8_t(vehicle), bought.owner = player;
    bought.ownerName = VaelLobby::KnownName(player);
    Foresee(bought.Storage());
    world.money.ChargeBuild(player, -GarageOffer::For(vehicle)->price);
    FitHopper(bought);
    Store(std::move(bought));
    world.progress.Save();
    return Answer::Yes(VaelLoc::F("{0} bought.", Model(vehicle)));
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
            VaelLoc::F("Only {0} can upgrade their {1}.", OwnerName(*vehicle), Small(vehicle->vehicle)));
    Answer bought =
        world.purchases.TryPurchase(player, WorldPurchases::Kind::VehicleUpgrade,
                                    std::to_string(int(upgrade)) + "@" + std::string(id.Text()), level);
    if (!bought) return bought;
    const VaelVehicleUpgrades::Def& def = VaelVehicleUpgrades::All()[size_t(upgrade)];
    std::string title(VaelLoc::T(std::string_view(def.title))), name = Small(Find(id)->vehicle);
    if (def.MaxLevel() < 2) return Answer::Yes(VaelLoc::F("{0} installed on your {1}.", title, name));
    return Answer::Yes(
        VaelLoc::F("{0} {1} installed on your {2}.", title, WorldUpgrades::Roman(level + 1), name));
}

// Who runs it

bool WorldVehicles::Held(const VaelOwnedVehicle& vehicle) const {
    return world.crew.IsLocal(vehicle.holder) || world.crew.MachineOf(vehicle.holder);
}

void WorldVehicles::Start(StorageId id) {
    VaelOwnedVehicle& vehicle = owned.at(id);
    running[id] = {.overruled = Never, .counted = vehicle.position};
    vehicle.inWorld = true, vehicle.holder = VaelCrew::LocalPlayerId();
    world.progress.MarkDirty();
    Changed(id);
}

void WorldVehicles::Drive(VaelOwnedVehicle& vehicle, Vec3 from, Vec3 to) {
    float metres = Distance(from, to);
    if (metres > LeastMove && metres < Jump) vehicle.odometer += metres;
}

void WorldVehicles::NotePose(StorageId id, Vec3 position, Quat rotation, bool lights) {
    auto run = running.find(id);
    if (run == running.end() || !IsFinite(position) || !InReach(position)) return;
    VaelOwnedVehicle& vehicle = owned.at(id);
    vehicle.position = position, vehicle.rotation = glm::normalize(rotation);
    run->second.lights = lights;
    Vec3& counted = run->second.counted;
    if (Distance(counted, position) <= LeastMove) return;
    if (world.crew.IsHost()) Drive(vehicle, counted, position);
    counted = position;
    world.progress.MarkDirty();
}

void WorldVehicles::RestorePose(StorageId id, Vec3 position, Quat rotation) {
    auto found = owned.find(id);
    float turn = glm::dot(rotation, rotation);
    if (found == owned.end() || !found->second.inWorld || !IsFinite(position) || !InReach(position) ||
        !(turn > 0.25f && std::isfinite(turn)))
        return;
    found->second.position = position, found->second.rotation = glm::normalize(rotation);
}

Answer WorldVehicles::MayBringOut(StorageId id) const {
    const VaelOwnedVehicle* vehicle = Find(id);
    if (!vehicle || !world.crew.IsLocal(vehicle->owner))
        return Answer::No(VaelLoc::T("That vehicle isn't yours."));
    std::string name = Small(vehicle->vehicle);
    if (Runs(id)) {
        if (isDriven && isDriven(id)) return Answer::No(VaelLoc::F("Get out of the {0} first.", name));
    } else if (vehicle->inWorld && world.crew.MachineOf(vehicle->holder)) {
        return Answer::No(VaelLoc::F("{0} has your {1}: walk up to it to take it back.",
                                     VaelLobby::PlayerName(vehicle->holder), name));
    }
    return Answer::Yes();
}

void WorldVehicles::BringOut(StorageId id, Vec3 position, Quat rotation) {
    auto found = owned.find(id);
    if (found == owned.end() || !InReach(position)) return;
    found->second.position = position, found->second.rotation = glm::normalize(rotation);
    Start(id);
    ReportNow();
}

Answer WorldVehicles::RecallToGarage(StorageId id) {
    const VaelOwnedVehicle* vehicle = Find(id);
    if (!vehicle || !world.crew.IsLocal(vehicle->owner))
        return Answer::No(VaelLoc::T("That vehicle isn't yours."));
    std::string name = Small(vehicle->vehicle);
    if (!vehicle->inWorld) return Answer::No(VaelLoc::F("Your {0} is already in its garage.", name));
    if (Runs(id)) {
        if (isDriven && isDriven(id)) return Answer::No(VaelLoc::F("Get out of the {0} first.", name));
    } else if (world.crew.MachineOf(vehicle->holder)) {
        return Answer::No(VaelLoc::F("{0} has your {1}: ask them to leave it.",
                                     VaelLobby::PlayerName(vehicle->holder), name));
    }
    if (!world.progress.MayChange())
        return Answer::No(VaelLoc::T("Save unavailable. Try again in a moment."));
    SendHome(vehicle->owner, id);
    return Answer::Yes(VaelLoc::F("Your {0} is back in its garage.", name));
}

bool WorldVehicles::StoreFree(StorageId id) {
    const VaelOwnedVehicle* vehicle = Find(id);
    return vehicle && !Held(*vehicle) && SendHome(VaelCrew::LocalPlayerId(), id);
}

bool WorldVehicles::SendHome(PlayerId player, StorageId id) {
    auto found = owned.find(id);
    if (found == owned.end() || !found->second.inWorld) return false;
    bool local = world.crew.IsLocal(player);
    if (!local && Held(found->second) && found->second.holder != player) return false;
    if (local) {
        ReportNow(); // what was swept a moment ago goes home with it
        Foresee(id);
        world.crew.Tell(player, SentHome{id});
    }
    running.erase(id), unheard.erase(id), reported[player].erase(id);
    found->second.inWorld = false, found->second.holder = {};
    world.progress.MarkDirty();
    Changed(id);
    return true;
}

// From hand to hand

VehicleHandover WorldVehicles::Pack(const VaelOwnedVehicle& vehicle) const {
    StorageId id = vehicle.Storage();
    auto run = running.find(id);
    return {.vehicle = vehicle.vehicle,
            .storage = id,
            .position = vehicle.position,
            .rotation = vehicle.rotation,
            .kilograms = world.storages.Kilograms(id),
            .capacity = world.storages.Capacity(id),
            .lights = run != running.end() && run->second.lights};
}

Answer WorldVehicles::AskFor(StorageId id) {
    const VaelOwnedVehicle* vehicle = Find(id);
    if (!vehicle || !vehicle->inWorld)
        return Answer::No(VaelLoc::T("That vehicle can't be driven right now."));
    if (Runs(id)) return Answer::Yes();
    Machine holder = world.crew.MachineOf(vehicle->holder);
    if (!holder && world.crew.IsHost()) {
        Take(Pack(*vehicle));
        return Answer::Yes();
    }
    Machine whom = holder ? holder : Machine{VaelCrew::HostId()};
    double now = Time::Unscaled();
    if (auto last = asked.find(id); last != asked.end() && now < last->second + AskAgainSeconds)
        return Answer::Yes();
    asked[id] = now;
    world.crew.SendTo(whom, Ask{vehicle->vehicle, id});
    std::string name = Small(vehicle->vehicle);
    return Answer::Yes(
        holder ? VaelLoc::F("Asking {0} for the {1}…", VaelLobby::PlayerName(vehicle->holder), name)
               : VaelLoc::F("Taking the {0}…", name));
}

WorldVehicles::Give WorldVehicles::Answers(PlayerId player, const Ask& told) {
    Give give{.asked = told.storage};
    const VaelOwnedVehicle* vehicle = Find(told.storage);
    if (!vehicle || !vehicle->inWorld || vehicle->vehicle != told.vehicle) return give;
    bool runs = Runs(told.storage);
    if (runs && isDriven && isDriven(told.storage)) {
        give.refusal = Driving;
        return give;
    }
    bool free = world.crew.IsHost() && (!Held(*vehicle) || vehicle->holder == player);
    VehicleHandover packed = Pack(*vehicle);
    // Nothing is given that the other one would have to refuse.
    if ((!runs && !free) || !packed.Sound() || !InReach(packed.position)) return give;
    give.given = true, give.vehicle = packed;

    // What is in the hopper stays noted here until the taker reports it: the taker's line may drop.
    VaelOwnedVehicle gone = *vehicle;
    gone.holder = player;
    running.erase(told.storage);
    if (world.crew.IsHost()) reported[player].insert(told.storage);
    Store(std::move(gone));
    ReportNow();
    if (runs) Notice(VaelLoc::F("{0} took the {1}.", VaelLobby::PlayerName(player), Small(packed.vehicle)));
    return give;
}

void WorldVehicles::Hear(Machine from, const Give& told) {
    if (asked.erase(told.asked) == 0) return;
    if (told.given) return Take(told.vehicle);
    std::string name = VaelLobby::PlayerName(VaelCrew::PlayerId(from.netId));
    if (told.refusal == Driving)
        Notice(VaelLoc::F("{0} is driving it.", name));
    else
        Notice(VaelLoc::F("{0} no longer has it out.", name));
}

void WorldVehicles::Take(const VehicleHandover& given) {
    auto found = owned.find(given.storage);
    if (found == owned.end() || !InReach(given.position))
        return Notice(VaelLoc::T("That vehicle can't be driven right now."));
    found->second.position = given.position, found->second.rotation = given.rotation;
    world.storages.Set(given.storage, given.kilograms,
                       std::max(given.capacity, world.storages.Capacity(given.storage)));
    Start(given.storage);
    ReportNow();
    Taken(given);
}

// Who holds what, between the machines

WorldVehicles::Report WorldVehicles::Running() const {
    Report report;
    for (auto& [id, run] : running) report.vehicles.push_back(Pack(owned.at(id)));
    return report;
}

void WorldVehicles::ReportNow() { world.crew.Send(Running()); }

void WorldVehicles::Hear(PlayerId player, const Report& told) {
    std::set<StorageId> his;
    for (const VehicleHandover& row : told.vehicles) his.insert(row.storage);
    reported[player] = his;
    for (const VehicleHandover& row : told.vehicles) {
        auto found = owned.find(row.storage);
        if (found == owned.end() || Runs(row.storage) || !InReach(row.position)) continue;
        VaelOwnedVehicle& vehicle = found->second;
        bool held = vehicle.inWorld && vehicle.holder == player;
        if (!held && Held(vehicle) && reported[vehicle.holder].contains(row.storage))
            continue; // another player's machine runs it: this one will hear so
        unheard.erase(row.storage);
        world.storages.Set(row.storage, row.kilograms,
                           std::max(row.capacity, world.storages.Capacity(row.storage)));
        if (held && SamePlace(vehicle.position, vehicle.rotation, row.position, row.rotation)) continue;
        if (held) Drive(vehicle, vehicle.position, row.position);
        vehicle.inWorld = true, vehicle.holder = player;
        vehicle.position = row.position, vehicle.rotation = row.rotation;
        world.progress.MarkDirty();
        Changed(row.storage);
    }
}

/// What nobody runs any more is free: parked where it stands, until its owner's machine or another takes it.
void WorldVehicles::FreeUnheard() {
    double now = Time::Unscaled();
    std::erase_if(reported, [this](auto& entry) { return !world.crew.MachineOf(entry.first); });
    std::vector<StorageId> free;
    for (auto& [id, vehicle] : owned) {
        if (!vehicle.holder || world.crew.IsLocal(vehicle.holder)) continue;
        auto his = reported.find(vehicle.holder);
        if (his != reported.end() && his->second.contains(id))
            unheard.erase(id);
        else if (!world.crew.MachineOf(vehicle.holder) ||
                 now - unheard.try_emplace(id, now).first->second > UnheardSeconds)
            free.push_back(id);
    }
    for (StorageId id : free) {
        unheard.erase(id);
        owned.at(id).holder = {};
        world.progress.MarkDirty();
        Changed(id);
    }
}

void WorldVehicles::Hear(const List& told) {
    std::set<StorageId> named;
    for (const List::Row& row : told.rows) {
        VaelOwnedVehicle next = row.vehicle;
        StorageId id = next.Storage();
        if (!next.Sound() || !IsGarage(next.garage) || !named.insert(id).second || Awaited(id)) continue;
        auto known = owned.find(id);
        if (auto run = running.find(id); run != running.end()) {
            // Where it is this machine knows best, but not whose turn it is.
            double& overruled = run->second.overruled;
            if (!world.crew.MachineOf(next.holder))
                overruled = Never;
            else if (overruled == Never)
                overruled = Time::Unscaled();
            next.inWorld = true, next.holder = VaelCrew::LocalPlayerId();
            next.position = known->second.position, next.rotation = known->second.rotation;
        } else {
            world.storages.Set(id, row.kilograms, row.capacity);
        }
        FitHopper(next);
        if (known == owned.end() || FieldHash::Of(known->second) != FieldHash::Of(next)) Store(next);
    }
    std::vector<StorageId> gone;
    for (auto& [id, vehicle] : owned) {
        if (!named.contains(id) && !Awaited(id)) gone.push_back(id);
    }
    for (StorageId id : gone) Drop(id);
}

void WorldVehicles::Step() {
    ProfileScope scope(VaelMarkers::OwnedVehicles);
    double now = Time::Unscaled();
    if (now < nextLook) return;
    nextLook = now + LookEvery;
    bool host = world.crew.IsHost();
    if (host) FreeUnheard();
    if (world.crew.Connected()) NoteNames();
    std::vector<StorageId> lost, free;
    for (auto& [id, run] : running) {
        if (run.overruled != Never && now - run.overruled >= OverruledSeconds) lost.push_back(id);
    }
    for (StorageId id : lost) {
        running.erase(id);
        owned.at(id).holder = {};
        Changed(id);
    }
    for (auto& [id, vehicle] : owned) {
        bool his =
            vehicle.holder ? host && world.crew.IsLocal(vehicle.holder) : world.crew.IsLocal(vehicle.owner);
        if (vehicle.inWorld && his && !Runs(id) && InReach(vehicle.position)) free.push_back(id);
    }
    for (StorageId id : free) Start(id);
}

// Saves

void WorldVehicles::Restore(const VaelLooseDustSnapshot& from) {
    std::set<StorageId> touched;
    for (auto& [id, vehicle] : owned) touched.insert(id);
    owned.clear(), running.clear(), foreseen.clear(), asked.clear(), reported.clear(), unheard.clear();

    std::vector<VaelOwnedVehicle> saved = from.ownedVehicles;
    for (auto& [garage, kinds] : from.garageVehicles) { // of older saves, where they belonged to nobody
        for (const GarageOffer& offer : GarageOffer::All()) {
            if (from.version >= 30 || !(kinds & 1 << offer.vehicle)) continue;
            VaelOwnedVehicle& vehicle = saved.emplace_back();
            vehicle.garage = garage, vehicle.vehicle = uint8_t(offer.vehicle);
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
        if (!IsGarage(vehicle.garage)) { // it stood on pieces that can't be built any more
            if (world.crew.IsHost())
                world.money.SetTeamDollars(world.money.Balance() + GarageOffer::For(vehicle.vehicle)->price);
            continue;
        }
        // Who isn't the host isn't here yet.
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
