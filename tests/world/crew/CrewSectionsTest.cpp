// What players clean, and who may report it.
#include "TestCrew.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "engine/scene/Scenes.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/player/WorldScores.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>
#include <map>

namespace {

struct Moon {
    Moon() {
        TestMoon::StartGame();
        Scenes::UnloadAll();
    }
};

/// Three worlds with ground.
struct GroundCrew : Moon, TestCrew {
    GroundCrew() : TestCrew(VaelSettings{.persistCleaning = false}) {
        for (Member* member : {&host, &guest, &other}) (*member)->ground.StartNow();
        auto& regions = *host->sections.Regions();
        region = regions.Find(Normalize(Vec3(0.3f, 1, 0.2f)));
        centre = regions.Centers()[size_t(region)];
    }
    void Sweep(Member& member, Vec3 from, Vec3 to) {
        Vec3 push = Normalize(to - from);
        Vec3 right = Normalize(Cross(from, push));
        ToolStroke stroke{.source = 1, .shape = {from, to, right, right, push, 2, 1, 1, 0.035f}};
        stroke.inventory = member.id;
        member->inventories.SetTrialEquipment(member.id, 1e6, 0);
        EXPECT_TRUE(member->strokes.Queue(stroke));
    }
    /// Sweeps a bend of about 10 m² in four strokes. Their dust goes into the storage or, without one, into
    /// the member's container. Without a pause, they wait together and are joined.
    void SweepBend(Member& member, StorageId storage, StructureId robot, double pause) {
        Vec3 at = centre * 2000.0f, east = Normalize(Cross(at, Right)), north = Normalize(Cross(at, east));
        auto side = [&](int i) {
            return east * std::cos(0.2f * float(i)) + north * std::sin(0.2f * float(i));
        };
        for (int i = 0; i < 4; i++) {
            Vec3 from = at + side(i) * 4.0f, to = at + side(i + 1) * 4.0f;
            ToolStroke stroke{.source = 1,
                              .shape = {from, to, side(i), side(i + 1), Normalize(to - from), 2.4f, 0.5f, 1,
                                        0.035f, robot}};
            stroke.inventory = member.id;
            stroke.storage = storage;
            EXPECT_TRUE(member->strokes.Queue(stroke));
            Play(pause);
        }
    }
    int region = 0;
    Vec3 centre{0};
};

/// The dust on all cells that any tool has touched: what strokes left, or what is seen of it.
std::map<std::pair<int, int>, DustPage> GroundOf(VaelWorld& world, bool seen) {
    std::map<std::pair<int, int>, DustPage> pages;
    for (auto& chunk : world.ground.Chunks()) {
        if (!chunk->cleaning.mask) continue;
        for (const VaelPageSnapshot& page : chunk->cleaning.mask->SnapshotPages())
            pages[{chunk->id, page.key}] = seen ? *page.data : *page.raw;
    }
    return pages;
}

} // namespace

TEST(CrewSections, OnlyWhoCleanedThereIsPaid) {
    for (bool cleaned : {true, false}) {
        SCOPED_TRACE(cleaned);
        GroundCrew crew;
        Decimal before = crew.host->money.Balance();
        if (cleaned)
            crew.host->scores.RecordCleaning(*crew.host->sections.Regions(), crew.centre, crew.guest.id);
        crew.guest->sections.Commit(crew.region, false);
        crew.Play(60);
        for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
            EXPECT_EQ((*member)->sections.IsOpen(crew.region), !cleaned);
            EXPECT_EQ((*member)->money.Balance() > before, cleaned);
        }
    }
}

TEST(CrewSections, WhatIsCleanedWhileALineIsBrokenReachesEverybody) {
    GroundCrew crew;
    crew.Play(1);
    Vec3 at = crew.centre * 2000.0f, side = Normalize(Cross(at, Right)) * 3.0f;
    crew.guest->places.NotePlayerPlace(crew.guest.id, MoonPlace(DVec3(at)), 0, 0);
    crew.Play(3);
    crew.Break(crew.guest, crew.host);
    crew.host->sections.Commit(crew.region, false);
    Vec3 his = at + side * 10.0f, hosts = at - side * 10.0f;
    crew.Sweep(crew.guest, his, his + side);
    crew.Sweep(crew.host, hosts, hosts + side);
    crew.Play(10);
    EXPECT_EQ(crew.host->dust.RemainingAt(Normalize(his + side / 2.0f)), 1);
    EXPECT_TRUE(crew.guest->sections.IsOpen(crew.region));
    crew.Connect(crew.guest, crew.host);
    crew.Play(40);
    EXPECT_FALSE(crew.guest->sections.IsOpen(crew.region));
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        for (Vec3 place : {his, hosts})
            EXPECT_LT((*member)->dust.RemainingAt(Normalize(place + side / 2.0f)), 0.2f);
    }
}

// A guest who claims to clean where nobody has seen them cleans nothing in the host's world.
TEST(CrewSections, NobodyCleansWhereTheyHaventBeen) {
    GroundCrew crew;
    Vec3 far = Normalize(Vec3(0.1f, -1, 0.2f)) * 2000.0f, side = Normalize(Cross(far, Right)) * 3.0f;
    crew.Sweep(crew.guest, far, far + side);
    crew.Play(5);
    EXPECT_LT(crew.guest->dust.RemainingAt(Normalize(far + side / 2.0f)), 0.2f);
    EXPECT_EQ(crew.host->dust.RemainingAt(Normalize(far + side / 2.0f)), 1);
}

// What doesn't fit into a container stays on everybody's ground, and any of them can still collect it.
TEST(CrewSections, AFullContainerLeavesTheSameDustForAll) {
    StructureId dock(7);
    const struct {
        const char* name;
        bool guest;
        StorageId storage;
        StructureId robot;
        double room;
    } Cases[] = {{"room for all of it", false, {}, {}, 1},
                 {"the host's container", false, {}, {}, 0.3},
                 {"a guest's container", true, {}, {}, 0.5},
                 {"a guest's vehicle", true, StorageId("rover"), {}, 0.3},
                 {"the host's robot", false, StorageId::Robot(dock), dock, 0.05}};
    double whole = 0;
    for (auto& [name, guest, storage, robot, room] : Cases) {
        SCOPED_TRACE(name);
        GroundCrew crew;
        crew.Play(1);
        for (auto* member : {&crew.guest, &crew.other})
            (*member)->places.NotePlayerPlace(member->id, MoonPlace(DVec3(crew.centre * 2000.0f)), 0, 0);
        crew.Play(3);
        auto& sweeper = guest ? crew.guest : crew.host;
        auto expectSame = [&] {
            for (bool seen : {false, true}) {
                auto ground = GroundOf(*crew.host, seen);
                EXPECT_FALSE(ground.empty());
                EXPECT_TRUE(GroundOf(*crew.guest, seen) == ground) << seen;
                EXPECT_TRUE(GroundOf(*crew.other, seen) == ground) << seen;
            }
        };
        if (storage)
            sweeper->storages.Register(storage, room);
        else
            Fill(*sweeper, sweeper.id, sweeper->inventories.Capacity(sweeper.id) - room);
        crew.SweepBend(sweeper, storage, robot, 0);
        crew.Play(2);
        expectSame();
        double left =
            storage ? room - sweeper->storages.Kilograms(storage) : sweeper->inventories.Space(sweeper.id);
        if (whole == 0)
            whole = room - left;
        else
            EXPECT_LE(left, WorldInventories::FullBelowKilograms);

        crew.other->inventories.SetTrialEquipment(crew.other.id, 1e6, 0);
        crew.SweepBend(crew.other, {}, {}, 0.1);
        crew.Play(2);
        expectSame();
        double rest = crew.other->inventories.Kilograms(crew.other.id);
        EXPECT_NEAR(room - left + rest, whole, 0.002);
    }
}
