// What players clean, and who may report it.
#include "TestCrew.h"
#include "TestMoon.h"
#include "engine/scene/Scenes.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/player/WorldScores.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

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
    int region = 0;
    Vec3 centre{0};
};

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
