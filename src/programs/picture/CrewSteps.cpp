// Steps for crewmates on other computers, and for actors, vehicles and robots.
#include "engine/core/Log.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/dev/VaelDemoCrew.h"
#include "play/player/walker/VaelWalker.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "programs/picture/Script.h"
#include "programs/picture/Steps.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/session/VaelSession.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/player/HeldContract.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <filesystem>
#include <fstream>

namespace {

template <class F> void Until(Script& script, F&& holds, const char* what) {
    for (int left = 60 * 60; !holds(); script.Frames(1)) {
        if (left-- == 0)
            throw std::runtime_error(Format("Gave up waiting {}. {}", what, VaelLobby::Status()));
    }
}

void Join(Script& script, std::string_view code) {
    if (!script.newcomer) VaelNewHire::Skip(HeldContract::Crew);
    VaelLobby::Join(code);
    auto cameIn = [] { return VaelCrew::Joined() && VaelSession::InGame() && !VaelSession::Covered(); };
    Until(
        script, [&] { return VaelNewHire::Active() || cameIn(); }, "to come in");
    if (VaelNewHire::Active()) return;
    script.UntilReady();
    script.Frames(60); // until the loading screen has faded
}

void Meet(Script& script) {
    std::string file = script.Next(), code;
    Until(
        script, [] { return VaelOnline::Initialized(); }, "for the network");
    if (std::ifstream(file) >> code) return Join(script, code);
    VaelLobby::Create(VaelLobby::Privacy::CodeOnly, VaelLobby::MaxCrew);
    Until(
        script, [] { return VaelLobby::InLobby(); }, "for a crew");
    std::ofstream(file) << VaelLobby::Code();
}

void Await(Script& script) {
    for (std::string file = script.Next(); !std::filesystem::exists(file);) script.Frames(1);
}

void Tally(Script&) {
    VaelWorld& world = The<VaelWorld>();
    VaelLooseDustSnapshot all;
    world.Snapshot(all);
    auto tell = [](const char* what, const auto& rows) {
        uint64_t sum = 0;
        for (auto& row : rows) sum += FieldHash::Of(row);
        fmt::print(", {} {} ({:04x})", rows.size(), what, sum & 0xffff);
    };
    fmt::print("{}", WorldMoney::FormatMoney(world.money.Balance()));
    tell("structures", all.structures);
    tell("belts", all.belts);
    tell("capsules", all.capsules);
    tell("vehicles", all.ownedVehicles);
    fmt::print("\n");
}

void Drive(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    world.money.SetTeamDollars(1'000'000);
    MoonPlace here = The<VaelWalker>().Where();
    auto ground = [&](Vec3 offset) {
        Vec3 up = MoonPlace::UpAt(here.Offset(offset));
        return up * (world.ground.MeshGround(up) + offset.y);
    };
    StructurePlan plan{
        .kind = structure::Garage, .position = ground({-60, 0, 60}), .rotation = here.Rotation(), .hint = {}};
    StructureId garage;
    Answer done = world.structures.Build(VaelCrew::LocalPlayerId(), plan, plan.position, &garage);
    int kind = int(script.Number());
    if (done) done = world.vehicles.TryBuyVehicle(VaelCrew::LocalPlayerId(), garage, kind);
    StorageId id = StorageId::Vehicle(garage, kind, VaelCrew::LocalPlayerId());
    if (done) world.vehicles.holders.BringOut(id, ground({0, 0.5f, 5}), here.Rotation());
    script.Frames(60);
    if (done) done = The<VaelFleet>().Find(id)->Enter(The<VaelWalker>());
    if (!done) throw std::runtime_error(done.Text());
}

void FillHoppers(Script& script) {
    WorldStorages& storages = The<VaelWorld>().storages;
    double share = script.Number();
    auto fill = [&](StorageId id) { storages.Set(id, storages.Capacity(id) * share, storages.Capacity(id)); };
    ForEachRunning<VaelPrototypeVehicle>([&](const auto& vehicle) { fill(vehicle.Storage()); });
    ForEachRunning<VaelRobotVacuum>([&](const auto& robot) { fill(StorageId::Robot(robot.Dock())); });
    script.Frames(60);
}

/// Reads how many metres to the right of the thing and in front of it the player should stand, and puts them
/// there, facing it.
void StandBefore(Script& script, const SceneObject& thing) {
    MoonPlace its(thing.ExactPosition(), thing.ForwardAxis());
    float right = script.Number();
    Vec3 up = MoonPlace::UpAt(its.Offset({right, 0, script.Number()}));
    DVec3 place = DVec3(up) * double(The<VaelWorld>().ground.MeshGround(up) + 1);
    The<VaelWalker>().Place(place, Vec3(its.position - place), 5);
    script.Frames(1);
}

void WatchCrewmate(Script& script) {
    const VaelCrewSession* session = VaelCrewSession::Instance();
    if (!session) throw std::runtime_error("Crewmates need --online.");
    auto& crewmates = session->Crewmates();
    auto there = [&] { return !crewmates.empty() && crewmates.begin()->second; };
    Until(
        script, [&] { return there() && crewmates.begin()->second->OnCrewVael(); }, "for a crewmate");
    StandBefore(script, crewmates.begin()->second->Object());
}

} // namespace

std::vector<Step> CrewSteps() {
    return {
        {"meet FILE", "founds a crew and leaves its code in this file, or joins the one whose code is in it",
         Meet},
        {"watch X Z",
         "puts the player X metres to the right of a crewmate and Z in front of them, facing them",
         WatchCrewmate},
        {"tell FILE", "creates a file that a crewmate waits for",
         [](Script& script) { std::ofstream(script.Next()).put('.'); }},
        {"await FILE", "runs frames until that file exists", Await},
        {"tally", "prints how much the world holds, with a sum that is the same for the whole crew", Tally},
        {"actors", "a crew of actors sweeps, carries and drives in front of the player",
         [](Script&) { The<VaelWalker>().Object().GetOrAdd<VaelDemoCrew>().StageAround(); }},
        {"drive VEHICLE",
         "builds a garage in the distance, buys this vehicle there and puts the player into it", Drive},
        {"hoppers SHARE", "fills the hoppers of all vehicles that are out, and of robots, 0 to 1",
         FillHoppers},
        {"robot X Z", "puts the player near the first robot that is driving about, as watch does",
         [](Script& script) { StandBefore(script, The<VaelRobotVacuum>().Object()); }},
    };
}
