#include "world/save/WorldProgress.h"
#include "SaveCrash.h"
#include "TestMoon.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "engine/tasks/Parallel.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "rules/vehicles/GarageOffers.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/ground/WorldChunk.h"
#include "world/player/WorldPlaces.h"
#include "world/player/WorldScores.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/VaelSaveSlots.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

/// Moons that are saved, in a folder that is deleted with the test.
class SavedMoon : public testing::Test {
protected:
    SavedMoon() {
        TestMoon::StartGame();
        Scenes::UnloadAll();
        std::swap(Application::Facts().dataFolder, folder);
    }
    ~SavedMoon() override {
        End();
        VaelProgressStore::FinishAll();
        std::swap(Application::Facts().dataFolder, folder);
        std::filesystem::remove_all(folder);
    }

    VaelWorld& Start() {
        SceneObject& object = SceneObject::CreateInactive("moon");
        world = object.Add<VaelWorld>();
        world->ground.StartNow();
        object.SetActive(true);
        TestMoon::Frames(1);
        return *world;
    }
    void End() {
        if (world) world->Object().DestroyNow();
    }

    std::string folder = std::filesystem::temp_directory_path() / ("vael-saved-" + std::to_string(getpid()));
    Ref<VaelWorld> world;
};

constexpr Vec3 Place{0.02f, 1, 0.01f};

} // namespace

TEST_F(SavedMoon, ComesBackAsItWasLeft) {
    VaelWorld& before = Start();
    EXPECT_TRUE(before.progress.FreshSave());
    Vec3 ground = before.ground.Terrain()->Point(Normalize(Place));
    ASSERT_GT(before.strokes.CleanAt(ground, 6, 1), 0);
    int region = before.sections.Regions()->Find({0, 0, 1});
    before.sections.Commit(region, false, "crew-7");
    before.money.Add("local", Decimal("12.5"));
    Decimal balance = before.money.Balance();
    before.upgrades.SetTreeLevels("local", {{"clean.width", 2}});
    before.inventories.PlayerLoadout("local").tools.push_back({"household_broom"});
    before.inventories.PlayerContainerTiers("local")["household_broom"] = 1;
    before.inventories.StoredContainers("local")["household_broom"] = 2.5;
    before.scores.AddKilograms("crew-7", 4);
    before.places.NotePlayerPlace("crew-7", MoonPlace(DVec3(0, 2001, 0)), 12, 1);
    End();

    VaelWorld& after = Start();
    EXPECT_FALSE(after.progress.FreshSave());
    EXPECT_LT(after.dust.RemainingAt(Normalize(Place)), 0.9f) << "seen from afar";
    EXPECT_TRUE(after.dust.Load(*after.ground.ChunkAt(Place), true));
    EXPECT_EQ(after.dust.RemainingAt(Normalize(Place)), 0);
    EXPECT_EQ(after.sections.State(region), VaelRegionState::Completed);
    EXPECT_EQ(after.money.Balance(), balance);
    EXPECT_EQ(after.upgrades.TreeLevel("local", "clean.width"), 2);
    EXPECT_TRUE(after.inventories.OwnsTool("local", "household_broom"));
    EXPECT_EQ(after.inventories.ContainerTier("local", "household_broom"), 1);
    EXPECT_EQ(after.inventories.ContainerKilograms("local", "household_broom"), 2.5);
    EXPECT_EQ(after.scores.Of("crew-7").kilograms, 4);
    EXPECT_EQ(after.places.TryGetPlayerPlace("crew-7")->pitch, 12);
    EXPECT_FALSE(after.places.TryGetPlayerPlace("crew-8"));

    auto summary = VaelSaveSlots::Read(VaelSaveSlots::Active());
    ASSERT_TRUE(summary);
    EXPECT_EQ(summary->regions, 1);
}

TEST_F(SavedMoon, ManyWishesAreOneSaveAndAFailureIsTriedAgain) {
    VaelWorld& moon = Start();
    TestMoon::Frames(600); // ten seconds, so that no earlier save delays the next one
    int shown = 0;
    EventToken counting = moon.progress.SaveShown.Add([&](const Task<void>&) { shown++; });
    for (int i = 0; i < 20; i++) moon.progress.Save();
    EXPECT_TRUE(moon.progress.Dirty());
    TestMoon::Frames(1);
    EXPECT_FALSE(moon.progress.Dirty());
    moon.progress.PendingSave().Wait();
    EXPECT_EQ(shown, 0) << "players don't see these";

    LogCapture log;
    savecrash::FullAfter(0);
    auto failed = moon.progress.Save(true);
    failed.Wait();
    TestMoon::Frames(1);
    savecrash::FullAfter(-1);
    EXPECT_TRUE(failed.Failed());
    EXPECT_EQ(shown, 1);
    moon.progress.SaveShown.Remove(counting);
    EXPECT_TRUE(log.Contains("progress remains in memory"));
    TestMoon::Frames(31 * 60);
    moon.progress.PendingSave().Wait();
    EXPECT_FALSE(moon.progress.PendingSave().Failed()) << "it has tried again";
}

// Dust that a vehicle or robot sweeps meanwhile is gone from the ground for good.
TEST_F(SavedMoon, WhileTheDiskIsFullVehiclesKeepWhatTheySweep) {
    VaelWorld& moon = Start();
    StorageId hopper("vehicle/sweeper");
    moon.storages.Register(hopper, 100);
    savecrash::FullAfter(0);
    moon.progress.Save(true).Wait();
    savecrash::FullAfter(-1);
    ASSERT_FALSE(moon.progress.MayChange());

    Vec3 from = moon.ground.Terrain()->Point(Normalize(Place)), ahead = Normalize(Cross(from, Right));
    ToolStroke stroke{.shape = {from, from + ahead, Right, Right, ahead, 1, 0.3f, 1, 0.035f}};
    stroke.inventory = "local";
    stroke.storage = hopper;
    double swept = 0;
    stroke.cleaned = [&](int, double kilograms) { swept = kilograms; };
    ASSERT_TRUE(moon.strokes.Queue(stroke));
    moon.strokes.CompletePending();
    EXPECT_GT(swept, 0);
    EXPECT_NEAR(moon.storages.Kilograms(hopper), swept, 1e-9);
}

// The disk doesn't respond for a while, as when it has to wake up, and the player plays on.
TEST_F(SavedMoon, ASlowDiskOnlyDelaysSaving) {
    VaelWorld& before = Start();
    before.strokes.CleanAt(before.ground.Terrain()->Point(Normalize(Place)), 6, 1);
    End();
    VaelWorld& moon = Start();
    moon.progress.Save(true).Wait();
    {
        savecrash::Stall(true);
        Finally goesOn([] { savecrash::Stall(false); });
        int longest = 4 * ParallelThreads();
        for (int i = 0; i <= longest; i++) {
            moon.money.Add("local", 1);
            moon.progress.Save(true);
        }
        EXPECT_TRUE(moon.dust.readSaved(moon.ground.ChunkAt(Place)->id).Wait(20))
            << "ground is there meanwhile";
        EXPECT_FALSE(moon.progress.Late());
        TestMoon::Frames(30 * 60);
        EXPECT_TRUE(moon.progress.Late());
    }
    ASSERT_TRUE(moon.progress.PendingSave().Wait(60));
    EXPECT_FALSE(moon.progress.PendingSave().Failed());
    TestMoon::Frames(1);
    EXPECT_FALSE(moon.progress.Late());
    EXPECT_EQ(VaelSaveSlots::Read(VaelSaveSlots::Active())->dollars, moon.money.Balance().ToDouble());
}

TEST_F(SavedMoon, DevelopersPutAllDustBackAndLoseNothingElse) {
    VaelWorld& moon = Start();
    moon.strokes.CleanAt(moon.ground.Terrain()->Point(Normalize(Place)), 6, 1);
    int region = moon.sections.Regions()->Find({0, 0, 1}), station = moon.sections.EmptyCount();
    moon.sections.Commit(region, false);
    moon.money.Add("local", 12);
    Decimal balance = moon.money.Balance();
    moon.progress.SaveUntouched().Wait();
    EXPECT_FALSE(moon.progress.PendingSave().Failed());
    moon.strokes.CleanAt(moon.ground.Terrain()->Point(Normalize(Place)), 6, 1);
    moon.progress.Save(true).Wait(); // saves nothing: the world must be loaded anew first
    End();

    VaelWorld& after = Start();
    EXPECT_EQ(after.dust.RemainingAt(Normalize(Place)), 1);
    EXPECT_TRUE(after.dust.Load(*after.ground.ChunkAt(Place), true));
    EXPECT_EQ(after.dust.RemainingAt(Normalize(Place)), 1);
    EXPECT_EQ(after.sections.CompletedCount(), 0);
    EXPECT_EQ(after.sections.EmptyCount(), station);
    EXPECT_EQ(after.money.Balance(), balance);
}

TEST_F(SavedMoon, AnUnreadableSaveStaysAndTheWorldSaysSo) {
    Start();
    End();
    std::string slot = VaelSaveSlots::SlotFolder(1), world = slot + "/" + files::ListFolders(slot).at(0);
    for (const char* name : {"/session.vael", "/session.vael.bak"}) {
        if (files::Exists(world + name)) std::filesystem::resize_file(world + name, 50);
    }
    LogCapture log;
    VaelWorld& moon = Start();
    EXPECT_FALSE(moon.ground.Ready());
    EXPECT_EQ(moon.ground.Failure(), "This world's save can't be read. It stays as it is.");
    EXPECT_TRUE(log.Contains("unreadable"));
    EXPECT_EQ(std::filesystem::file_size(world + "/session.vael"), 50u);
}

// Players must be told which file keeps a world from loading, and whether they can play without it.
TEST_F(SavedMoon, AFileThatCanNeverBeReadIsNamedAndMayBeMovedAway) {
    Start().progress.Save(true).Result();
    Decimal balance = world->money.Balance();
    End();
    std::string slot = VaelSaveSlots::SlotFolder(1), folder = slot + "/" + files::ListFolders(slot).at(0);
    auto damaged = [&](const std::string& path) {
        VaelProgressStore::FinishAll();
        std::filesystem::remove(path);
        if (path.ends_with("session.vael")) // either way, it exists but can't be read, as on a faulty disk
            std::filesystem::create_symlink(path, path);
        else
            std::filesystem::create_directory(path);
        LogCapture log;
        std::string failure = Start().ground.Failure();
        End();
        EXPECT_FALSE(log.Contains("Could not")) << "nothing is written in its place";
        std::filesystem::remove(path);
        EXPECT_TRUE(failure.ends_with(path.substr(VaelSaveSlots::Folder().size()))) << failure;
        return failure.find("move this file away") != failure.npos;
    };
    std::string save = folder + "/session.vael";
    for (const std::string& path : {slot + "/slot.json", folder + "/live.vael", folder + "/mugs.vael",
                                    folder + "/foundation_styles.vael", folder + "/whiteboard.png", save})
        EXPECT_TRUE(damaged(path)) << path;
    VaelWorld& after = Start();
    EXPECT_TRUE(after.ground.Ready());
    EXPECT_FALSE(after.progress.FreshSave());
    EXPECT_EQ(after.money.Balance(), balance);
    End();
    VaelProgressStore::FinishAll();
    std::filesystem::remove(save + ".bak");
    EXPECT_FALSE(damaged(save)) << "an empty world would begin";
}

// In older versions, `slot.json` doesn't say whether the film at the end of the game was seen. The film then
// counts as seen if the world is finished.
TEST_F(SavedMoon, OfAnEarlierVersionOnlyFinishedWorldsHaveShownTheFilm) {
    for (bool finished : {false, true}) {
        Start();
        if (finished) world->sections.FinishAllBut(-1);
        End();
        VaelProgressStore::FinishAll();
        files::WriteText(VaelSaveSlots::SlotFolder(1) + "/slot.json", R"({"regions":3})");
        EXPECT_EQ(Start().progress.FilmSeen(), finished);
        End();
        VaelProgressStore::FinishAll();
        EXPECT_EQ(VaelSaveSlots::Read(1)->filmSeen, finished);
    }
}

// The file of a cleaned chunk can't be read for a while. Meanwhile, a section there is finished, and the
// world is saved several times.
TEST_F(SavedMoon, CleanedGroundThatCantBeReadForAWhileIsNotLost) {
    VaelWorld& before = Start();
    ASSERT_GT(before.strokes.CleanAt(before.ground.Terrain()->Point(Normalize(Place)), 6, 1), 0);
    int chunk = before.ground.ChunkAt(Place)->id;
    before.progress.Save(true).Result();
    std::string file = before.progress.Store()->Current()->chunks.at(chunk).file;
    std::string slot = VaelSaveSlots::SlotFolder(1),
                path = slot + "/" + files::ListFolders(slot).at(0) + "/" + file;
    End();
    VaelProgressStore::FinishAll();

    VaelWorld& moon = Start();
    std::filesystem::rename(path, VaelSaveSlots::Folder() + "/whole");
    std::filesystem::create_symlink(path, path); // it exists but can't be read, as on a faulty disk
    SceneObject& player = SceneObject::Create("player");
    player.SetPosition(moon.ground.Terrain()->Point(Normalize(Place)));
    moon.ground.AddObserver(player);
    moon.ground.RefreshDetails(true);
    ASSERT_TRUE(moon.ground.ChunkAt(Place)->near);
    int region = moon.sections.Regions()->Find(Normalize(Place + Vec3(0.05f, 0, 0)));
    moon.sections.Commit(region, false);
    for (int i = 0; i < 3; i++) moon.progress.Save(true).Result();
    player.DestroyNow();
    End();
    VaelProgressStore::FinishAll();
    std::filesystem::remove(path);
    std::filesystem::rename(VaelSaveSlots::Folder() + "/whole", path);

    VaelWorld& after = Start();
    EXPECT_TRUE(after.dust.Load(*after.ground.ChunkAt(Place), true));
    EXPECT_EQ(after.dust.RemainingAt(Normalize(Place)), 0);
}

// A crewmate builds far from the host, where somebody has swept on an earlier evening. If the dust under the
// machine stayed in the host's world, its section could hardly be finished.
TEST_F(SavedMoon, DustIsPressedOnceTheGroundIsLoaded) {
    VaelWorld& before = Start();
    Vec3 place = before.ground.Terrain()->Point(Normalize(Place));
    ASSERT_GT(before.strokes.CleanAt(place + Vec3(40, 0, 0), 3, 1), 0);
    End();

    VaelWorld& moon = Start();
    Promise<std::shared_ptr<VaelChunkSnapshot>> disk;
    auto read = std::exchange(moon.dust.readSaved, [&](int) { return disk.GetTask(); });
    moon.money.SetTeamDollars(10'000);
    StructurePlan plan{.kind = structure::Packager, .position = place, .rotation = {}, .hint = {}};
    plan.rotation = FromTo(Up, Normalize(place));
    ASSERT_TRUE(moon.structures.Build("local", plan, place));
    TestMoon::Frames(10);
    disk.Complete(read(moon.ground.ChunkAt(Place)->id).Result());
    TestMoon::Frames(10);
    EXPECT_EQ(moon.dust.RemainingAt(Normalize(Place)), 0);
}

// An incomplete world must not replace the good save.
TEST_F(SavedMoon, AWorldThatFailsToStartIsNotSaved) {
    VaelWorld& before = Start();
    VaelLooseDustSnapshot save;
    before.Snapshot(save);
    save.structures = {{.id = StructureId(1),
                        .kind = structure::Foundation,
                        .owner = "local",
                        .position = before.ground.Terrain()->Point(Normalize(Place)),
                        .placedPose = true}};
    save.nextStructureId = 2;
    before.Restore(save);
    before.inventories.PlayerLoadout("local").tools.push_back({"household_broom"});
    End();

    SceneObject& object = SceneObject::CreateInactive("moon");
    world = object.Add<VaelWorld>();
    world->structures.Changed.Add(
        [](auto*, auto*) { throw InvalidData("Something that can't be restored"); });
    world->ground.StartNow();
    EXPECT_FALSE(world->ground.Ready());
    End();

    VaelWorld& after = Start();
    EXPECT_TRUE(after.inventories.OwnsTool("local", "household_broom"));
    EXPECT_EQ(after.structures.Count(), 1);
}

// Worlds from before the far stations may have buildings where those stations are now.
TEST_F(SavedMoon, OlderWorldsMakeRoomForStationsAndLoseNothingElse) {
    VaelWorld& moon = Start();
    moon.progress.Save(true).Result();
    const WorldStations::Station& south = moon.stations.All()[1];
    VaelLooseDustSnapshot old;
    auto build = [&](int id, int kind, Vec3 local, int support = 0) {
        old.structures.push_back({.id = StructureId(id),
                                  .kind = kind,
                                  .owner = "local",
                                  .position = south.ToWorld(local),
                                  .placedPose = true,
                                  .support = StructureId(support)});
    };
    build(1, structure::Foundation, {0, 0, 0});
    build(2, structure::Foundation, {60, 0, 0});
    build(3, structure::Packager, {70, 1, 0}, 1); // far from the station, but it rests on foundation 1
    build(4, structure::Garage, {3, 0, 3});
    old.ownedVehicles = {{.garage = StructureId(4), .vehicle = 4, .owner = "local"}};
    old.vehicles = {{StorageId::Packager(StructureId(3), "crew-7"), 5, 100}};
    auto lay = [&](int id, Vec3 start, Vec3 end) {
        Vec3 from = south.ToWorld(start), to = south.ToWorld(end), way = Normalize(to - from);
        old.belts.push_back({BeltId(id), "local", from, way, to, way});
    };
    lay(1, {-40, 1, 5}, {40, 1, 5});
    lay(2, {-40, 1, 40}, {40, 1, 40});
    Vec3 lies = south.ToWorld({1, 0, 1});
    old.capsules = {{.id = CapsuleId(1),
                     .owner = "crew-8",
                     .kilograms = 1,
                     .capacity = 1,
                     .position = lies,
                     .up = Normalize(lies)}};
    old.nextStructureId = 9;
    old.nextBeltId = 9;
    old.nextCapsuleId = 9;

    old.spawnLayoutVersion = 2;
    moon.Restore(old);
    ASSERT_EQ(moon.structures.Count(), 1);
    EXPECT_TRUE(moon.structures.Find(StructureId(2)));
    ASSERT_EQ(moon.belts.Count(), 1);
    EXPECT_TRUE(moon.belts.Find(BeltId(2)));
    EXPECT_EQ(moon.deposits.PendingDepositKilograms("crew-7"), 5);
    EXPECT_EQ(moon.deposits.PendingDepositKilograms("crew-8"), 1);
    EXPECT_EQ(moon.capsules.Count(), 0);
    EXPECT_EQ(moon.money.Balance(), GarageOffer::For(4)->price) << "only vehicles are paid back";
    std::string kept = moon.progress.Store()->Path() + "/before-stations-v3";
    EXPECT_TRUE(files::Exists(kept + "/session.vael"));
    VaelLooseDustSnapshot now;
    moon.Snapshot(now);
    EXPECT_EQ(now.spawnLayoutVersion, 3);

    old.spawnLayoutVersion = 3; // a current world is left alone
    moon.Restore(old);
    EXPECT_EQ(moon.structures.Count(), 4);
}
