#include "world/vehicles/VehicleHolders.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "rules/records/SaveLimits.h"
#include "rules/records/VaelOwnedVehicle.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldDeposits.h"
#include "world/crew/WorldCrew.h"
#include "world/player/WorldPlaces.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace {

constexpr double UnheardSeconds = 3, OverruledSeconds = 3, AskAgainSeconds = 3;
constexpr float LeastMove = 0.25f, Jump = 60; // a move between these lengths in metres counts as driven
constexpr float Turned = 0.999999f;
// Metres between the places of two vehicles in a hall: only if one is inside the other are they nearer than
// this. Vehicles come out within `HallReach` of the middle of their garage.
constexpr float Inside = 0.7f, HallReach = 8;
constexpr double GiveWaySeconds = 5; // a vehicle that came out of its garage longer ago doesn't give way
// The most that a guest can report as swept with vehicles: enough for the widest intake at full speed,
// downhill.
constexpr double SweptKgPerSecond = 6;

/// Reasons for refusing a vehicle, as they are sent. The receiver shows them in its player's language.
constexpr std::string_view NoLongerOut = "no longer has it out", Driving = "is driving it";

bool SamePlace(Vec3 a, Quat turnA, Vec3 b, Quat turnB) {
    return Distance(a, b) < 1e-3f && std::abs(glm::dot(turnA, turnB)) > Turned;
}

void Drive(VaelOwnedVehicle& vehicle, Vec3 from, Vec3 to) {
    float metres = Distance(from, to);
    if (metres > LeastMove && metres < Jump) vehicle.odometer += metres;
}

} // namespace

// Messages

/// A player sends a vehicle back to its garage.
struct VehicleHolders::SentHome {
    static constexpr CrewKind Kind{CrewMessage::VehicleSentHome, Way::Action};
    StorageId vehicle;
    std::optional<double> kilograms; ///< in its hopper; none if the player's computer didn't run the vehicle
    template <class V> void Visit(V& v) {
        v(vehicle, kilograms);
        v.Check(!kilograms || (*kilograms >= 0 && std::isfinite(*kilograms)), "Vehicle sent home");
    }
};

/// All vehicles that a guest's computer runs, with their places and contents.
struct VehicleHolders::Report {
    static constexpr CrewKind Kind{CrewMessage::VehicleReport, Way::ToHost};
    std::vector<VehicleHandover> vehicles;
    uint32_t actions = 0; ///< the number of the guest's last action
    template <class V> void Visit(V& v) { v.List(vehicles, limit::Vehicles, "Vehicle report"); }
    template <class V> void VisitMoving(V& v) { v(actions); }
};

struct VehicleHolders::Ask {
    static constexpr CrewKind Kind{CrewMessage::VehicleAsked, Way::Crew};
    uint8_t vehicle = 0;
    StorageId storage;
    template <class V> void Visit(V& v) { v(vehicle, storage); }
};

struct VehicleHolders::Give {
    static constexpr CrewKind Kind{CrewMessage::VehicleGiven, Way::Crew};
    StorageId asked;
    bool given = false;
    std::string refusal{NoLongerOut}; ///< the end of an English sentence about the holder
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

void VehicleHolders::Listen() {
    WorldCrew& crew = world.crew;
    crew.Does<SentHome>([this](PlayerId player, auto& deed) {
        if (SendHome(player, deed)) return Answer::Yes();
        if (deed.kilograms) PaySwept(player, deed.vehicle, *deed.kilograms);
        return Answer::No();
    });
    crew.Repeats<Report>(1, 10, [this] { return Running(); });
    crew.Arrived.Add([this](Machine) {
        if (!running.empty()) ReportNow(); // the host checks the actions that follow against this report
    });
    // Owners may drive a vehicle that nobody holds: they may have driven it while disconnected, and sent it
    // home.
    world.storages.mayDrive = [this](PlayerId player, StorageId vehicle) {
        return !world.crew.IsHost() || world.crew.IsLocal(player) ||
               std::ranges::any_of(owned, [&](auto& entry) {
                   auto& [id, one] = entry;
                   bool others = vehicle && one.holder != player && Held(one);
                   return (!vehicle || vehicle == id) && !others &&
                          (one.holder == player || one.owner == player);
               });
    };
    world.storages.sells = [this](PlayerId player, StorageId vehicle, double kilograms) {
        if (!owned.contains(vehicle)) return false;
        if (!world.storages.mayDrive(player, vehicle)) return PayHandedOn(player, vehicle, kilograms, 0);
        NoteHopper(player, vehicle, kilograms); // some of it may have been swept while disconnected
        return false;
    };
    crew.Hears<Report>([this](auto& from, auto& told) { Hear(from.player, told); });
    crew.Hears<Ask>(
        [this](auto& from, auto& told) { world.crew.SendTo(from.machine, Answers(from.player, told)); });
    crew.Hears<Give>([this](auto& from, auto& told) { Hear(from.machine, told); });
}

/// Whether a player's vehicle would be inside another one, which that player's computer doesn't run, in its
/// garage's hall. Elsewhere, large vehicles can drive over small ones.
bool VehicleHolders::Blocked(PlayerId player, StorageId id, Vec3 position) const {
    const VaelDepotSnapshot* garage = world.structures.Find(owned.at(id).garage);
    if (!garage || Distance(world.structures.PoseOf(*garage).position, position) > HallReach) return false;
    return std::ranges::any_of(owned, [&](auto& entry) {
        const VaelOwnedVehicle& other = entry.second;
        return entry.first != id && other.inWorld && other.holder != player &&
               Distance(other.position, position) < Inside;
    });
}

void VehicleHolders::GiveWay() {
    for (auto& [id, run] : running) {
        if (Time::Unscaled() > run.broughtOut + GiveWaySeconds ||
            !Blocked(VaelCrew::LocalPlayerId(), id, owned.at(id).position) || !RecallToGarage(id))
            continue;
        return world.crew.Refused(world.crew.LastAction()); // tells the player
    }
}

/// Whether a player can be near enough to a vehicle to take it.
bool VehicleHolders::MayTake(PlayerId player, const VaelOwnedVehicle& vehicle) const {
    return world.places.MayReach(player, vehicle.position, WorldPlaces::HandsReach);
}

void VehicleHolders::NoteChange(StorageId id) {
    world.progress.MarkDirty();
    world.vehicles.Changed(id);
}

void VehicleHolders::Forget(StorageId id) {
    running.erase(id);
    unheard.erase(id);
}

void VehicleHolders::Clear() {
    running.clear();
    asked.clear();
    reported.clear();
    unheard.clear();
    sweeping.clear();
    cutOff.clear();
}

// Which computer runs a vehicle

bool VehicleHolders::Held(const VaelOwnedVehicle& vehicle) const {
    return world.crew.IsLocal(vehicle.holder) || world.crew.MachineOf(vehicle.holder);
}

/// Gives a vehicle another holder, or none. A player who lost it while disconnected may come back with dust
/// that the new holder doesn't have, so the host notes what it knows to be in the hopper.
void VehicleHolders::Pass(VaelOwnedVehicle& vehicle, PlayerId to) {
    StorageId id = vehicle.Storage();
    if (world.crew.IsHost() && vehicle.holder && vehicle.holder != to && !Held(vehicle))
        cutOff[{vehicle.holder, id}] = world.storages.Kilograms(id);
    vehicle.holder = to;
}

void VehicleHolders::Start(StorageId id) {
    VaelOwnedVehicle& vehicle = owned.at(id);
    running[id] = {.overruled = Never, .counted = vehicle.position};
    vehicle.inWorld = true;
    Pass(vehicle, VaelCrew::LocalPlayerId());
    NoteChange(id);
}

void VehicleHolders::NotePose(StorageId id, Vec3 position, Quat rotation, bool lights) {
    auto run = running.find(id);
    if (run == running.end() || !IsFinite(position) || !world.places.NearGround(position)) return;
    VaelOwnedVehicle& vehicle = owned.at(id);
    vehicle.position = position;
    vehicle.rotation = glm::normalize(rotation);
    vehicle.lights = lights;
    Vec3& counted = run->second.counted;
    if (Distance(counted, position) <= LeastMove) return;
    if (world.crew.IsHost()) Drive(vehicle, counted, position);
    counted = position;
    world.progress.MarkDirty();
}

void VehicleHolders::RestorePose(StorageId id, Vec3 position, Quat rotation) {
    auto found = owned.find(id);
    float turn = glm::dot(rotation, rotation);
    if (found == owned.end() || !found->second.inWorld || !IsFinite(position) ||
        !world.places.NearGround(position) || !(turn > 0.25f && std::isfinite(turn)))
        return;
    found->second.position = position;
    found->second.rotation = glm::normalize(rotation);
}

Answer VehicleHolders::MayBringOut(StorageId id) const {
    const VaelOwnedVehicle* vehicle = world.vehicles.Find(id);
    if (!vehicle || !world.crew.IsLocal(vehicle->owner))
        return Answer::No(VaelLoc::T("That vehicle isn't yours."));
    std::string name = WorldVehicles::NameOf(vehicle->vehicle);
    if (Runs(id)) {
        if (isDriven && isDriven(id)) return Answer::No(VaelLoc::F("Get out of the {0} first.", name));
    } else if (vehicle->inWorld && world.crew.MachineOf(vehicle->holder)) {
        return Answer::No(VaelLoc::F("{0} has your {1}: walk up to it to take it back.",
                                     VaelLobby::PlayerName(vehicle->holder), name));
    }
    return Answer::Yes();
}

void VehicleHolders::BringOut(StorageId id, Vec3 position, Quat rotation) {
    auto found = owned.find(id);
    if (found == owned.end() || !world.places.NearGround(position)) return;
    found->second.position = position;
    found->second.rotation = glm::normalize(rotation);
    Start(id);
    running.at(id).broughtOut = Time::Unscaled();
    ReportNow();
}

Answer VehicleHolders::RecallToGarage(StorageId id) {
    const VaelOwnedVehicle* vehicle = world.vehicles.Find(id);
    if (!vehicle || !world.crew.IsLocal(vehicle->owner))
        return Answer::No(VaelLoc::T("That vehicle isn't yours."));
    std::string name = WorldVehicles::NameOf(vehicle->vehicle);
    if (!vehicle->inWorld) return Answer::No(VaelLoc::F("Your {0} is already in its garage.", name));
    if (Runs(id)) {
        if (isDriven && isDriven(id)) return Answer::No(VaelLoc::F("Get out of the {0} first.", name));
    } else if (world.crew.MachineOf(vehicle->holder)) {
        return Answer::No(VaelLoc::F("{0} has your {1}: ask them to leave it.",
                                     VaelLobby::PlayerName(vehicle->holder), name));
    }
    if (!world.progress.MayChange())
        return Answer::No(VaelLoc::T("Save unavailable. Try again in a moment."));
    std::optional<double> kilograms = Runs(id) ? std::optional(world.storages.Kilograms(id)) : std::nullopt;
    if (Answer sent = world.crew.Act(vehicle->owner, SentHome{id, kilograms}); !sent) return sent;
    return Answer::Yes(VaelLoc::F("Your {0} is back in its garage.", name));
}

bool VehicleHolders::StoreFree(StorageId id) {
    const VaelOwnedVehicle* vehicle = world.vehicles.Find(id);
    return vehicle && !Held(*vehicle) && world.crew.Act(VaelCrew::LocalPlayerId(), SentHome{id});
}

bool VehicleHolders::SendHome(PlayerId player, const SentHome& deed) {
    StorageId id = deed.vehicle;
    auto found = owned.find(id);
    if (found == owned.end()) return false;
    const VaelOwnedVehicle& vehicle = found->second;
    if (!vehicle.inWorld) { // its owner may have had it out while disconnected
        if (vehicle.owner != player || !deed.kilograms) return false;
        NoteHopper(player, id, *deed.kilograms);
        return true;
    }
    if (world.crew.IsLocal(player)) {
        world.vehicles.Foresee(id);
    } else {
        bool calls = vehicle.owner == player || MayTake(player, vehicle); // owners may be anywhere
        if (vehicle.holder != player && (Held(vehicle) || !calls)) return false;
        if (deed.kilograms) NoteHopper(player, id, *deed.kilograms);
    }
    running.erase(id);
    unheard.erase(id);
    reported[player].erase(id);
    found->second.inWorld = found->second.lights = false;
    Pass(found->second, {});
    NoteChange(id);
    return true;
}

// Handing vehicles over

VehicleHandover VehicleHolders::Pack(const VaelOwnedVehicle& vehicle) const {
    StorageId id = vehicle.Storage();
    return {.vehicle = vehicle.vehicle,
            .storage = id,
            .position = vehicle.position,
            .rotation = vehicle.rotation,
            .kilograms = world.storages.Kilograms(id),
            .capacity = world.storages.Capacity(id),
            .lights = vehicle.lights};
}

Answer VehicleHolders::AskFor(StorageId id) {
    const VaelOwnedVehicle* vehicle = world.vehicles.Find(id);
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
    if (auto last = asked.find(id); last != asked.end() && now < last->second.at + AskAgainSeconds)
        return Answer::Yes();
    asked[id] = {whom, now};
    world.crew.SendTo(whom, Ask{vehicle->vehicle, id});
    std::string name = WorldVehicles::NameOf(vehicle->vehicle);
    return Answer::Yes(
        holder ? VaelLoc::F("Asking {0} for the {1}…", VaelLobby::PlayerName(vehicle->holder), name)
               : VaelLoc::F("Taking the {0}…", name));
}

VehicleHolders::Give VehicleHolders::Answers(PlayerId player, const Ask& told) {
    Give give{.asked = told.storage};
    const VaelOwnedVehicle* vehicle = world.vehicles.Find(told.storage);
    if (!vehicle || !vehicle->inWorld || vehicle->vehicle != told.vehicle) return give;
    bool runs = Runs(told.storage);
    if (runs && isDriven && isDriven(told.storage)) {
        give.refusal = Driving;
        return give;
    }
    bool free = world.crew.IsHost() && (!Held(*vehicle) || vehicle->holder == player);
    if ((!runs && !free) || !MayTake(player, *vehicle)) return give;
    VehicleHandover packed = Pack(*vehicle);
    if (!packed.Sound() || !world.places.NearGround(packed.position))
        return give; // the player's computer would refuse such a vehicle
    give.given = true;
    give.vehicle = packed;

    // The hopper's contents stay on record here, as the connection of the player who takes it may drop.
    running.erase(told.storage);
    if (world.crew.IsHost()) reported[player].emplace(told.storage, packed);
    Pass(owned.at(told.storage), player);
    NoteChange(told.storage);
    ReportNow();
    if (runs)
        Notice(VaelLoc::F("{0} took the {1}.", VaelLobby::PlayerName(player),
                          WorldVehicles::NameOf(packed.vehicle)));
    return give;
}

void VehicleHolders::Hear(Machine from, const Give& told) {
    auto question = asked.find(told.asked);
    if (question == asked.end() || question->second.whom != from) return; // not the one who was asked
    asked.erase(question);
    if (told.given) return Take(told.vehicle);
    std::string name = VaelLobby::PlayerName(VaelCrew::PlayerId(from.netId));
    if (told.refusal == Driving)
        Notice(VaelLoc::F("{0} is driving it.", name));
    else
        Notice(VaelLoc::F("{0} no longer has it out.", name));
}

void VehicleHolders::Take(const VehicleHandover& given) {
    auto found = owned.find(given.storage);
    if (found == owned.end() || !world.places.NearGround(given.position))
        return Notice(VaelLoc::T("That vehicle can't be driven right now."));
    found->second.position = given.position;
    found->second.rotation = given.rotation;
    found->second.lights = given.lights;
    if (world.crew.IsHost())
        NoteHopper(found->second.holder, given.storage, given.kilograms);
    else
        world.storages.Set(given.storage, given.kilograms,
                           std::max(given.capacity, world.storages.Capacity(given.storage)));
    Start(given.storage);
    ReportNow();
    Taken(given);
}

// Reports between computers

VehicleHolders::Report VehicleHolders::Running() const {
    Report report{.vehicles = {}, .actions = world.crew.LastAction()};
    for (auto& [id, run] : running) report.vehicles.push_back(Pack(owned.at(id)));
    return report;
}

void VehicleHolders::ReportNow() { world.crew.Send(Running()); }

void VehicleHolders::Hear(PlayerId player, const Report& told) {
    std::map<StorageId, VehicleHandover> before = std::exchange(reported[player], {});
    for (const VehicleHandover& row : told.vehicles) reported[player].emplace(row.storage, row);
    // If the guest sent a vehicle home while disconnected, that action arrives after this report, and pays
    // for the dust that the guest swept with it. Until then, `cutOff` has to keep the vehicle.
    bool heardAll = world.crew.CountedOf(world.crew.MachineOf(player)) >= told.actions;
    std::erase_if(cutOff, [&](auto& entry) {
        auto& [whose, vehicle] = entry.first;
        return heardAll && whose == player && !reported[player].contains(vehicle);
    });
    for (const VehicleHandover& row : told.vehicles) Hear(player, row);
    // Another player may have taken a vehicle that this player no longer runs. Their report may have been
    // refused while this player still reported the vehicle, so it is heard again.
    for (auto& [id, row] : before) {
        if (reported[player].contains(id)) continue;
        for (auto& [other, theirs] : reported) {
            auto taken = theirs.find(id);
            if (taken != theirs.end() && !cutOff.contains({other, id})) Hear(other, taken->second);
        }
    }
}

void VehicleHolders::Hear(PlayerId player, const VehicleHandover& row) {
    auto found = owned.find(row.storage);
    if (found == owned.end() || !world.places.NearGround(row.position)) return;
    VaelOwnedVehicle& vehicle = found->second;
    bool held = vehicle.inWorld && vehicle.holder == player;
    // Another computer runs it, which the player's computer will soon learn.
    bool taken =
        Runs(row.storage) || (!held && Held(vehicle) && reported[vehicle.holder].contains(row.storage));
    // Only its owner can bring a vehicle out of its garage. Others can only take one that is out and within
    // their reach.
    if (taken || (!held && vehicle.owner != player && !(vehicle.inWorld && MayTake(player, vehicle))))
        return PaySwept(player, row.storage, row.kilograms);
    unheard.erase(row.storage);
    cutOff.erase({player, row.storage});
    NoteHopper(player, row.storage, row.kilograms);
    if (held && vehicle.lights == row.lights &&
        SamePlace(vehicle.position, vehicle.rotation, row.position, row.rotation))
        return;
    // A parked vehicle settles on its springs: the player needn't be near for such small moves.
    bool stays = vehicle.inWorld && Distance(vehicle.position, row.position) <= LeastMove;
    if (!stays && !world.places.MayReach(player, row.position, WorldPlaces::HandsReach)) return;
    if (!stays && Blocked(player, row.storage, row.position)) return; // see `GiveWay`
    if (held) Drive(vehicle, vehicle.position, row.position);
    vehicle.inWorld = true;
    Pass(vehicle, player);
    vehicle.position = row.position;
    vehicle.rotation = row.rotation;
    vehicle.lights = row.lights;
    NoteChange(row.storage);
}

/// Pays a crewmate for dust that they swept while disconnected, with a vehicle that they had lost by then.
void VehicleHolders::PaySwept(PlayerId player, StorageId id, double kilograms) {
    auto found = cutOff.find({player, id});
    if (found == cutOff.end()) return;
    double more = Swept(player, kilograms - found->second);
    found->second += more;
    world.deposits.PayCatch(player, more);
}

bool VehicleHolders::PayHandedOn(PlayerId player, StorageId id, double kilograms, double left) {
    if (reported[player].contains(id)) return false;
    auto known = cutOff.find({player, id});
    if (known == cutOff.end()) return true;
    double stays = std::min(left, known->second); // the part of `left` that the host knows of
    PaySwept(player, id, kilograms + stays);
    known->second = stays;
    return true;
}

/// Returns how much of this dust the player can have swept by now, and takes it off the player's allowance.
/// The allowance doesn't grow with the number of vehicles.
double VehicleHolders::Swept(PlayerId player, double kilograms) {
    CrewPace& pace = sweeping[player];
    kilograms = std::max(0.0, std::min(kilograms, pace.Left(SweptKgPerSecond)));
    std::ignore = pace.Take(kilograms, SweptKgPerSecond);
    return kilograms;
}

void VehicleHolders::NoteHopper(PlayerId player, StorageId id, double kilograms) {
    double known = world.storages.Kilograms(id), capacity = world.storages.Capacity(id);
    if (kilograms > known)
        world.storages.Set(id, std::min(known + Swept(player, kilograms - known), capacity), capacity);
}

/// Frees vehicles that no computer runs any more. They stay parked where they are until their owner's
/// computer or another one takes them.
void VehicleHolders::FreeUnheard() {
    double now = Time::Unscaled();
    std::erase_if(reported, [this](auto& entry) { return !world.crew.MachineOf(entry.first); });
    std::vector<StorageId> free;
    for (auto& [id, vehicle] : owned) {
        if (!vehicle.holder || world.crew.IsLocal(vehicle.holder)) continue;
        auto runs = reported.find(vehicle.holder);
        if (runs != reported.end() && runs->second.contains(id))
            unheard.erase(id);
        else if (!world.crew.MachineOf(vehicle.holder) ||
                 now - unheard.try_emplace(id, now).first->second > UnheardSeconds)
            free.push_back(id);
    }
    for (StorageId id : free) {
        // A player who quits at the wheel has driven on since their last report.
        const SceneObject* shown = shownAs ? shownAs(id) : nullptr;
        if (shown && world.places.MayReach(owned.at(id).holder, shown->Position(), WorldPlaces::HandsReach))
            RestorePose(id, shown->Position(), shown->Rotation());
        unheard.erase(id);
        Pass(owned.at(id), {});
        NoteChange(id);
    }
}

bool VehicleHolders::Correct(VaelOwnedVehicle& told) {
    auto found = running.find(told.Storage());
    if (found == running.end()) return false;
    Run& run = found->second;
    // If this player owns the vehicle, they may just have brought it out, and the host doesn't know it yet.
    bool stored = !told.inWorld && !world.crew.IsLocal(told.owner);
    if (!stored && !world.crew.MachineOf(told.holder))
        run.overruled = Never;
    else if (run.overruled == Never)
        run.overruled = Time::Unscaled();
    run.named = told.holder;
    const VaelOwnedVehicle& known = owned.at(found->first);
    told.inWorld = true;
    told.holder = VaelCrew::LocalPlayerId();
    told.position = known.position;
    told.rotation = known.rotation;
    told.lights = known.lights;
    return true;
}

void VehicleHolders::Step() {
    double now = Time::Unscaled();
    bool host = world.crew.IsHost();
    if (host) FreeUnheard();
    std::vector<StorageId> lost, free;
    for (auto& [id, run] : running) {
        if (run.overruled != Never && now - run.overruled >= OverruledSeconds) lost.push_back(id);
    }
    if (!lost.empty()) ReportNow(); // so that the host learns of the dust that was swept last
    for (StorageId id : lost) {
        owned.at(id).holder = running.at(id).named;
        running.erase(id);
        world.vehicles.Changed(id);
    }
    for (auto& [id, vehicle] : owned) {
        bool ours =
            vehicle.holder ? host && world.crew.IsLocal(vehicle.holder) : world.crew.IsLocal(vehicle.owner);
        if (vehicle.inWorld && ours && !Runs(id) && world.places.NearGround(vehicle.position))
            free.push_back(id);
    }
    for (StorageId id : free) Start(id);
}
