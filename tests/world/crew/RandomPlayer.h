#pragma once
#include "TestMusic.h"
#include "engine/maths/Rotation.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/audio/VaelRadioCatalog.h"
#include "world/VaelWorld.h"
#include "world/audio/WorldRadio.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldCatchers.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/crew/WorldCrew.h"
#include "world/crew/WorldTalk.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/ground/WorldGround.h"
#include "world/leisure/WorldBoards.h"
#include "world/leisure/WorldMugs.h"
#include "world/map/WorldLandmarks.h"
#include "world/map/WorldWaypoints.h"
#include "world/player/WorldPlaces.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <functional>
#include <numeric>
#include <random>
#include <span>

/// Does random things that players do, whether or not they are possible at the moment, on a base that the
/// whole crew shares.
struct RandomPlayer {
    std::mt19937& random;
    std::vector<PlayerId> crew;
    int done = 0; ///< counts actions that weren't refused at once
    TestMusic music{};

    static constexpr StructureId Garage = StructureId(7);

    int Pick(size_t count) { return int(random() % count); }
    template <class T> const T& One(std::span<const T> all) { return all[size_t(Pick(all.size()))]; }
    static Vec3 At(float x, float z, float above = 0) { return Normalize(Vec3(x, 2000, z)) * (2000 + above); }

    /// Returns the index of a landmark: `place` 0 is the one nearest to the north pole, where the base is.
    /// Players can only reach the first ones in time.
    static int Northern(int place) {
        static const std::vector<int> order = [] {
            std::vector<int> all(VaelLandmarks::All().size());
            std::iota(all.begin(), all.end(), 0);
            std::ranges::sort(all, std::greater(),
                              [](int one) { return VaelLandmarks::All()[size_t(one)].latitude; });
            return all;
        }();
        return order[size_t(place)];
    }

    /// Starts a world with a garage, money, and dust in each player's container. Call this for the worlds of
    /// the whole crew.
    void Found(VaelWorld& world) const {
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        VaelLooseDustSnapshot save;
        save.structures.push_back({.id = Garage,
                                   .kind = structure::Garage,
                                   .owner = PlayerId::Host(),
                                   .position = At(0, -150),
                                   .placedPose = true,
                                   .rotation = Look(Forward, At(0, -150))});
        save.nextStructureId = Garage.value + 1;
        world.Restore(save);
        world.money.SetTeamDollars(100'000);
        for (PlayerId player : crew) {
            world.inventories.SetTrialEquipment(player, 1e6, 0);
            world.inventories.ChangeContainer(player, world.inventories.LoadedContainerId(player), 50);
        }
    }

    void Act(VaelWorld& world, PlayerId id) {
        float x = float(Pick(9) - 4) * 9, z = float(Pick(9) - 4) * 9;
        Vec3 place = At(x, z), up = Normalize(place);
        Quat level = Look(Forward, place);
        WorldCapsules& capsules = world.capsules;
        WorldVehicles& vehicles = world.vehicles;
        CapsuleId made, held = capsules.InHand(id);
        StructureId structure = One(std::span(world.structures.All())).id;
        constexpr int Row = VaelPrototypeCatalog::RideOnSweeper;
        StorageId own = StorageId::Vehicle(Garage, Row, id),
                  vehicle = StorageId::Vehicle(Garage, Row, One(std::span<const PlayerId>(crew)));
        const std::function<void()> deeds[] = {
            [&] {
                if (vehicles.holders.Runs(vehicle)) world.money.PayTrick(id, Decimal(1 + Pick(500)) / 100);
                if (Pick(4) == 0) done += bool(world.money.PayAdvert(id));
            },
            [&] {
                constexpr int Kinds[] = {structure::Packager,        structure::StonePress,
                                         structure::PressureChamber, structure::Splitter,
                                         structure::SolarTwin,       structure::Foundation,
                                         structure::RobotDock,       structure::CapsuleCatcher};
                StructurePlan plan{
                    .kind = Kinds[Pick(std::size(Kinds))], .position = place, .rotation = level, .hint = {}};
                done += bool(world.structures.Build(id, plan, place));
            },
            [&] {
                if (structure != Garage && Pick(2))
                    done += bool(world.structures.Remove(id, structure, place));
            },
            [&] {
                Vec3 start = At(x + 4, z, 1), way = Normalize(At(x + 4, z + 1, 1) - start);
                BeltPlan plan{.start = start,
                              .startDirection = way,
                              .end = At(x + 4, z + 3 + float(Pick(12)), 1),
                              .endDirection = way};
                done += bool(world.belts.Build(id, std::array{plan}, place));
            },
            [&] {
                if (world.belts.Count() > 20)
                    done += bool(world.belts.Remove(id, One(std::span(world.belts.All())).id, place));
            },
            [&] { done += bool(capsules.PackDustPortion(id, place, up, 0.1 * double(1 + Pick(5)), made)); },
            [&] {
                if (capsules.Count() == 0) return;
                made = One(std::span(capsules.All())).id;
                done += bool(capsules.CarryCapsule(id, made, capsules.Find(made)->position));
            },
            // The player puts a carried capsule onto a belt.
            [&] {
                if (world.belts.Count() == 0) return;
                done +=
                    bool(capsules.PlaceCarriedCapsule(id, held, One(std::span(world.belts.All())).start, up));
            },
            [&] {
                done += bool(world.machines.LoadProcessor(id, structure));
                done += bool(world.machines.LoadPackager(id, structure));
            },
            [&] {
                done += bool(vehicles.TryBuyVehicle(id, Garage, Row));
                if (vehicles.holders.MayBringOut(own)) vehicles.holders.BringOut(own, place, level);
            },
            [&] { done += bool(vehicles.holders.AskFor(vehicle)); },
            [&] { done += bool(vehicles.holders.RecallToGarage(Pick(2) ? own : vehicle)); },
            [&] {
                if (!vehicles.holders.Runs(vehicle)) return;
                vehicles.holders.NotePose(vehicle, place, level);
                done += world.storages.Add(vehicle, 3) > 0;
                double moved = 0;
                if (Pick(2)) std::ignore = vehicles.silos.UnloadIntoGarage(id, vehicle, Garage, 5, moved);
            },
            [&] {
                if (held) done += bool(world.machines.FeedCarriedCapsule(id, held, structure));
            },
            [&] { done += world.deposits.DepositAtStation(id, 0) > 0; },
            [&] { done += bool(world.purchases.TryPurchaseTool(id, "broom")); },
            [&] { world.places.NotePlayerPlace(id, MoonPlace(DVec3(At(x, z, 1))), 0, 0); },
            [&] {
                if (size_t count = world.waypoints.Waypoints().size(); count > 0 && Pick(2))
                    done += world.waypoints.RemoveWaypoint(One(world.waypoints.Waypoints()).id);
                else
                    done += world.waypoints.AddWaypoint(place);
            },
            [&] {
                auto tracks = VaelRadioCatalog::Tracks();
                done += world.radio.Command({VaelRadioOp(Pick(VaelRadioState::OpCount)), Pick(12), Pick(6),
                                             float(Pick(200)), tracks.empty() ? "" : One(tracks).id});
            },
            [&] { done += bool(world.robots.SetRobotOn(id, structure, Pick(2))); },
            // The player goes to a landmark, or raises the flag or stake there. The host refuses if they have
            // never been there.
            [&] {
                int landmark = Northern(Pick(3));
                if (Pick(2))
                    world.places.NotePlayerPlace(id, MoonPlace(DVec3(world.landmarks.Place(landmark))), 0, 0);
                else
                    done += bool(world.landmarks.TryRaise(id, landmark));
            },
            // A robot shoots its dust to a capsule catcher. Only the host decides this.
            [&] {
                if (!world.crew.IsHost() || !world.robots.IsRobotDock(structure)) return;
                world.robots.Note(
                    {{.id = structure}, {.id = structure, .position = place, .rotation = level}});
                world.storages.Add(StorageId::Robot(structure), 3);
                done += world.catchers.BookShot(structure, place, level);
            },
            [&] { world.talk.Say("who took my broom"); },
            [&] {
                int station = Pick(4);
                auto at = [&] {
                    return BoardInk::Point{{0.1f * float(Pick(11)), 0.1f * float(Pick(11))}, 0.02f};
                };
                world.boards.SetPen(station, {uint8_t(Pick(256)), 0, 0}, at());
                for (int i = Pick(20); i > 0; i--) world.boards.Stroke(at());
                if (Pick(3) == 0) done += world.boards.Undo(station);
                if (Pick(3) == 0) done += world.boards.Redo(station);
                if (Pick(20) == 0) world.boards.Wipe(station);
            },
            [&] {
                if (auto& mugs = world.mugs.All(); !mugs.empty() && Pick(2)) {
                    done += world.mugs.Take(mugs.begin()->first);
                    return;
                }
                VaelFloorMug mug{.position = place, .rotation = level};
                mug.id = world.mugs.Drop({.mug = mug});
                world.mugs.Rest(mug);
            },
            // The player sweeps beside the base.
            [&] {
                if (!world.ground.Ready()) return;
                Vec3 from = At(x * 3 + 150, z * 3), to = At(x * 3 + 150 + float(Pick(4)), z * 3 + 1);
                world.places.NotePlayerPlace(id, MoonPlace(DVec3(from)), 0, 0);
                Vec3 push = Normalize(to - from), side = Normalize(Cross(from, push));
                ToolStroke stroke{.source = 1, .shape = {from, to, side, side, push, 1.5f, 0.3f, 1, 0.035f}};
                stroke.inventory = id;
                done += world.strokes.Queue(stroke);
            },
        };
        deeds[Pick(std::size(deeds))]();
    }
};
