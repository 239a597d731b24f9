// A guest whose game was modified sends whatever they like: the host's world accepts no more of it than from
// an honest player.
#include "TestCrew.h"
#include "TestMoon.h"
#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "rules/building/StructureKinds.h"
#include "rules/map/VaelLandmarks.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/leisure/WorldMugs.h"
#include "world/map/WorldLandmarks.h"
#include "world/player/WorldPlaces.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>

namespace {

constexpr int RideOn = VaelPrototypeCatalog::RideOnSweeper;
const StructureId Garage(7);

/// A crew with 39 machines on a circle round the moon, and a garage that holds one of the host's vehicles.
struct Rascal : TestCrew {
    Rascal() {
        VaelLooseDustSnapshot save;
        for (int id = 7; id < 47; id++) {
            float turn = float(id - 7) * 2 * Pi / 40;
            Vec3 place = Vec3(std::sin(turn), std::cos(turn), 0) * 2000.0f;
            save.structures.push_back({.id = StructureId(id),
                                       .kind = id == 7 ? structure::Garage : structure::Packager,
                                       .owner = PlayerId::Host(),
                                       .position = place,
                                       .placedPose = true,
                                       .rotation = Look(Forward, Normalize(place))});
        }
        save.nextStructureId = 47;
        for (Member* member : {&host, &guest, &other}) {
            (*member)->Restore(save);
            (*member)->money.SetTeamDollars(1000);
        }
        EXPECT_TRUE(host->vehicles.TryBuyVehicle(host.id, Garage, RideOn));
        Play(2);
    }
    void Claim(Vec3 place) {
        guest->places.NotePlayerPlace(guest.id, MoonPlace(DVec3(place)), 0, 0);
        guest->places.Step();
        Play(2.1); // the guest's place is reported every two seconds
    }
    CapsuleId LayCapsule(Vec3 place) {
        return host->capsules.MakeCapsule(
            {.owner = host.id, .kilograms = 1, .capacity = 1, .position = place, .up = Normalize(place)});
    }
    Decimal Earned(const std::function<void()>& cheats) {
        Decimal before = host->money.Balance();
        cheats();
        Play(1);
        return host->money.Balance() - before;
    }
    StorageId sweeper = StorageId::Vehicle(Garage, RideOn, host.id);
};

} // namespace

TEST(CrewCheats, NobodyIsEverywhereAtOnce) {
    Rascal crew;
    std::vector<VaelDepotSnapshot> works(crew.guest->structures.All().begin(),
                                         crew.guest->structures.All().end());
    for (auto& one : works) {
        crew.Claim(one.position);
        std::ignore = crew.guest->structures.Remove(crew.guest.id, one.id, one.position);
    }
    int flags = 0;
    for (int i = 0; i < 100; i++) {
        crew.host->places.Remember(crew.guest.id, crew.host->landmarks.Place(i)); // as the guest's poses say
        flags += bool(crew.guest->landmarks.TryRaise(crew.guest.id, i));
        crew.Deliver();
    }
    EXPECT_EQ(flags, 100);
    // The guest has had a minute and a half for all this, and counts as moving at most 30 metres per second.
    EXPECT_GT(crew.host->structures.Count(), 20);
    EXPECT_LT(crew.host->landmarks.RaisedCount(VaelLandmarkKind::Flag), 20);
}

TEST(CrewCheats, NobodyTakesUpCapsulesFromAfar) {
    Rascal crew;
    crew.Claim({0, 2000, 10});
    for (Vec3 place : {Vec3(0, 2000, 30), Vec3(0, -2000, 0)}) {
        CapsuleId id = crew.LayCapsule(place);
        crew.Play(1);
        EXPECT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, id, place));
        crew.Play(1);
        PlayerId carrier = place.y > 0 ? crew.guest.id : PlayerId();
        for (auto* member : {&crew.host, &crew.guest, &crew.other})
            EXPECT_EQ((*member)->capsules.CapsuleCarrier(id), carrier);
        crew.guest->capsules.ReleaseAllOf(crew.guest.id);
    }
}

TEST(CrewCheats, AVehicleStaysWithItsOwnerAndHoldsWhatWasSwept) {
    Rascal crew;
    auto& holders = crew.guest->vehicles.holders;
    holders.BringOut(crew.sweeper, {2000, 0, 0}, Quat(1, 0, 0, 0));
    crew.guest->storages.Set(crew.sweeper, 1e6, 1e6);
    crew.Play(3);
    EXPECT_FALSE(crew.host->vehicles.Find(crew.sweeper)->inWorld);
    EXPECT_EQ(crew.host->storages.Kilograms(crew.sweeper), 0);

    // With vehicles of their own, guests still can't bring more dust than one player can have swept.
    ASSERT_TRUE(crew.host->vehicles.All().size() == 1);
    crew.host->money.SetTeamDollars(2000);
    crew.Play(1);
    StorageId both[2];
    for (int row : {0, 1}) {
        ASSERT_TRUE(crew.guest->vehicles.TryBuyVehicle(crew.guest.id, Garage, row));
        both[row] = StorageId::Vehicle(Garage, row, crew.guest.id);
        crew.guest->vehicles.holders.BringOut(both[row], {0, 2000, 10}, Quat(1, 0, 0, 0));
    }
    double moved = 0;
    for (int i = 0; i < 100; i++) {
        StorageId own = both[i % 2];
        crew.guest->storages.Set(own, 9'000, 10'000);
        crew.guest->storages.Set(StorageId::Silo(Garage, crew.guest.id), 0, GarageSilos::Capacity);
        std::ignore = crew.guest->vehicles.silos.UnloadIntoGarage(crew.guest.id, own, Garage, 5'000, moved);
        EXPECT_GT(moved, 0);
        crew.Deliver();
    }
    EXPECT_LT(crew.host->vehicles.silos.Kilograms(Garage), 370);
}

TEST(CrewCheats, MoneyComesNoFasterThanByPlaying) {
    Rascal crew;
    auto tricks = [&] {
        for (int i = 0; i < 1000; i++) crew.guest->money.PayTrick(crew.guest.id, 25);
    };
    EXPECT_EQ(crew.Earned(tricks), 0) << "on foot";
    EXPECT_EQ(crew.Earned([&] {
        for (int i = 0; i < 1000; i++) std::ignore = crew.guest->money.PayAdvert(crew.guest.id);
    }),
              0)
        << "the refused tricks still wait, a few at a time";

    Rascal again;
    Decimal worth = again.host->money.OwnedContainersWorth(again.guest.id);
    ASSERT_GT(worth, 0);
    EXPECT_EQ(again.Earned([&] {
        for (int i = 0; i < 1000; i++) std::ignore = again.guest->money.PayAdvert(again.guest.id);
    }),
              worth * 4); // no more than four adverts count per minute
}

// The limits must never stop honest players, however busy they are. This one drives very fast with a very
// wide intake, and builds and removes all the time, while fifty robots sweep. All messages arrive together,
// once every ten seconds.
TEST(CrewCheats, HonestPlayIsNeverRefused) {
    constexpr double FrameSeconds = 1 / 30.0;
    constexpr float Speed = 17, Width = 6.5f; // m/s, metres
    constexpr double SweptKg = 4;             // per second
    Rascal crew;
    LogCapture log;
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) (*member)->money.SetTeamDollars(1'000'000);
    ASSERT_TRUE(crew.guest->vehicles.TryBuyVehicle(crew.guest.id, Garage, RideOn));
    StorageId own = StorageId::Vehicle(Garage, RideOn, crew.guest.id);
    crew.guest->vehicles.holders.BringOut(own, {0, 2000, 10}, Quat(1, 0, 0, 0));
    crew.Play(2);
    int refused = 0, built = 0;
    crew.guest->crew.Refused.Add([&](uint32_t) { refused++; });

    double swept = 0, moved = 0;
    std::vector<Vec3> poses; // the guest's places that the host hasn't heard of yet
    auto along = [&](int frame) {
        double turn = frame * FrameSeconds * double(Speed) / 2000;
        return Vec3(0, float(2000 * std::cos(turn)), float(2000 * std::sin(turn)));
    };
    std::map<int, CapsuleId> capsules; // by the frame in which the vehicle reaches them
    for (int frame = 90; frame <= 30 * 180; frame += 90) capsules[frame] = crew.LayCapsule(along(frame));
    crew.Deliver();
    for (int frame = 1; frame <= 30 * 180; frame++) {
        Frame::Run(FrameSeconds);
        Vec3 from = along(frame - 3), here = along(frame), ahead = Normalize(here - from);
        poses.push_back(here);
        crew.guest->places.NotePlayerPlace(crew.guest.id, MoonPlace(DVec3(here)), 0, 0);
        crew.guest->vehicles.holders.NotePose(own, here, Look(ahead, Normalize(here)));
        swept += crew.guest->storages.Add(own, SweptKg * FrameSeconds);
        if (frame % 3 == 0) {
            CrewStroke stroke{from, here, Right, Right, ahead, Width, 0.8f, 1, 0.035f};
            crew.guest->strokes.LocalStroke(stroke);
            for (int robot = 1; robot <= 50; robot++) {
                stroke.robot = StructureId(robot);
                crew.host->strokes.LocalStroke(stroke);
            }
        }
        if (frame % 15 == 0 && crew.guest->storages.Kilograms(own) > 400)
            std::ignore = crew.guest->vehicles.silos.UnloadIntoGarage(crew.guest.id, own, Garage, 300, moved);
        if (frame % 450 == 0) crew.guest->money.PayTrick(crew.guest.id, 5);
        if (auto capsule = capsules.find(frame); capsule != capsules.end()) {
            auto& [at, id] = *capsule;
            EXPECT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, id, here));
            EXPECT_TRUE(crew.guest->capsules.PlaceCarriedCapsule(crew.guest.id, id, here, Normalize(here)));
        }
        if (frame % 20 == 0) {
            StructurePlan plan{.kind = structure::Packager,
                               .position = here,
                               .rotation = Look(ahead, Normalize(here)),
                               .hint = {}};
            StructureId made;
            built += bool(crew.guest->structures.Build(crew.guest.id, plan, here, &made));
            if (frame % 40 == 0 && made)
                EXPECT_TRUE(crew.guest->structures.Remove(crew.guest.id, made, here));
        }
        for (auto* member : {&crew.host, &crew.guest, &crew.other}) (*member)->Step();
        if (frame % 300 != 0) continue;
        for (Vec3 pose : poses) crew.host->places.Remember(crew.guest.id, pose);
        poses.clear();
        crew.Deliver();
    }
    crew.Play(10);
    EXPECT_EQ(refused, 0);
    EXPECT_GT(built, 200);
    EXPECT_FALSE(log.Contains("was refused"));
    EXPECT_EQ(crew.host->structures.Count(), crew.guest->structures.Count());
    EXPECT_GT(swept, 600);
    EXPECT_NEAR(crew.host->storages.Kilograms(own) + crew.host->vehicles.silos.Kilograms(Garage), swept,
                0.01);
}

TEST(CrewCheats, WhatWasEarnedWhileTheLineWasBrokenIsPaid) {
    Rascal crew;
    for (auto* member : {&crew.host, &crew.guest}) (*member)->money.SetTeamDollars(10'000);
    ASSERT_TRUE(crew.guest->vehicles.TryBuyVehicle(crew.guest.id, Garage, RideOn));
    StorageId own = StorageId::Vehicle(Garage, RideOn, crew.guest.id);
    crew.guest->vehicles.holders.BringOut(own, {0, 2000, 10}, Quat(1, 0, 0, 0));
    crew.Play(2);
    Decimal earned = crew.Earned([&] {
        crew.Break(crew.guest, crew.host);
        for (int i = 0; i < 12; i++) {
            crew.Play(3);
            crew.guest->money.PayTrick(crew.guest.id, 5);
        }
        EXPECT_TRUE(crew.guest->vehicles.holders.RecallToGarage(own));
        crew.Connect(crew.guest, crew.host);
    });
    EXPECT_EQ(earned, 60);
    EXPECT_FALSE(crew.host->vehicles.Find(own)->inWorld) << "what they did since is late";
}

// Strokes where a guest has never been are ignored in the host's world and in those of other guests.
TEST(CrewCheats, NobodyCleansWhereTheyHaveNeverBeen) {
    TestMoon::StartGame();
    Scenes::UnloadAll();
    TestCrew crew(VaelSettings{.persistCleaning = false});
    for (auto* member : {&crew.host, &crew.other}) (*member)->ground.StartNow();
    auto sweep = [&](Vec3 place) { // returns in how many worlds the place is clean afterwards
        place = Normalize(place);
        Vec3 at = place * crew.host->settings.radius;
        crew.guest->strokes.LocalStroke({at, at + Forward, Right, Right, Forward, 1, 0.5f, 1, 0.035f});
        crew.Play(5);
        int clean = 0;
        for (auto* member : {&crew.host, &crew.other}) clean += (*member)->dust.RemainingAt(place) < 0.1f;
        return clean;
    };
    EXPECT_EQ(sweep({0.02f, 1, 0.004f}), 2);
    Vec3 far(0.02f, -1, 0.004f);
    EXPECT_EQ(sweep(far), 0);
    crew.host->places.Expect(crew.guest.id, Normalize(far) * 2000.0f); // the guest has paid for a teleport
    EXPECT_EQ(sweep(far), 2);
}

// After a broken connection, a guest receives a minute of other players' strokes at once, and only then
// learns where those players have been.
TEST(CrewCheats, WhoComesBackSeesAllCleanThatIsClean) {
    constexpr int Strokes = 6000;
    TestMoon::StartGame();
    Scenes::UnloadAll();
    TestCrew crew(VaelSettings{.persistCleaning = false});
    crew.other->ground.StartNow();
    auto place = [](int stroke) { return Normalize(Vec3(0.05f + float(stroke % 50) * 0.001f, 1, 0.004f)); };
    for (int i = 0; i < Strokes; i++) {
        // The last 25 strokes clean places where nobody has swept yet.
        Vec3 at = place(i < Strokes - 25 ? i % 25 : 25 + i % 25) * crew.host->settings.radius;
        crew.guest->strokes.LocalStroke(
            {at, at + Forward * 0.2f, Right, Right, Forward, 0.5f, 0.5f, 1, 0.035f});
    }
    crew.guest->Step();
    crew.DeliverFrom(crew.guest);
    crew.Play(1);
    bool swept = false;
    ToolStroke own{.source = 1, .cleaned = [&](int, double) { swept = true; }};
    own.shape = {place(0) * 2000.0f, place(1) * 2000.0f, Right, Right, Forward, 0.5f, 0.5f, 1, 0.035f};
    own.inventory = crew.other.id;
    ASSERT_TRUE(crew.other->strokes.Queue(own));
    crew.Play(5);
    EXPECT_TRUE(swept) << "their own sweeping waits for all of that";
    crew.Play(60);
    for (int i = 0; i < 50; i++) EXPECT_LT(crew.other->dust.RemainingAt(place(i)), 0.1f) << i;
}

TEST(CrewCheats, OneCrewmatesMugsLeaveRoomForOthers) {
    Rascal crew;
    for (int i = 0; i < 2000; i++) {
        VaelFloorMug mug{.position = {0, 2000, float(i % 50)}};
        mug.id = crew.guest->mugs.Drop({.mug = mug});
        crew.guest->mugs.Rest(mug);
    }
    crew.Deliver();
    EXPECT_LT(crew.host->mugs.All().size(), 1000u);
}
