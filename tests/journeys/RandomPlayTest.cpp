// The player does all kinds of things. Now and then they leave, and must find the world as they left it.
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/graphics/StillThings.h"
#include "journeys/RandomDeeds.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "rules/leisure/BoardInk.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "services/session/VaelSession.h"
#include "world/building/WorldStructures.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldChunk.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/WorldProgress.h"

#include <ctime>
#include <gtest/gtest.h>
#include <malloc.h>
#include <set>

namespace {

class Evening {
public:
    explicit Evening(unsigned seed) : deeds(game, seed) { deeds.FinishSite(); }

    /// Leaves the world for the menu and comes back. The save must equal the world that was left, and so must
    /// a copy restored from that world's snapshot.
    void Return() {
        SCOPED_TRACE(deeds.Story());
        ExpectAllShown();
        world().strokes.CompletePending(); // saving does the same when the world ends
        VaelLooseDustSnapshot left;
        world().Snapshot(left);
        std::set<CapsuleId> carried;
        for (auto& capsule : left.capsules) {
            if (capsule.holder) carried.insert(capsule.id);
        }
        left = Read(left);
        std::vector<float> dust = Dust();
        VaelSettings settings = world().settings;
        Scenes::LoadNow(VaelSession::MenuScene);
        game.Frames(30);
        Scenes::UnloadAll();
        VaelProgressStore::FinishAll();
        betweenWorlds = double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6;
        {
            VaelWorld& copy = SceneObject::CreateInactive("copy").Add<VaelWorld>(settings);
            copy.Restore(left);
            VaelLooseDustSnapshot again;
            copy.Snapshot(again);
            // The copy has no ground, from which these two come.
            again.regionGrid = left.regionGrid;
            again.touchedRegions = left.touchedRegions;
            Compare(left, again, "restored");
            Scenes::UnloadAll();
        }
        Scenes::LoadNow(VaelSession::GameScene);
        ASSERT_TRUE(game.Await([&] { return world().ground.Ready(); })) << world().ground.Failure();
        VaelLooseDustSnapshot saved = *world().progress.Store()->Found();
        saved.radio = left.radio; // the radio has played on meanwhile
        // What the player carried, in their hands or on a vehicle, has been set down.
        for (auto& capsule : saved.capsules) {
            auto was = std::ranges::find(left.capsules, capsule.id, &VaelDroppedCanister::id);
            if (carried.contains(capsule.id) && was != left.capsules.end()) capsule = *was;
        }
        Compare(left, saved, "saved");
        EXPECT_EQ(Dust(), dust);
        VaelFirstShift::Skip(game.Player());
        deeds.Hurry(); // while everything there is still appearing
        // The player lands from above, as something may have been built at the site by now.
        game.Player().Teleport(deeds.site.position + DVec3(deeds.site.up * 2.0f));
        deeds.eyes.Look();
    }

    /// How many milliseconds the main thread works for a frame in which the player does nothing.
    double FrameTime() {
        auto now = [] {
            timespec time;
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
        };
        constexpr int Frames = 120;
        double since = now();
        game.Frames(Frames);
        return (now() - since) / Frames;
    }

    TestGame game{true};
    RandomDeeds deeds;
    double betweenWorlds = 0; ///< megabytes in use while no scene is loaded

private:
    VaelWorld& world() { return game.World(); }

    /// Each structure must either have an object or be in the list of still things, never both.
    void ExpectAllShown() {
        auto& views = *world().Object().Get<VaelDepotConstruction>();
        EXPECT_TRUE(views.Idle());
        for (StillThings* still : FindAll<StillThings>()) {
            if (still->Object().Name() != "Structures") continue;
            for (const VaelDepotSnapshot& structure : world().structures.All())
                EXPECT_NE(views.ViewOf(structure.id) != nullptr, still->Has(uint64_t(structure.id.value)))
                    << "kind " << structure.kind;
        }
    }
    /// How much dust there is where the player has swept.
    std::vector<float> Dust() {
        std::vector<float> left;
        for (Vec3 direction : deeds.swept) {
            world().dust.Load(*world().ground.ChunkAt(direction), true);
            left.push_back(world().dust.RemainingAt(direction));
        }
        return left;
    }
    static void Sort(VaelLooseDustSnapshot& record) {
        auto byId = [](auto& rows) { std::ranges::sort(rows, {}, [](auto& row) { return row.id; }); };
        byId(record.capsules);
        byId(record.structures);
        byId(record.belts);
        byId(record.vehicles);
        byId(record.anchors);
        byId(record.production);
        byId(record.mugs);
    }
    static std::vector<uint8_t> Bytes(const VaelLooseDustSnapshot& record) {
        Writer writer;
        writer(record);
        for (auto& structure : record.structures) writer(structure.style); // styles have a file of their own
        for (auto& mug : record.mugs) writer(mug);                         // mugs have a file of their own
        for (auto& [station, board] : record.boards) {
            if (board->Shown()) writer.Bytes(board->Shown()->bytes);
        }
        return writer.Take();
    }
    /// Returns the record as it is after being saved: directions have the length 1 again, to the last digit.
    static VaelLooseDustSnapshot Read(VaelLooseDustSnapshot record) {
        record.Mend();
        Writer writer;
        writer(record);
        std::vector<uint8_t> bytes = writer.Take();
        Reader reader(bytes);
        VaelLooseDustSnapshot read;
        reader(read);
        for (size_t i = 0; i < read.structures.size(); i++)
            read.structures[i].style = record.structures[i].style;
        read.mugs = record.mugs;
        read.boards = record.boards;
        return read;
    }
    void Compare(VaelLooseDustSnapshot was, VaelLooseDustSnapshot is, const char* how) {
        Sort(was);
        Sort(is);
        if (Bytes(was) == Bytes(is)) return;
        ADD_FAILURE() << "the world isn't as it was once it is " << how;
        auto count = [&](const char* name, auto rows) {
            auto same = [](auto& a, auto& b) {
                Writer first, second;
                first(a);
                second(b);
                return first.Take() == second.Take();
            };
            auto &before = was.*rows, &after = is.*rows;
            size_t differ = 0;
            for (size_t i = 0; i < std::min(before.size(), after.size()); i++)
                differ += !same(before[i], after[i]);
            std::printf("  %s: %zu, now %zu, %zu differ\n", name, before.size(), after.size(), differ);
        };
        using S = VaelLooseDustSnapshot;
        count("capsules", &S::capsules);
        count("structures", &S::structures);
        count("belts", &S::belts);
        count("storages", &S::vehicles);
        count("anchors", &S::anchors);
        count("production", &S::production);
        count("vehicles", &S::ownedVehicles);
        count("wallets", &S::wallets);
        count("players", &S::players);
        count("scores", &S::scores);
        count("upgrades", &S::upgrades);
        count("trees", &S::upgradeTree);
        count("containers", &S::toolContainers);
        count("inventories", &S::inventories);
        count("premiums", &S::premiums);
        count("waypoints", &S::waypoints);
        count("mugs", &S::mugs);
        std::printf("  deposited %.17g, now %.17g; launched %.17g, now %.17g\n", was.depositedKilograms,
                    is.depositedKilograms, was.launchedKilograms, is.launchedKilograms);
    }
};

void Play(double minutes, double between, unsigned seed) {
    Evening evening(seed);
    double begin = Time::Now(), leaves = between * 60;
    for (double played = 0, since = begin; played < minutes * 60;) {
        evening.deeds.Act();
        played += Time::Now() - since;
        since = Time::Now();
        if (played >= leaves) {
            evening.Return();
            leaves += between * 60;
            since = Time::Now();
            std::printf("%.0f min: %.1f MB between worlds, a frame %.2f ms; %s\n", played / 60,
                        evening.betweenWorlds, evening.FrameTime(), evening.deeds.Done().c_str());
            std::fflush(stdout);
        }
    }
}

} // namespace

TEST(RandomPlay, AWorldIsFoundAsItWasLeft) { Play(6, 2, 7); }

// Run by hand, with VAEL_PLAY_MINUTES of game time and VAEL_PLAY_SEED:
// test-journeys --gtest_also_run_disabled_tests --gtest_filter='RandomPlay.DISABLED*'
TEST(RandomPlay, DISABLED_ForHours) {
    const char *minutes = std::getenv("VAEL_PLAY_MINUTES"), *seed = std::getenv("VAEL_PLAY_SEED");
    Play(minutes ? std::atof(minutes) : 120, 5, seed ? unsigned(std::atoi(seed)) : 1);
}

// Also run by hand: leaving and coming back again and again must not use more memory each time.
TEST(RandomPlay, DISABLED_AgainAndAgain) {
    Evening evening(3);
    double known = 0; // megabytes, once everything that is kept between worlds has been loaded
    for (int i = 1; i <= 12; i++) {
        for (int deeds = 0; i < 3 && deeds < 40; deeds++) evening.deeds.Act();
        evening.Return();
        std::printf("%d: %.2f MB between worlds\n", i, evening.betweenWorlds);
        std::fflush(stdout);
        if (i == 4) known = evening.betweenWorlds;
    }
    EXPECT_LT(evening.betweenWorlds, known + 10); // models stay loaded once they have been used
}
