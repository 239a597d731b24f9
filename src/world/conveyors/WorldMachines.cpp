#include "world/conveyors/WorldMachines.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/building/VaelFoundationModule.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/dev/VaelMarkers.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/MachineRemoval.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/robots/WorldRobots.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <cmath>

using Kind = StorageId::Kind;

namespace {

constexpr double Speck = 1e-9; // kilograms; differences up to this are rounding errors
// Seconds: how often capsules are put onto belts, how often power is shared out, and how long players are
// told that a belt has brought a wrong capsule.
constexpr double SendEvery = 0.35, ShareEvery = 0.25, MisfitShown = 1.2;
// Seconds between messages to a guest about machines. If nothing but its progress or charge has changed, a
// machine or panel is sent again only after `TellAgain` seconds.
constexpr double TellEvery = 0.25, TellAgain = 2;
constexpr float ToldWithin = 200;    // metres from a guest within which the host sends machines' states
constexpr float AlmostDone = 0.999f; // share of a cycle at which a guest's machine waits for the host's

VaelCargo PortCargo(std::string_view port) {
    return port.ends_with("SAND") ? VaelCargo::Sand : VaelCargo::Dust;
}

std::string Kilograms(double kilograms) {
    return kilograms < 10 ? VaelLoc::F("{0:0.#}", kilograms) : VaelLoc::F("{0:0}", kilograms);
}

} // namespace

/// Dust that a player pours from a container into a machine.
struct WorldMachines::DustLoad {
    static constexpr CrewKind Kind{CrewMessage::MachineLoad, Way::Action};
    StructureId machine;
    std::string container;
    double kilograms = 0;
    template <class V> void Visit(V& v) {
        v(machine, container, kilograms);
        v.Check(kilograms > 0 && std::isfinite(kilograms), "Machine load");
    }
};

struct WorldMachines::CapsuleFeed {
    static constexpr CrewKind Kind{CrewMessage::CapsuleFeed, Way::Action};
    StructureId machine;
    CapsuleId capsule;
    template <class V> void Visit(V& v) { v(machine, capsule); }
};

/// The state of the host's machines and panels near the receiver.
struct WorldMachines::Production {
    static constexpr CrewKind Kind{CrewMessage::Production, Way::FromHost};
    struct Row {
        StructureId id;
        bool running = false, spent = false;
        int32_t cycles = 0;
        std::vector<VaelProductionState::Store> stores;
        float progress = 0, charge = 0; ///< share of the cycle; kWh in a panel's battery
        template <class V> void Visit(V& v) {
            v(id, running, spent, cycles);
            v.List(stores, 8, "Production", [&](auto& store) { v.List(store, 256, "Production"); });
        }
        template <class V> void VisitMoving(V& v) {
            v(progress, charge);
            v.Check(progress >= 0 && progress <= 1 && charge >= 0 && std::isfinite(charge), "Production");
        }
    };
    std::vector<Row> rows;
    template <class V> void Visit(V& v) { v.List(rows, WorldStructures::Most, "Production"); }
};

void WorldMachines::Listen() {
    world.structures.Changed.Add([this](auto* before, auto* after) { HearChange(before, after); });
    world.structures.OnRemoval({.may = [this](StructureId id) { return MachineRemoval(world).May(id); },
                                .leave =
                                    [this](auto& machine) {
                                        auto found = production.find(machine.id);
                                        if (found != production.end() && world.crew.IsHost())
                                            MachineRemoval(world).Spill(machine, found->second);
                                    }});
    WorldCrew& crew = world.crew;
    crew.Does<DustLoad>([this](PlayerId player, auto& load) {
        double poured = Pour(player, load);
        if (double rest = load.kilograms - poured; rest > Speck)
            world.deposits.GiveBack(player, rest, load.container);
        if (poured <= 0) return Answer::No(VaelLoc::T("Could not load the packager"));
        return Answer::Yes(VaelLoc::F("Loaded {0} kg", Kilograms(poured)));
    });
    crew.Does<CapsuleFeed>([this](PlayerId player, auto& feed) { return Feed(player, feed); },
                           [this](auto& feed) { world.capsules.AskHost(feed.capsule); });
    crew.RepeatsNear<Production>(ToldWithin, TellEvery, TellAgain, [this](auto&& tell) {
        for (const Row& row : Rows()) {
            const VaelProductionState& state = *row.state;
            tell(row.position, [&] {
                return Production::Row{state.id,     state.running,  state.spent,        state.cycles,
                                       state.stores, state.progress, float(state.charge)};
            });
        }
    });
    crew.Hears<Production>([this](auto&, auto& told) { HearProduction(told); });
}

// Which machines there are

std::span<const WorldMachines::Row> WorldMachines::Rows() {
    if (rows.empty()) {
        for (auto& [id, state] : production)
            rows.push_back({&state, world.structures.Base().Find(id)->position});
    }
    return rows;
}

void WorldMachines::HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    rows.clear();
    if (!after) {
        power.Remove(before->id);
        production.erase(before->id);
        turns.erase(before->id);
        return;
    }
    if (!IsPowerNode(after->kind)) return;
    VaelProductionState& state = production[after->id];
    if (state.kind != after->kind) {
        state = VaelProductionState();
        state.id = after->id;
        state.kind = after->kind;
        state.spec = ProcessorSpec::Of(after->kind);
        state.panel = PanelSpec::Of(after->kind);
        if (state.spec) state.stores.resize(state.spec->slots.size());
    }
    const BuiltPiece& piece = *world.structures.Base().Find(after->id);
    power.Add(state, {piece.position, piece.rotation, after->kind});
}

int WorldMachines::KindOf(StructureId id) const {
    const VaelDepotSnapshot* structure = world.structures.Find(id);
    return structure ? structure->kind : 0;
}

const VaelProductionState* WorldMachines::ProductionOf(StructureId id) const {
    auto found = production.find(id);
    return found == production.end() ? nullptr : &found->second;
}

double WorldMachines::PackagerKilograms(StructureId id) const {
    return world.storages.Kilograms(Kind::Packager, id);
}

// By hand

double WorldMachines::RoomByHand(StructureId machine) const {
    if (KindOf(machine) == structure::Packager) return PackagerKg - PackagerKilograms(machine);
    const VaelProductionState* state = ProductionOf(machine);
    int slot = state ? ProcessorSpec::InputFor(state->kind, VaelCargo::Dust) : -1;
    return slot < 0 ? 0 : state->Room(slot);
}

Answer WorldMachines::MayLoad(PlayerId player, StructureId machine) const {
    if (!player || !world.progress.MayChange())
        return Answer::No(VaelLoc::T("Save unavailable. Loading is paused."));
    if (world.capsules.SureKilograms(player) <= 0) {
        return Answer::No(world.inventories.Capacity(player) > 0
                              ? VaelLoc::T("The container of the tool in hand is empty")
                              : VaelLoc::T("Hold a cleaning tool: its container carries the dust"));
    }
    if (RoomByHand(machine) > Crumb) return Answer::Yes();
    return Answer::No(KindOf(machine) == structure::Packager
                          ? VaelLoc::T("The packager is full: it is sending its dust out")
                          : VaelLoc::T("The dust store is full"));
}

Answer WorldMachines::LoadPackager(PlayerId player, StructureId packager) {
    if (KindOf(packager) != structure::Packager) return Answer::No(VaelLoc::T("Not a packager"));
    return Load(player, packager);
}

Answer WorldMachines::LoadProcessor(PlayerId player, StructureId machine) {
    if (!ProcessorSpec::Of(KindOf(machine))) return Answer::No(VaelLoc::T("Not a production machine"));
    return Load(player, machine);
}

Answer WorldMachines::Load(PlayerId player, StructureId machine) {
    if (Answer may = MayLoad(player, machine); !may) return may;
    return world.crew.Act(player,
                          DustLoad{machine, world.inventories.LoadedContainerId(player),
                                   std::min(world.capsules.SureKilograms(player), RoomByHand(machine))});
}

/// Returns the kilograms that went in.
double WorldMachines::Pour(PlayerId player, const DustLoad& load) {
    if (!world.progress.MayChange()) return 0;
    double most = std::min(load.kilograms, world.inventories.MayHold(player, load.container)), taken = 0;
    if (KindOf(load.machine) == structure::Packager) {
        StorageId share = StorageId::Packager(load.machine, player);
        if (!share) return 0;
        world.storages.Register(share, PackagerKg);
        taken = world.storages.Add(share, most);
    } else if (auto found = production.find(load.machine); found != production.end()) {
        VaelProductionState& state = found->second;
        int slot = ProcessorSpec::InputFor(state.kind, VaelCargo::Dust);
        if (slot < 0) return 0;
        taken = std::min(most, state.Room(slot));
        state.Put(state.stores[size_t(slot)], player, taken);
        state.lastInput = Time::Now();
    }
    if (taken <= 0) return 0;
    world.inventories.ChangeContainer(player, load.container, -taken);
    world.progress.Save();
    return taken;
}

Answer WorldMachines::FeedCarriedCapsule(PlayerId player, CapsuleId capsule, StructureId machine) {
    return world.crew.Act(player, CapsuleFeed{machine, capsule});
}

Answer WorldMachines::Feed(PlayerId player, const CapsuleFeed& feed) {
    const VaelDroppedCanister* there = world.capsules.Find(feed.capsule);
    CapsuleHolder holder = world.capsules.Holder(feed.capsule);
    auto found = production.find(feed.machine);
    if (!there || !player || holder.player != player || holder.place == CapsuleHolder::Place::Flight ||
        found == production.end() || !found->second.spec || !world.progress.MayChange())
        return Answer::No(VaelLoc::T("Cannot feed this capsule right now."));

    VaelDroppedCanister capsule = *there;
    VaelProductionState& state = found->second;
    int slot = ProcessorSpec::InputFor(state.kind, capsule.cargo);
    if (slot < 0) {
        std::string_view name = BuildCatalogue::Find(state.kind)->displayName;
        return Answer::No(VaelLoc::F("The {0} takes {1}, not {2}", VaelLoc::Lower(VaelLoc::T(name)),
                                     VaelLoc::T(state.spec->takes), MachineTexts::CargoName(capsule.cargo)));
    }
    if (capsule.kilograms > state.Room(slot) + Speck)
        return Answer::No(VaelLoc::F("Its {0} store is full", MachineTexts::CargoShortName(capsule.cargo)));
    state.Put(state.stores[size_t(slot)], capsule.owner, capsule.kilograms);
    state.lastInput = Time::Now();
    world.capsules.RemoveCapsule(feed.capsule);
    world.progress.Save();
    return Answer::Yes(
        VaelLoc::F("Fed {0:0.##} kg of {1}", capsule.kilograms, MachineTexts::CargoName(capsule.cargo)));
}

// By belt

bool WorldMachines::FeedProcessor(StructureId machine, int input, CapsuleId id) {
    auto found = production.find(machine);
    const VaelDroppedCanister* there = world.capsules.Find(id);
    if (!world.crew.IsHost() || found == production.end() || !found->second.spec || !there ||
        world.capsules.IsCapsuleCarried(id) || !world.progress.MayChange())
        return false;
    VaelProductionState& state = found->second;
    const auto& ports = BuildCatalogue::Find(state.kind)->beltPorts;
    if (input < 0 || size_t(input) >= ports.size()) return false;
    VaelCargo wanted = PortCargo(ports[size_t(input)].name);
    if (there->cargo != wanted) {
        state.misfit = {there->cargo, wanted, Time::Now() + MisfitShown};
        return false;
    }
    int slot = ProcessorSpec::InputFor(state.kind, wanted);
    if (slot < 0 || there->kilograms > state.Room(slot) + Speck) return false;
    state.Put(state.stores[size_t(slot)], there->owner, there->kilograms);
    state.lastInput = Time::Now();
    world.capsules.RemoveCapsule(id);
    world.progress.MarkDirty();
    return true;
}

// Each frame

void WorldMachines::Step() {
    ProfileScope scope(VaelMarkers::BeltMachines);
    float seconds = Time::Delta();
    if (seconds <= 0) return;
    double now = Time::Now();
    if (begun || now >= shared + ShareEvery) {
        power.Share(std::min(now - shared, 2 * ShareEvery), sun);
        shared = now;
        begun = false;
    }
    for (const Row& row : Rows()) {
        if (row.state->spec) Run(*row.state, seconds);
    }
    if (!world.crew.IsHost() || now < nextSending) return;
    nextSending = now + SendEvery;
    // Products go first: on a moon with as many capsules as it can hold, dust would otherwise take every
    // place that gets free, and machines whose product can't leave use up no capsules.
    for (const Row& row : Rows()) {
        if (row.state->spec) SendProduct(*row.state);
    }
    // Then structures with dust take turns at going first. Otherwise the same ones would always get the
    // places that are left, and works further down the list would run out of dust.
    senders.clear();
    for (auto& [kind, prefix, perPlayer, sendsToBelts, mirrored] : StorageId::Kinds()) {
        if (!sendsToBelts) continue;
        world.storages.Structures(kind, found);
        for (StructureId id : found) senders.emplace_back(kind, id);
    }
    for (size_t i = 0, first = firstSender; i < senders.size(); i++) {
        size_t turn = (first + i) % senders.size();
        auto [kind, id] = senders[turn];
        if (SendDust(kind, id)) firstSender = turn + 1;
    }
}

void WorldMachines::Run(VaelProductionState& state, float seconds) {
    float more = state.power * seconds / state.spec->cycleSeconds;
    if (!world.crew.IsHost()) {
        if (state.running)
            state.progress = std::max(state.progress, std::min(AlmostDone, state.progress + more));
        return;
    }
    if (!state.running) { // if it starts now, power is shared out anew in the next frame
        Start(state);
        begun |= state.running;
        return;
    }
    state.progress = std::min(1.0f, state.progress + more);
    if (state.progress < 1) return;
    state.Finish();
    world.progress.MarkDirty();
    Cycled(state.id);
    Start(state);
}

void WorldMachines::Start(VaelProductionState& state) {
    double batch = state.NextBatch(Time::Now());
    if (batch <= 0 || !world.progress.MayChange()) return;
    state.Start(batch);
    world.progress.MarkDirty();
}

/// Puts capsules onto the belts that leave a structure, at most one onto each. In a silo, the players' shares
/// take turns. A catcher without a belt sends its dust to the stations' store. Returns whether a capsule
/// left.
bool WorldMachines::SendDust(Kind kind, StructureId id) {
    shares.clear();
    for (StorageId share : world.storages.Of(kind, id)) {
        if (world.storages.Kilograms(share) > Crumb) shares.push_back(share);
    }
    if (shares.empty()) return false;
    world.belts.Outfeeds(id, outfeeds);
    if (outfeeds.empty() && kind == Kind::Catcher) {
        for (StorageId share : shares)
            world.storages.Take(share,
                                world.deposits.PayCatch(share.Player(), world.storages.Kilograms(share)));
    }
    // A dock's dust belongs to its owner. Only full capsules leave until the robot has unloaded all.
    const WorldRobots::Robot* robot = kind == Kind::RobotDock ? world.robots.Find(id) : nullptr;
    bool more = robot && robot->status.state == RobotStatus::State::Unloading;
    const VaelDepotSnapshot* dock = kind == Kind::RobotDock ? world.structures.Find(id) : nullptr;
    size_t turn = kind == Kind::Silo ? size_t(turns[id]) : 0;
    bool sent = false;
    for (size_t i = 0; i < outfeeds.size(); i++) {
        BeltId belt = outfeeds[(i + turn) % outfeeds.size()];
        StorageId share = shares[(i + turn) % shares.size()];
        PlayerId owner = dock ? dock->owner : share.Player();
        double unit = UnitKilograms(VaelCargo::Dust),
               kilograms = std::min(world.storages.Kilograms(share), unit);
        if (kilograms <= Crumb || (more && kilograms < unit)) continue;
        // Once the world has two thirds of the capsules that it can hold, a guest's small amounts go straight
        // to the stations' store. Otherwise a modified game could fill the moon with capsules of next to no
        // dust.
        if (kilograms < unit / 2 && !world.crew.IsLocal(owner) &&
            world.capsules.Room() < world.capsules.Count() / 2) {
            world.storages.Take(share, world.deposits.PayCatch(owner, kilograms));
            continue;
        }
        if (!world.belts.Traffic().EntranceClear(BeltWay(belt)) ||
            !world.belts.EmitCargo(belt, owner, VaelCargo::Dust, kilograms))
            continue;
        world.storages.Take(share, kilograms);
        sent = true;
    }
    if (sent && kind == Kind::Silo) turns[id]++;
    return sent;
}

void WorldMachines::SendProduct(VaelProductionState& state) {
    VaelProductionState::Store& store = state.stores[size_t(state.spec->Output())];
    if (store.empty()) return;
    PlayerShare& first = store.front();
    VaelCargo cargo = state.spec->slots[size_t(state.spec->Output())].cargo;
    double unit = UnitKilograms(cargo), kilograms = std::min(first.kilograms, unit);
    if (kilograms > Crumb) {
        bool waits = first.kilograms < unit - Crumb && state.running && state.Total(store) < unit;
        if (waits) return;
        world.belts.Outfeeds(state.id, outfeeds);
        if (outfeeds.empty() || !world.belts.Traffic().EntranceClear(BeltWay(outfeeds[0])) ||
            !world.belts.EmitCargo(outfeeds[0], first.player, cargo, kilograms))
            return;
    }
    first.kilograms -= kilograms;
    if (first.kilograms <= Speck) store.erase(store.begin());
    world.progress.MarkDirty();
}

// With a crew, and in saves

void WorldMachines::HearProduction(const Production& told) {
    for (auto& machine : told.rows) {
        auto found = production.find(machine.id);
        if (found == production.end() || found->second.stores.size() != machine.stores.size()) continue;
        VaelProductionState& state = found->second;
        if (state.panel) state.charge = std::min(machine.charge, state.panel->batteryKwh);
        state.spent = machine.spent;
        bool cycled = state.heard && machine.cycles > state.cycles;
        state.stores = machine.stores;
        state.running = machine.running && state.spec;
        state.progress = state.running ? machine.progress : 0;
        state.cycles = machine.cycles;
        state.heard = true;
        if (cycled) Cycled(machine.id);
    }
}

void WorldMachines::Restore(const VaelLooseDustSnapshot& from) {
    for (auto& saved : from.production) {
        auto found = production.find(saved.id);
        if (found == production.end()) continue;
        VaelProductionState& state = found->second;
        state.charge = saved.charge;
        for (size_t slot = 0; slot < std::min(state.stores.size(), saved.stores.size()); slot++)
            state.stores[slot] = saved.stores[slot];
        state.running = saved.running && state.spec;
        state.progress = state.running ? saved.progress : 0;
    }
}

void WorldMachines::Snapshot(VaelLooseDustSnapshot& to) const {
    for (auto& [id, state] : production) to.production.push_back(state);
}
