#pragma once
#include "TestGame.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "play/leisure/chess/VaelChessTable.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/economy/VaelUpgradeTree.h"
#include "rules/map/VaelLandmarks.h"
#include "rules/regions/VaelRegions.h"
#include "rules/vehicles/GarageOffers.h"
#include "services/audio/VaelRadioCatalog.h"
#include "services/crew/VaelCrew.h"
#include "world/audio/WorldRadio.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/crew/WorldTalk.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/leisure/WorldBoards.h"
#include "world/leisure/WorldMugs.h"
#include "world/map/WorldLandmarks.h"
#include "world/map/WorldWaypoints.h"
#include "world/player/WorldPlaces.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldInventories.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>
#include <map>
#include <random>
#include <tuple>

/// Lets this program's player do all kinds of things: from sweeping, building and driving to chess, flags and
/// the radio. All members of a crew build at one site.
class RandomDeeds {
public:
    RandomDeeds(TestGame& game, unsigned seed) : game(game), random(seed) {
        game.Player().Teleport(game.Player().Where().Offset({0, 3, 90}));
        game.Land();
        site = game.Player().Where();
        world().inventories.GiveTool(me, "building_tool");
        world().inventories.GiveTool(me, "extra_wide_broom");
    }
    /// Finishes the sections at the site, so that players can build there.
    void FinishSite() {
        WorldSections& sections = world().sections;
        for (float x = -50; x <= 50; x += 4) {
            for (float z = -50; z <= 50; z += 4)
                sections.Commit(sections.Regions()->Find(Vec3(Normalize(site.Offset({x, 0, z})))), true);
        }
    }

    void Act() {
        struct Deed {
            const char* name;
            bool (RandomDeeds::*act)();
            int weight;
        };
        static constexpr Deed Deeds[] = {
            {"sweep", &RandomDeeds::Sweep, 6},   {"pack", &RandomDeeds::Pack, 6},
            {"throw", &RandomDeeds::Throw, 3},   {"sell", &RandomDeeds::Sell, 3},
            {"buy", &RandomDeeds::Buy, 4},       {"build", &RandomDeeds::Build, 12},
            {"remove", &RandomDeeds::Remove, 4}, {"lay a belt", &RandomDeeds::Lay, 10},
            {"feed", &RandomDeeds::Feed, 6},     {"garage", &RandomDeeds::Order, 5},
            {"drive", &RandomDeeds::Drive, 3},   {"travel", &RandomDeeds::Travel, 1},
            {"house", &RandomDeeds::House, 1},   {"coffee", &RandomDeeds::Drink, 3},
            {"rest", &RandomDeeds::Rest, 2},     {"draw", &RandomDeeds::Draw, 2},
            {"raise", &RandomDeeds::Raise, 1},   {"call", &RandomDeeds::Call, 3},
        };
        int all = 0;
        for (const Deed& deed : Deeds) all += deed.weight;
        int chosen = Any(all);
        const Deed* deed = Deeds;
        while (chosen >= deed->weight) chosen -= deed++->weight;
        if (world().money.Balance() < 500) world().money.Add(me, 3000);
        last = deed->name;
        if ((this->*deed->act)()) done[deed->name]++;
        game.Seconds(0.2 + Any(10) * 0.1);
        EXPECT_GT(Length(Here()), Length(Ground(Here())) - 2) << last << ": he fell through the ground";
    }
    /// Builds and removes things from one frame to the next, when a world has only just been loaded.
    void Hurry() {
        for (int i = 0; i < 12; i++) {
            std::ignore = i % 2 ? Build() : Remove();
            game.Frames(1);
        }
    }

    std::string Done() const {
        std::string text;
        for (auto& [name, count] : done) text += Format("{} {}, ", name, count);
        return text + Format("{} structures, {} belts, {} capsules, {} vehicles",
                             game.World().structures.Count(), game.World().belts.Count(),
                             game.World().capsules.Count(), game.World().vehicles.All().size());
    }

    const char* last = "nothing";
    MoonPlace site;
    std::vector<Vec3> swept; ///< where the player has swept, as directions from the moon's centre

private:
    VaelWorld& world() { return game.World(); }
    int Any(size_t count) { return count ? int(random() % count) : 0; }
    float Within(float low, float high) { return std::uniform_real_distribution(low, high)(random); }
    template <class List> const auto& AnyOf(const List& list) { return list[size_t(Any(std::size(list)))]; }
    Vec3 Way(Vec3 metres) const { return Vec3(site.Offset(metres) - site.position); }
    Vec3 Here() { return Vec3(game.Position()); }
    Vec3 Ground(Vec3 near) { return Normalize(near) * world().ground.MeshGround(Normalize(near)); }

    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Frames(3);
    }
    const VaelDepotSnapshot* AnyStructure(int kind = 0) {
        std::vector<const VaelDepotSnapshot*> found;
        for (auto& structure : world().structures.All()) {
            if (!kind || structure.kind == kind) found.push_back(&structure);
        }
        return found.empty() ? nullptr : AnyOf(found);
    }

    bool Sweep() {
        if (!world().inventories.TryAssignTool(me, "extra_wide_broom", 0)) return false;
        game.Player().Face(AxisTurn(game.Player().Up(), Within(-180, 180)) * game.Player().Heading(), 40);
        Input::SetMouseButton(MouseButton::Left, true);
        game.Hold(Key::W, Within(1, 8));
        Input::SetMouseButton(MouseButton::Left, false);
        game.Frames(2);
        for (float away = 0; away < 20; away += 2)
            swept.push_back(Normalize(Here() - game.Player().Heading() * away));
        return world().inventories.Kilograms(me) > 0;
    }
    bool Pack() {
        Vec3 point = Ground(Here() + game.Player().Heading() * 1.2f);
        CapsuleId made;
        if (world().inventories.Kilograms(me) == 0) world().inventories.Add(me, 3);
        return bool(world().capsules.PackDustPortion(me, point, Normalize(point), Within(0.1f, 1), made));
    }
    CapsuleId TakeAny() {
        if (CapsuleId held = world().capsules.InHand(me)) return held;
        if (world().capsules.Count() == 0) return {};
        CapsuleId id = AnyOf(world().capsules.All()).id;
        bool taken = bool(world().capsules.CarryCapsule(me, id, world().capsules.Find(id)->position));
        return taken ? id : CapsuleId();
    }
    bool Throw() {
        if (!TakeAny()) return false;
        game.Player().Face(AxisTurn(game.Player().Up(), Within(-180, 180)) * game.Player().Heading(),
                           Within(-40, 10));
        game.Hold(Key::Q, Within(0.1f, 1.2f));
        return true;
    }
    /// Makes coffee, or picks up a mug that lies around. A player who already holds a mug drops it.
    bool Drink() {
        auto& coffee = *game.Player().Object().Get<VaelCoffee>();
        auto& kitchen = *FindFirst<VaelKitchen>();
        if (coffee.Holding()) return coffee.Drop();
        if (auto& mugs = world().mugs.All(); !mugs.empty() && Any(2))
            return coffee.PickUp(mugs.begin()->first);
        return coffee.MakeCoffee(kitchen) || coffee.TakeCoffee(kitchen);
    }
    /// The player sits down in the lounge at home, plays a little chess or hockey, and gets up again.
    bool Rest() {
        VaelGameLounge* home = nullptr;
        for (VaelGameLounge* one : FindAll<VaelGameLounge>()) {
            if (one->Station() == 0) home = one;
        }
        using Kind = VaelLoungeSpot::Kind;
        constexpr Kind Kinds[] = {Kind::Seat, Kind::ChessWhite, Kind::ChessBlack, Kind::HockeyLeft,
                                  Kind::HockeyRight};
        VaelLoungeSpot* spot = home ? home->SpotOf(AnyOf(Kinds)) : nullptr;
        if (!spot) return false;
        auto& player = *game.Player().Object().Get<VaelLoungePlayer>();
        player.Take(*spot);
        game.Seconds(1);
        auto& chess = *home->Object().InChildren<VaelChessTable>();
        for (int moves = 60; moves > 0 && chess.LocalColour(); moves--) {
            int from = Any(64);
            if (auto targets = chess.TargetsOf(from); !targets.empty()) chess.Play(from, AnyOf(targets));
            game.Frames(2);
        }
        for (int i = 0; i < 20; i++) game.MoveMouse({Within(-60, 60), Within(-60, 60)});
        bool rested = player.Spot() == spot;
        player.Leave();
        game.Player().Teleport(site.position + DVec3(site.up * 2.0f));
        game.Seconds(1);
        return rested;
    }
    bool Draw() {
        WorldBoards& boards = world().boards;
        int station = Any(world().stations.All().size());
        auto at = [&] { return BoardInk::Point{{Within(0, 1), Within(0, 1)}, Within(0.005f, 0.05f)}; };
        boards.SetPen(station, {uint8_t(Any(256)), uint8_t(Any(256)), 90}, at());
        for (int i = Any(12); i > 0; i--) boards.Stroke(at());
        if (Any(4) == 0) boards.Undo(station);
        if (Any(30) == 0) boards.Wipe(station);
        return true;
    }
    /// Raises a flag, or surveys a site, anywhere on the moon.
    bool Raise() {
        int landmark = Any(VaelLandmarks::All().size());
        if (!world().landmarks.IsThere(landmark)) return false;
        Vec3 place = world().landmarks.Place(landmark);
        game.Player().Teleport(DVec3(place + Normalize(place) * 2.0f));
        game.Seconds(2);
        bool raised = bool(world().landmarks.TryRaise(me, landmark));
        game.Player().Teleport(site.position + DVec3(site.up * 2.0f));
        game.Seconds(2);
        return raised;
    }
    /// Does something that needs no hands: sets a waypoint, works the radio, chats, switches a robot, or
    /// signs the contract again.
    bool Call() {
        WorldWaypoints& waypoints = world().waypoints;
        switch (Any(5)) {
        case 0:
            if (!waypoints.Waypoints().empty() && Any(2))
                return waypoints.RemoveWaypoint(AnyOf(waypoints.Waypoints()).id);
            return waypoints.AddWaypoint(Vec3(Within(-1, 1), Within(-1, 1), 0.5f));
        case 1: {
            auto tracks = VaelRadioCatalog::Tracks();
            return world().radio.Command({VaelRadioOp(Any(VaelRadioState::OpCount)), Any(12), Any(6),
                                          Within(0, 200), tracks.empty() ? "" : AnyOf(tracks).id});
        }
        case 2:
            world().talk.Say("who took my broom");
            return true;
        case 3: {
            auto docks = world().robots.RobotDocksOf(me);
            return !docks.empty() && world().robots.SetRobotOn(me, AnyOf(docks), Any(2));
        }
        default:
            world().places.RecordContract(
                me, {638'000'000'000'000'000 + Any(1000), Any(2) == 0, {1, uint16_t(Any(9))}});
            return true;
        }
    }
    bool Sell() {
        int station = Any(world().stations.All().size());
        if (CapsuleId held = TakeAny()) {
            if (world().deposits.DeliverCarriedCapsule(me, held, station)) return true;
            world().capsules.ReleaseCarriedCapsule(me, held);
        }
        return world().deposits.DepositAtStation(me, station) > 0 || world().trays.Press(station);
    }
    bool Buy() {
        const VaelUpgradeCatalog& catalog = *world().upgrades.Catalog();
        const std::string& tool = AnyOf(catalog.tools).tool->toolId;
        const VaelUpgradeTree::Node& node = AnyOf(VaelUpgradeTree::Nodes());
        switch (Any(3)) {
        case 0:
            return bool(world().purchases.TryPurchaseTool(me, tool));
        case 1:
            return bool(world().purchases.TryPurchaseContainer(
                me, tool, world().inventories.ContainerTier(me, tool) + 1));
        default:
            return bool(
                world().purchases.TryPurchaseTreeNode(me, node.id, world().upgrades.TreeLevel(me, node.id)));
        }
    }
    bool Build() {
        static const std::vector<int> kinds = [] {
            std::vector<int> all;
            for (int kind = 1; kind <= BuildCatalogue::LargestKind(); kind++) {
                if (BuildCatalogue::Find(kind)) all.push_back(kind);
            }
            for (int often :
                 {structure::Foundation, structure::Packager, structure::Garage, structure::Splitter,
                  structure::PressureChamber, structure::StonePress, structure::CapsuleCatcher})
                all.insert(all.end(), 6, often);
            return all;
        }();
        int kind = AnyOf(kinds);
        for (int tries = 0; tries < 8; tries++) { // boulders or other pieces may be in the way
            const VaelDepotSnapshot* on = Any(2) ? AnyStructure() : nullptr;
            Vec3 aim = on ? on->position + Way({Within(-4, 4), Within(0, 3), Within(-4, 4)})
                          : Ground(Vec3(site.Offset({Within(-35, 35), 0, Within(-35, 35)})));
            auto plan = world().structures.Plan({.kind = kind,
                                                 .aim = aim,
                                                 .yaw = Within(0, 360),
                                                 .target = on ? on->id : StructureId(),
                                                 .free = Any(4) == 0});
            if (plan && world().structures.Build(me, *plan, plan->position)) return true;
        }
        return false;
    }
    /// Builds a few rooms in a row, each with its roof.
    bool House() {
        WorldStructures& structures = world().structures;
        world().money.Add(me, 5000);
        auto build = [&](int kind, Vec3 aim, StructureId on) {
            StructureId made;
            auto plan = structures.Plan({.kind = kind, .aim = aim, .target = on});
            if (plan) std::ignore = structures.Build(me, *plan, plan->position, &made);
            return made;
        };
        Vec3 next = Vec3(site.Offset({Within(-40, 40), 0, Within(-40, 40)}));
        StructureId deck;
        for (int rooms = 1 + Any(5); rooms > 0; rooms--) {
            StructureId made = build(structure::Foundation, Ground(next), {});
            if (!made) break;
            deck = made;
            BuiltPiece floor = *structures.Base().Find(deck);
            const std::vector<Vec2>& corners = floor.module->polygon;
            for (size_t i = 0; i < corners.size(); i++) {
                constexpr int Walls[] = {structure::Wall, structure::WindowWall, structure::DoorWall};
                Vec2 middle = (corners[i] + corners[(i + 1) % corners.size()]) * 0.49f;
                build(AnyOf(Walls), floor.Placed().ToWorld({middle.x, floor.module->high, middle.y}), deck);
            }
            build(structure::Roof, floor.position, deck);
            next = floor.Placed().ToWorld({8, 0, 0});
        }
        return bool(deck);
    }
    bool Remove() {
        if (Any(2) && world().belts.Count() > 0) {
            const VaelConveyorSnapshot belt = AnyOf(world().belts.All());
            return bool(world().belts.Remove(me, belt.id, belt.start));
        }
        const VaelDepotSnapshot* structure = AnyStructure();
        if (structure && structure->kind == structure::Garage && Any(6)) return false; // a lot depends on it
        return structure && world().structures.Remove(me, structure->id, Vec3(structure->position));
    }
    bool Lay() {
        std::vector<WorldBelts::Port> ports, starts, ends;
        const VaelDepotSnapshot* near = AnyStructure();
        world().belts.BeltPorts(near ? near->position : Vec3(site.position), 30, ports);
        for (auto& port : ports) {
            if (!port.occupied) (port.output ? starts : ends).push_back(port);
        }
        if (starts.empty() && ends.empty()) return false;
        BeltPlan plan;
        Vec3 free = Normalize(Vec3(site.Offset({Within(-30, 30), 0, Within(-30, 30)})));
        free *= world().ground.MeshGround(free) + 0.85f;
        bool fromPort = !starts.empty(), toPort = !ends.empty() && (!fromPort || Any(3) > 0);
        Vec3 way = Normalize(Way({Within(-1, 1), 0, Within(-1, 1)}));
        plan.start = plan.end = free;
        plan.startDirection = plan.endDirection = Normalize(ProjectOnPlane(way, Normalize(free)));
        if (fromPort) {
            auto& port = AnyOf(starts);
            plan.start = port.position;
            plan.startDirection = port.direction;
            plan.startStructure = port.structure;
            plan.startBelt = port.belt;
            plan.startAtStation = port.station;
        }
        if (toPort) {
            auto& port = AnyOf(ends);
            plan.end = port.position;
            plan.endDirection = port.direction;
            plan.endStructure = port.structure;
            plan.endBelt = port.belt;
            plan.endAtStation = port.station;
        }
        Vec3 here = (plan.start + plan.end) * 0.5f;
        auto verdict = world().belts.CheckBelt(plan, here);
        std::vector<BeltPlan> plans{plan};
        if (!verdict.answer && verdict.routable) plans = world().belts.RouteBelt(plan, here);
        return !plans.empty() && world().belts.Build(me, plans, here);
    }
    bool Feed() {
        constexpr int Kinds[] = {structure::Packager, structure::Packager, structure::PressureChamber,
                                 structure::StonePress};
        const VaelDepotSnapshot* machine = AnyStructure(AnyOf(Kinds));
        if (!machine) return false;
        StructureId id = machine->id;
        world().inventories.Add(me, 10);
        if (CapsuleId held = Any(3) ? CapsuleId() : TakeAny())
            return bool(world().machines.FeedCarriedCapsule(me, held, id));
        return machine->kind == structure::Packager ? bool(world().machines.LoadPackager(me, id))
                                                    : bool(world().machines.LoadProcessor(me, id));
    }
    StorageId AnyVehicle() {
        auto& all = world().vehicles.All();
        return all.empty() ? StorageId() : std::next(all.begin(), Any(all.size()))->first;
    }
    bool Order() {
        const VaelDepotSnapshot* garage = AnyStructure(structure::Garage);
        if (!garage) return false;
        StorageId vehicle = AnyVehicle();
        WorldVehicles& vehicles = world().vehicles;
        double moved;
        switch (vehicle ? Any(6) : 0) {
        case 0:
        case 1:
            return bool(vehicles.TryBuyVehicle(me, garage->id, AnyOf(GarageOffer::All()).vehicle));
        case 2: {
            auto upgrade = WorldVehicles::Upgrade(Any(VaelOwnedVehicle::Upgrades));
            return bool(vehicles.TryUpgrade(me, vehicle, upgrade, vehicles.Level(vehicle, upgrade)));
        }
        case 3:
            return bool(vehicles.holders.RecallToGarage(vehicle));
        case 4:
            return bool(vehicles.silos.UnloadIntoGarage(me, vehicle, garage->id, 100, moved));
        default:
            if (!vehicles.holders.MayBringOut(vehicle)) return false;
            Vec3 place = Any(2) ? Here() // where the player stands
                                : Ground(Vec3(site.Offset({Within(-45, 45), 0, Within(-45, 45)})));
            vehicles.holders.BringOut(
                vehicle, place + Normalize(place) * 0.5f,
                Look(Normalize(ProjectOnPlane(site.ahead, Normalize(place))), Normalize(place)));
            return true;
        }
    }
    bool Drive() {
        auto* fleet = world().Object().Get<VaelFleet>();
        StorageId id = AnyVehicle();
        VaelPrototypeVehicle* vehicle = id ? fleet->Own(id) : nullptr;
        if (!vehicle) return false;
        SceneObject& object = vehicle->Object();
        MoonPlace beside(object.ExactPosition(), object.ForwardAxis()); // the vehicle may lie on its side
        game.Player().Teleport(beside.Offset({2.2f, 1, 0}));
        game.Seconds(1);
        LookAt(object.Position() + game.Player().Up() * 0.8f);
        game.Press(Key::F);
        if (!vehicle->IsDriven()) return false;
        game.Hold(Key::W);
        for (int turns = Any(5); turns >= 0; turns--) game.Hold(Any(2) ? Key::A : Key::D, Within(0.2f, 2));
        game.LetGo(Key::W);
        game.Seconds(2);
        game.Press(Key::F);
        game.Seconds(1);
        return true;
    }
    bool Travel() {
        int station = Any(world().stations.All().size());
        world().stations.Find(station);
        if (!world().stations.PayTeleport(me)) return false;
        game.Player().StandAtStation(world().stations.All()[size_t(station)].site);
        game.Seconds(3);
        Sweep();
        game.Player().Teleport(site.position + DVec3(site.up * 2.0f));
        game.Seconds(2);
        return true;
    }

    TestGame& game;
    std::mt19937 random;
    PlayerId me{VaelCrew::LocalPlayerId()};
    std::map<std::string, int> done;
};
