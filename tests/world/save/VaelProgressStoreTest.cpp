#include "world/save/VaelProgressStore.h"
#include "SaveCrash.h"
#include "engine/core/Files.h"
#include "engine/core/Hash.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/Writer.h"
#include "world/save/ChunkFile.h"
#include "world/save/SaveEnvelope.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <random>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr int Regions = 12;

struct Folder {
    Folder() {
        std::string pattern = std::filesystem::temp_directory_path() / "vael-store-XXXXXX";
        path = mkdtemp(pattern.data());
    }
    ~Folder() { std::filesystem::remove_all(path); }
    std::string operator/(const char* name) const { return path + "/" + name; }
    int ChunkFiles() const {
        int count = 0;
        for (auto& name : files::ListFiles(path)) count += name.starts_with("chunk_");
        return count;
    }
    std::string path;
};

VaelProgressStore::World Moon() { return {"moon", "{\"seed\":7}", 7, Regions}; }
auto Open(const std::string& path) {
    VaelProgressStore::FinishAll();
    return std::make_unique<VaelProgressStore>(path, Moon());
}

/// A chunk with one page that is clean up to a given cell.
std::shared_ptr<VaelChunkSnapshot> Chunk(int id, int cleaned) {
    auto chunk = std::make_shared<VaelChunkSnapshot>();
    chunk->id = id;
    auto page = std::make_shared<DustPage>();
    std::fill(page->begin() + cleaned, page->end(), uint8_t(255));
    chunk->pages = {{9, page, page}};
    chunk->coarse = chunk->SeenFromAfar();
    return chunk;
}

/// Saves a world in which the money, the region states and the dust all follow from one number.
Task<void> Save(VaelProgressStore& store, int number, std::vector<int> chunks = {3, 4}) {
    auto states = std::make_shared<VaelProgressStore::States>(Regions);
    (*states)[size_t(number % Regions)] = VaelRegionState::Completed;
    auto world = std::make_shared<VaelLooseDustSnapshot>();
    world->wallets = {{"team", number, 0}};
    std::vector<std::shared_ptr<VaelChunkSnapshot>> snapshots;
    for (int id : chunks) snapshots.push_back(Chunk(id, number * 10));
    return store.Save(states, snapshots, world);
}

/// Returns the number of the save that a store has found, or −1 for none. The test fails if the save's parts
/// don't belong together.
int Number(VaelProgressStore& store) {
    if (store.IsNew()) return -1;
    int number = int(store.Found()->wallets.at(0).dollars.ToDouble());
    EXPECT_EQ(store.FoundStates()[size_t(number % Regions)], VaelRegionState::Completed);
    for (auto& [id, entry] : store.Current()->chunks) {
        auto chunk = store.ReadChunk(id).Result();
        EXPECT_EQ((*chunk->pages.at(0).data)[size_t(number * 10 - 1)], 0) << "chunk " << id;
        EXPECT_EQ((*chunk->pages.at(0).data)[size_t(number * 10)], 255) << "chunk " << id;
    }
    return number;
}
int Number(const std::string& path) { return Number(*Open(path)); }

} // namespace

TEST(VaelProgressStore, KeepsAWorldAndItsDust) {
    Folder folder;
    {
        auto store = Open(folder.path);
        EXPECT_TRUE(store->IsNew());
        EXPECT_FALSE(store->ReadChunk(3).Result());
        Save(*store, 5).Result();
        EXPECT_EQ((*store->ReadChunk(3).Result()->pages[0].data)[49], 0);
    }
    auto store = Open(folder.path);
    EXPECT_EQ(Number(*store), 5);
    EXPECT_EQ(store->Recovered(), "");
    EXPECT_EQ(store->Current()->chunks.size(), 2u);
}

TEST(VaelProgressStore, SavesThatWaitAreWrittenOnceAndOldFilesGo) {
    Folder folder;
    auto store = Open(folder.path);
    for (int number = 1; number <= 40; number++) Save(*store, number);
    store->Pending().Result();
    EXPECT_EQ((*store->ReadChunk(4).Result()->pages[0].data)[399], 0);
    EXPECT_LE(folder.ChunkFiles(), 4) << "those of this save and of the one before";

    auto lent = store->Current();
    Save(*store, 50).Result();
    Save(*store, 51).Result();
    Save(*store, 52).Result();
    for (auto& [id, chunk] : lent->chunks) EXPECT_TRUE(files::Exists(folder / chunk.file.c_str()));
}

TEST(VaelProgressStore, ASaveThatWasPutByKeepsItsGround) {
    Folder folder;
    auto store = Open(folder.path);
    Save(*store, 1).Result();
    store->BackUp("before");
    for (int number = 2; number < 6; number++) Save(*store, number).Result();
    store->BackUp("before"); // the first backup stays
    store.reset();
    EXPECT_EQ(Number(folder / "before"), 1);
    EXPECT_EQ(Number(folder.path), 5);
}

// The player left the game open here, and played on another computer. A sync program brings that save.
TEST(VaelProgressStore, ASaveFromAnotherComputerIsKept) {
    Folder folder, other;
    auto store = Open(folder.path);
    Save(*store, 1).Result();
    Save(*Open(other.path), 2).Result();
    for (auto& name : files::ListFiles(other.path)) { // in this order, its ground comes before its manifest
        files::Write(folder / name.c_str(), files::Read(other / name.c_str()));
        if (name.starts_with("chunk_")) Save(*store, 1).Result();
    }
    for (int second : {50, 101, 102, 103, 104, 105, 106, 107, 108, 109}) // an evening's last save, and others
        files::CreateFolder(Format("{}/replaced-{}", folder.path, 1'000'000'000 + second));
    Save(*store, 3).Result();
    store.reset();
    EXPECT_EQ(Number(folder.path), 3);
    truncate((folder / "session.vael.bak").c_str(), 0); // as when players copy files over it
    auto kept = files::ListFolders(folder.path);
    EXPECT_EQ(kept.size(), 10u);
    EXPECT_FALSE(files::Exists(folder / "replaced-1000000101"));
    std::string copy = folder / kept.back().c_str();
    EXPECT_EQ(Number(copy), 2);
    // This computer's game may have deleted a file that both saves used.
    files::Delete(copy + "/" + Open(copy)->Current()->chunks.at(3).file);
    EXPECT_EQ(Open(copy)->Found()->wallets.at(0).dollars, 2);
}

// Yesterday's evening is looked for, not one of weeks ago.
TEST(VaelProgressStore, OfSavesFromManyEveningsTheOldestGoes) {
    Folder folder, other;
    auto store = Open(folder.path);
    Save(*store, 1).Result();
    auto evening = [&, now = time(nullptr)](int days) {
        return Format("{}/replaced-{}", folder.path, now - days * 86'400);
    };
    for (int i = 1; i <= 10; i++) files::CreateFolder(evening(i * i));
    files::CreateFolder(evening(5) + ".tmp"); // the disk was full
    Save(*Open(other.path), 2).Result();
    files::Write(folder / "session.vael", files::Read(other / "session.vael"));
    Save(*store, 3).Result();
    EXPECT_EQ(files::ListFolders(folder.path).size(), 10u);
    EXPECT_TRUE(files::Exists(evening(1)));
    EXPECT_FALSE(files::Exists(evening(100)));
}

TEST(VaelProgressStore, OnlyOneGameUsesAFolder) {
    Folder folder;
    auto store = Open(folder.path);
    EXPECT_THROW(Open(folder.path), FileError);
    Save(*store, 3);
    store.reset(); // its save may still be in progress
    EXPECT_EQ(Number(folder.path), 3);
}

TEST(VaelProgressStore, AMovedFolderKeepsItsSaves) {
    Folder folder;
    std::string world = folder / "world", moved = folder / "moved";
    auto store = Open(world);
    Save(*store, 1).Result();
    std::filesystem::rename(world, moved);
    Save(*store, 2).Result();
    EXPECT_FALSE(files::Exists(world));
    std::filesystem::remove_all(moved);
    auto lost = Save(*store, 3);
    lost.Wait();
    EXPECT_TRUE(lost.Failed());
}

TEST(VaelProgressStore, ADiskThatIsPluggedInAgainIsUsed) {
    Folder folder;
    std::string world = folder / "world", copy = folder / "copy";
    auto store = Open(world);
    Save(*store, 1).Result();
    std::filesystem::copy(world, copy);
    std::filesystem::remove_all(world);
    auto ground = store->ReadChunk(3);
    ground.Wait();
    EXPECT_TRUE(ground.Failed()) << "it must not come back as it looked from afar";
    std::filesystem::rename(copy, world); // the same files, but the store still holds the old folder
    Save(*store, 2).Result();
    store.reset();
    EXPECT_EQ(Number(world), 2);
}

// The player went on with this world on another computer.
TEST(VaelProgressStore, ADiskThatComesBackWithAnotherSaveKeepsIt) {
    Folder folder;
    std::string world = folder / "world";
    auto store = Open(world);
    Save(*store, 1).Result();
    std::filesystem::remove_all(world);
    Save(*Open(world), 2).Result();
    for (int number : {3, 4}) Save(*store, number).Wait();
    EXPECT_EQ(Number(world), 2);
}

TEST(VaelProgressStore, WhatIsDamagedIsRecoveredOrRefused) {
    struct Case {
        const char* name;
        void (*damage)(const Folder&);
        int found; ///< the number of the save that is found; −2: refused
    } cases[] = {
        {"nothing", [](const Folder&) {}, 2},
        {"the manifest is cut off", [](const Folder& f) { truncate((f / "session.vael").c_str(), 200); }, 1},
        {"the manifest is gone", [](const Folder& f) { files::Delete(f / "session.vael"); }, 1},
        {"both are cut off",
         [](const Folder& f) {
             truncate((f / "session.vael").c_str(), 200);
             truncate((f / "session.vael.bak").c_str(), 10);
         },
         -2},
        {"a size that can't be",
         [](const Folder& f) {
             std::vector<uint8_t> bytes = files::Read(f / "session.vael");
             bytes[7] = 0x20; // the header now says half a billion bytes
             files::Write(f / "session.vael", bytes);
         },
         1},
        {"only the ground is left",
         [](const Folder& f) {
             files::Delete(f / "session.vael");
             files::Delete(f / "session.vael.bak");
         },
         -2},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.name);
        Folder folder;
        {
            auto store = Open(folder.path);
            Save(*store, 1).Result();
            Save(*store, 2).Result();
        }
        test.damage(folder);
        auto before = files::ListFiles(folder.path);
        if (test.found == -2) {
            EXPECT_THROW(Open(folder.path), InvalidData);
            EXPECT_EQ(files::ListFiles(folder.path), before);
            continue;
        }
        auto store = Open(folder.path);
        EXPECT_EQ(Number(*store), test.found);
        EXPECT_EQ(store->Recovered().empty(), test.found != 1);
        if (test.found != 1) continue;
        // The damaged manifest mustn't replace the good backup, but a copy of it must be kept, in case
        // somebody can still repair it.
        bool damaged = files::Exists(folder / "session.vael");
        Save(*store, 3).Result();
        auto kept = files::ListFolders(folder.path);
        ASSERT_EQ(kept.size(), size_t(damaged));
        // The chunk files that the damaged manifest names are kept with it.
        if (damaged) EXPECT_TRUE(std::ranges::includes(files::ListFiles(folder / kept[0].c_str()), before));
        store.reset();
        truncate((folder / "session.vael").c_str(), 100);
        EXPECT_EQ(Number(folder.path), 1);
    }
}

// The backup could still be read, but playing it would destroy what the newer game has saved.
TEST(VaelProgressStore, ASaveOfANewerGameIsLeftAlone) {
    Folder folder;
    {
        auto store = Open(folder.path);
        Save(*store, 1).Result();
        Save(*store, 2).Result();
    }
    Writer newer;
    newer.Int32(VaelLooseDustSnapshot::Version + 1);
    newer.Text("all that only a newer game understands");
    MemorySink file;
    envelope::Write(file, newer.Size(), Sha256Hex(newer.Data()), [&](Writer& to) { to.Bytes(newer.Data()); });
    files::Write(folder / "session.vael", file.bytes);
    EXPECT_THROW(Open(folder.path), InvalidData);
    EXPECT_EQ(files::Read(folder / "session.vael"), file.bytes);
}

TEST(VaelProgressStore, GroundWhoseFileIsLostComesBackAsItLookedFromAfar) {
    constexpr int HalfClean = 257 * 150;
    Folder folder;
    std::string gone, damaged;
    {
        auto store = Open(folder.path);
        auto world = std::make_shared<VaelLooseDustSnapshot>();
        auto states = std::make_shared<VaelProgressStore::States>(Regions);
        for (int i = 0; i < 2; i++) // so that the manifest and its backup refer to the same files
            store->Save(states, {Chunk(3, HalfClean), Chunk(4, HalfClean)}, world).Result();
        gone = store->Current()->chunks.at(3).file;
        damaged = store->Current()->chunks.at(4).file;
    }
    files::Delete(folder / gone.c_str());
    files::WriteText(folder / damaged.c_str(), "spoiled");
    for (bool saved : {false, true}) {
        auto store = Open(folder.path);
        EXPECT_EQ(store->Recovered().empty(), saved);
        for (int id : {3, 4}) {
            auto chunk = store->ReadChunk(id).Result();
            const VaelPageSnapshot& page = chunk->pages.back();
            ASSERT_EQ(page.key, 9);
            EXPECT_EQ((*page.raw)[257 * 128 + 100], 0);
            EXPECT_EQ((*page.raw)[257 * 256 + 100], 255);
            EXPECT_EQ(*chunk->SeenFromAfar(), *store->Current()->chunks.at(id).coarse);
        }
        store
            ->Save(std::make_shared<VaelProgressStore::States>(Regions), {},
                   std::make_shared<VaelLooseDustSnapshot>())
            .Result();
    }
}

// Reading may fail once, as while a disk wakes up: then it is tried again. If it keeps failing, that is an
// error. The store mustn't go on with an older save, with coarser ground, or without the mugs that lie about,
// which are saved in a file of their own.
TEST(VaelProgressStore, ADiskThatCantBeReadLosesNothing) {
    Folder folder;
    {
        auto store = Open(folder.path);
        Save(*store, 1).Result();
        auto world = std::make_shared<VaelLooseDustSnapshot>();
        world->wallets = {{"team", 2, 0}};
        world->mugs = {{.id = 7}};
        auto states = std::make_shared<VaelProgressStore::States>(Regions);
        (*states)[2] = VaelRegionState::Completed;
        store->Save(states, {Chunk(3, 20), Chunk(4, 20)}, world).Result();
    }
    auto sound = [&] {
        auto store = Open(folder.path);
        EXPECT_EQ(store->Recovered(), "");
        EXPECT_EQ(store->Found()->mugs.size(), 1u);
        return Number(*store) == 2;
    };
    savecrash::Refuse(0, 0);
    ASSERT_TRUE(sound());
    int looks = savecrash::Looks();
    EXPECT_GT(looks, 20);
    auto before = files::ListFiles(folder.path);
    for (int look = 1; look <= looks; look++) {
        SCOPED_TRACE(look);
        savecrash::Refuse(look, 1);
        EXPECT_TRUE(sound());
        savecrash::Refuse(look, 1000);
        EXPECT_THROW(sound(), FileError);
    }
    savecrash::Refuse(0, 0);
    EXPECT_TRUE(sound());
    EXPECT_EQ(files::ListFiles(folder.path), before);
}

TEST(VaelProgressStore, AFullDiskLosesNothingAndFreesWhatItTook) {
    Folder folder;
    auto store = Open(folder.path);
    Save(*store, 1).Result();
    for (long room : {0, 100, 400, 1500, 2000}) {
        savecrash::FullAfter(room);
        auto save = Save(*store, 2);
        save.Wait();
        savecrash::FullAfter(-1);
        EXPECT_TRUE(save.Failed()) << room;
        EXPECT_EQ(folder.ChunkFiles(), 2) << room;
    }
    Save(*store, 2, {}).Result(); // also saves the chunks of the failed attempts
    store.reset();
    EXPECT_EQ(Number(folder.path), 2);
}

TEST(VaelProgressStore, ADiskThatRefusesToFlushLosesNoGround) {
    Folder folder;
    auto store = Open(folder.path);
    Save(*store, 1).Result();
    for (int number : {2, 3}) {    // twice: then the backup, too, is a save whose flush failed
        savecrash::RefuseFlush(2); // the flush after the manifest was renamed
        auto save = Save(*store, number);
        save.Wait();
        EXPECT_TRUE(save.Failed());
    }
    store.reset();
    EXPECT_EQ(Number(folder.path), 3);
}

/// Run by the next test as a separate program: saves three times, unless it dies before that, and writes the
/// number of the last complete save into a file.
TEST(VaelProgressStore, DISABLED_SavesUntilItDies) {
    const char *path = std::getenv("VAEL_STORE"), *operation = std::getenv("VAEL_DIE_BEFORE");
    ASSERT_TRUE(path && operation);
    auto store = Open(path);
    savecrash::DieBefore(std::atoi(operation));
    for (int number = 10; number < 13; number++) {
        Save(*store, number).Result();
        auto done = std::to_string(number);
        files::WriteText(std::string(path) + ".done", done);
    }
    _exit(0);
}

TEST(VaelProgressStore, KilledAtAnyMomentItKeepsTheLastReportedSave) {
    // The program's own path might contain blanks, which would need quotes in the command below.
    std::string self = Format("/proc/{}/exe", getpid());
    struct Start {
        const char* name;
        void (*damage)(const std::string& world);
        int save; ///< the number of the save that can be read afterwards
    } starts[] = {
        {"sound", [](auto&) {}, 9},
        {"manifest cut off", [](auto& world) { truncate((world + "/session.vael").c_str(), 200); }, 8},
        {"manifest gone", [](auto& world) { files::Delete(world + "/session.vael"); }, 8},
        {"backup cut off", [](auto& world) { truncate((world + "/session.vael.bak").c_str(), 200); }, 9},
    };
    int died = 0;
    size_t ended = 0;
    // Each turn kills the program nine file operations later than the turn before, and begins with the next
    // of the `starts`. VAEL_KILL_EVERY=1 tries one operation after another, with all `starts`.
    const char* chosen = std::getenv("VAEL_KILL_EVERY");
    int every = chosen ? std::atoi(chosen) : 9;
    for (int turn = 0; turn < 4 * 400 / every; turn++) {
        const Start& start = starts[turn % 4];
        int operation = 1 + int(getpid()) % every + (every == 1 ? turn / 4 : turn) * every;
        SCOPED_TRACE(Format("{}, killed before operation {}", start.name, operation));
        Folder folder;
        std::string world = folder / "world";
        {
            auto store = Open(world);
            Save(*store, 8).Result();
            Save(*store, 9).Result();
        }
        VaelProgressStore::FinishAll();
        start.damage(world);
        setenv("VAEL_STORE", world.c_str(), 1);
        setenv("VAEL_DIE_BEFORE", std::to_string(operation).c_str(), 1);
        std::string command = self +
                              " --gtest_also_run_disabled_tests"
                              " --gtest_filter=VaelProgressStore.DISABLED_SavesUntilItDies >/dev/null 2>&1";
        int result = std::system(command.c_str());
        int reported =
            files::Exists(world + ".done") ? std::atoi(files::ReadText(world + ".done").c_str()) : start.save;
        int found = Number(world);
        EXPECT_TRUE(found == reported || found == std::max(reported + 1, 10)) << found << " for " << reported;
        if (WEXITSTATUS(result) != 7) { // the program reached its end
            if (++ended == std::size(starts)) break;
            continue;
        }
        died++;
        auto store = Open(world);
        Save(*store, 14).Result();
        EXPECT_LE(files::ListFiles(world).size(), 7u) << "nothing is left behind";
    }
    EXPECT_GT(died, 5);
}

TEST(ChunkFile, RefusesWhatNoGameWrites) {
    Folder folder;
    auto chunk = Chunk(5, 300);
    chunk->refined = {7, 8};
    std::string path = folder / "chunk_5.vael";
    chunkfile::Write(path, *chunk, chunkfile::Hash(*chunk));
    auto read = chunkfile::Read(path, 5);
    EXPECT_EQ(read->refined, chunk->refined);
    EXPECT_EQ(*read->pages[0].data, *chunk->pages[0].data);
    EXPECT_EQ(read->pages[0].data, read->pages[0].raw) << "equal layers are kept once";
    EXPECT_THROW(chunkfile::Read(path, 6), InvalidData);

    auto bytes = files::Read(path);
    std::mt19937 random(3);
    for (int i = 0; i < 80; i++) {
        auto spoiled = bytes;
        spoiled[random() % spoiled.size()] ^= uint8_t(1 + random() % 255);
        if (i % 3 == 0) spoiled.resize(random() % spoiled.size());
        files::Write(path, spoiled);
        try {
            chunkfile::Read(path, 5); // may succeed, as the hash in the header isn't checked
        } catch (const InvalidData&) {
        }
    }
}
