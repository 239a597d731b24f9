#include "world/map/WorldLandmarks.h"
#include "TestCrew.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/map/LandmarkGround.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldPlaces.h"

#include <gtest/gtest.h>

namespace {

constexpr int Flag = 20;
int Site() { return VaelLandmarks::Find("site/apollo-11")->index; }

/// A crew whose guests can be moved to landmarks. The host accepts that they are there.
struct Travellers : TestCrew {
    void Stand(Member& member, int landmark) {
        host->places.Expect(member.id, host->landmarks.Place(landmark));
        member->places.NotePlayerPlace(member.id, MoonPlace(DVec3(member->landmarks.Place(landmark))), 0, 0);
        Play(2.5);
    }
    void ExpectAll(int landmark, bool raised, int dollars) {
        for (auto* member : {&host, &guest, &other}) {
            EXPECT_EQ((*member)->landmarks.IsRaised(landmark), raised);
            EXPECT_EQ((*member)->money.Balance(), dollars);
        }
    }
};

} // namespace

TEST(WorldLandmarks, PayOnceAndForGood) {
    TestWorld world;
    WorldLandmarks& landmarks = world->landmarks;
    std::vector<std::string> events;
    landmarks.Raised.Add([&](std::string_view id, PlayerId by) {
        events.push_back(std::string(id) + " " + std::string(by.Text()));
    });
    EXPECT_TRUE(landmarks.TryRaise("local", Flag));
    EXPECT_EQ(landmarks.TryRaise("local", Flag).Text(), "This flag is already untangled.");
    EXPECT_TRUE(landmarks.TryRaise("local", Site()));
    EXPECT_EQ(landmarks.TryRaise("local", Site()).Text(), "This site is already surveyed.");
    EXPECT_EQ(world->money.Balance(), 350);
    EXPECT_EQ(events.size(), 2u);
    EXPECT_EQ(events.back(), "site/apollo-11 local");
    EXPECT_EQ(landmarks.RaisedCount(VaelLandmarkKind::Flag), 1);

    // Landmarks that this version of the game lacks stay in the save.
    landmarks.Raise("flag/atlantis");
    VaelLooseDustSnapshot saved;
    landmarks.Snapshot(saved);
    EXPECT_EQ(saved.raisedLandmarks.size(), 3u);
    EXPECT_EQ(landmarks.RaisedCount(VaelLandmarkKind::Flag), 1);
}

TEST(WorldLandmarks, TwoWhoRaiseOneFlagArePaidOnce) {
    Travellers crew;
    crew.Stand(crew.guest, Flag);
    crew.Stand(crew.other, Flag);
    int refused = 0;
    crew.guest->crew.Refused.Add([&](uint32_t) { refused++; });
    crew.other->crew.Refused.Add([&](uint32_t) { refused++; });
    EXPECT_TRUE(crew.guest->landmarks.TryRaise(crew.guest.id, Flag));
    EXPECT_TRUE(crew.other->landmarks.TryRaise(crew.other.id, Flag));
    crew.Play(1);
    crew.ExpectAll(Flag, true, 100);
    EXPECT_EQ(refused, 1);
}

TEST(WorldLandmarks, TheHostPaysOnlyWhereAPlayerHasBeen) {
    Travellers crew;
    crew.Stand(crew.guest, Site());
    EXPECT_TRUE(crew.guest->landmarks.TryRaise(crew.guest.id, Flag)); // too far away from the guest
    EXPECT_TRUE(crew.guest->landmarks.IsRaised(Flag));
    crew.Play(1);
    crew.ExpectAll(Flag, false, 0); // the host refused, so the flag is down again

    EXPECT_TRUE(crew.guest->landmarks.TryRaise(crew.guest.id, Site()));
    crew.Play(1);
    crew.ExpectAll(Site(), true, 250);
}

TEST(WorldLandmarks, KeepTheirGroundFreeAndWaitForWhatStoodThereBefore) {
    TestMoon moon;
    WorldLandmarks& landmarks = moon->landmarks;
    int machine = 0;
    while (!BuildCatalogue::Find(machine) || BuildCatalogue::Find(machine)->module) machine++;
    Vec3 place = landmarks.Place(Flag), aside = landmark_ground::Heading(Normalize(place), 0);
    auto away = [&](float metres) {
        float reach = metres + Length(BuildCatalogue::Find(machine)->halfFootprint);
        return PlacedPiece{nullptr, place + aside * reach, Look(aside, Normalize(place))};
    };
    EXPECT_EQ(landmarks.InTheWay(machine, away(1)).Text(), "Too close to a flag.");
    EXPECT_TRUE(landmarks.InTheWay(machine, away(6)));

    // A machine of an older world stands too close to the flag's place. The flag is missing until the machine
    // is removed.
    VaelLooseDustSnapshot old;
    old.structures.push_back({.id = StructureId(7),
                              .kind = machine,
                              .owner = "local",
                              .position = away(1).position,
                              .placedPose = true,
                              .rotation = away(1).rotation});
    moon->structures.Restore(old);
    landmarks.SetUp();
    EXPECT_FALSE(landmarks.IsThere(Flag));
    EXPECT_TRUE(landmarks.InTheWay(machine, away(1)));
    EXPECT_FALSE(landmarks.TryRaise("local", Flag));
    moon->structures.Clear([](auto&) { return true; });
    EXPECT_TRUE(landmarks.IsThere(Flag));
}
