#include "world/capsules/WorldCapsules.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/crew/WorldCrew.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Here(0, 2000, 0);
const PlayerId Anna("local"), Ben("crew-7");

CapsuleId Pack(VaelWorld& world, PlayerId player, double kilograms, Vec3 at = Here) {
    Fill(world, player, kilograms);
    CapsuleId made;
    EXPECT_TRUE(world.capsules.PackCapsule(player, at, Up, made));
    return made;
}

} // namespace

TEST(WorldCapsules, PacksDustAndPoursItBack) {
    TestWorld world;
    double room = world->inventories.Capacity(Anna);
    ASSERT_GT(room, 0.5);
    CapsuleId id = Pack(*world, Anna, 0.5);
    EXPECT_EQ(world->capsules.Find(id)->kilograms, 0.5);
    EXPECT_EQ(world->inventories.Kilograms(Anna), 0);

    Fill(*world, Anna, room - 0.2); // leaves room for 0.2 kg
    EXPECT_NEAR(world->capsules.CollectCapsule(Anna, id, Here), 0.2, 1e-9);
    EXPECT_NEAR(world->capsules.Find(id)->kilograms, 0.3, 1e-9);
    EXPECT_EQ(world->capsules.CollectCapsule(Anna, id, Here), 0);
    Fill(*world, Anna, -room);
    EXPECT_NEAR(world->capsules.CollectCapsule(Anna, id, Here), 0.3, 1e-9);
    EXPECT_FALSE(world->capsules.Find(id));

    CapsuleId made;
    Fill(*world, Anna, -room);
    EXPECT_FALSE(world->capsules.PackCapsule(Anna, Here, Up, made)); // nothing to pack
    Fill(*world, Anna, 1);
    EXPECT_FALSE(world->capsules.PackCapsule(Anna, Here, Up * 1.2f, made));
    EXPECT_FALSE(world->capsules.PackCapsule(Anna, {0, NAN, 0}, Up, made));
    EXPECT_FALSE(made);
}

TEST(WorldCapsules, PassesFromHandToHand) {
    TestWorld world;
    WorldCapsules& capsules = world->capsules;
    CapsuleId id = Pack(*world, Anna, 0.5), second = Pack(*world, Anna, 0.5);
    EXPECT_FALSE(capsules.CarryCapsule(Anna, id, Here + Right * 3.6f)); // out of reach
    ASSERT_TRUE(capsules.CarryCapsule(Anna, id, Here));
    EXPECT_FALSE(capsules.CarryCapsule(Anna, second, Here)); // a player carries one at a time
    EXPECT_FALSE(capsules.CarryCapsule(Ben, id, Here));
    EXPECT_FALSE(capsules.PlaceCarriedCapsule(Ben, id, Here, Up));

    // Once a capsule flies, the thrower's hands are free, and anybody with empty hands may catch it.
    EXPECT_TRUE(capsules.BeginCapsuleFlight(Anna, id));
    EXPECT_FALSE(capsules.BeginCapsuleFlight(Anna, id));
    EXPECT_TRUE(capsules.CarryCapsule(Anna, second, Here));
    EXPECT_FALSE(capsules.CatchFlyingCapsule(Anna, id, Here, Here));
    Vec3 far = Here + Right * 50.0f;
    EXPECT_TRUE(capsules.CatchFlyingCapsule(Ben, id, far, far + Right));
    EXPECT_EQ(capsules.InHand(Ben), id);

    std::vector<const VaelDroppedCanister*> nearby;
    capsules.NearbyCapsules(Here, 100, nearby);
    EXPECT_TRUE(nearby.empty());
    ASSERT_TRUE(capsules.PlaceCarriedCapsule(Ben, id, far, Up));
    capsules.NearbyCapsules(far, 1, nearby);
    ASSERT_EQ(nearby.size(), 1u);
    EXPECT_EQ(nearby[0]->id, id);
    capsules.NearbyCapsules(Here, 49, nearby);
    EXPECT_TRUE(nearby.empty());

    capsules.ReleaseAllOf(Anna); // puts the second capsule back where Anna took it
    capsules.NearbyCapsules(Here, 1, nearby);
    EXPECT_EQ(nearby.size(), 1u);
}

TEST(WorldCapsules, ComeDownAStackThatLeansOnASlope) {
    TestWorld world;
    Vec3 lean = Normalize(Vec3(1, 1, 0)), place = Here + Up * 0.3f; // the ground falls away to the right
    auto lay = [&](Vec3 at) {
        return world->capsules.MakeCapsule(
            {.owner = Anna, .kilograms = 1, .capacity = 1, .position = at, .up = lean});
    };
    CapsuleId lowest = lay(place), middle = lay(place + lean * 0.57f), highest = lay(place + lean * 1.14f);
    ASSERT_TRUE(world->capsules.CarryCapsule(Anna, lowest, Here));
    EXPECT_LT(Distance(world->capsules.Find(middle)->position, place), 0.01f);
    EXPECT_LT(Distance(world->capsules.Find(highest)->position, place + lean * 0.57f), 0.01f);

    world->capsules.ReleaseCarriedCapsule(Anna, lowest); // its place is taken
    EXPECT_LT(Distance(world->capsules.Find(lowest)->position, place + lean * 1.12f), 0.01f);
}

TEST(WorldCapsules, CanBeTakenFromBelowOneThatIsUpsideDown) {
    TestWorld world;
    auto lay = [&](Vec3 at, Vec3 up) {
        return world->capsules.MakeCapsule(
            {.owner = Anna, .kilograms = 1, .capacity = 1, .position = at, .up = up});
    };
    CapsuleId lower = lay(Here, Up);
    lay(Here + Up * 0.57f, -Up);
    EXPECT_TRUE(world->capsules.CarryCapsule(Anna, lower, Here)) << "or never returns";
}

TEST(WorldCapsules, GoOnTopWhereverGuestsLaidThem) {
    TestWorld world;
    auto lay = [&](Vec3 at, Vec3 up) {
        return world->capsules.MakeCapsule(
            {.owner = Anna, .kilograms = 1, .capacity = 1, .position = at, .up = up});
    };
    // So far out, a float can't tell one capsule's height from the next.
    Vec3 farOut = Here * 1e4f;
    for (auto [at, up] : {std::pair(Here, -Up), std::pair(farOut, Up)}) {
        CapsuleId taken = lay(at, up);
        ASSERT_TRUE(world->capsules.CarryCapsule(Anna, taken, at));
        lay(at, Up);
        world->capsules.ReleaseCarriedCapsule(Anna, taken); // or never returns
        EXPECT_GE(world->capsules.Find(taken)->position.y, at.y);
    }
}

TEST(WorldCapsules, HoldsOnlySoMany) {
    VaelSettings settings;
    settings.maxDroppedCapsules = 2;
    TestWorld world(settings);
    Pack(*world, Anna, 0.1);
    Pack(*world, Anna, 0.1);
    Fill(*world, Anna, 0.1);
    CapsuleId made;
    Answer refusal = world->capsules.PackCapsule(Anna, Here, Up, made);
    EXPECT_FALSE(refusal);
    EXPECT_FALSE(refusal.Text().empty());
    EXPECT_NEAR(world->inventories.Kilograms(Anna), 0.1, 1e-9);
}

TEST(WorldCapsules, ComesBackFromASave) {
    TestWorld world;
    CapsuleId id = Pack(*world, Anna, 0.5), held = Pack(*world, Anna, 0.4, Here + Right);
    ASSERT_TRUE(world->capsules.CarryCapsule(Anna, held, Here));
    VaelLooseDustSnapshot saved;
    world->capsules.Snapshot(saved);
    world->capsules.Restore({});
    EXPECT_EQ(world->capsules.Count(), 0);
    world->capsules.Restore(saved);
    EXPECT_EQ(world->capsules.Find(id)->kilograms, 0.5);
    EXPECT_FALSE(world->capsules.IsCapsuleCarried(held));
    EXPECT_GT(Pack(*world, Anna, 0.1).value, held.value); // an id is never reused
}

TEST(WorldCapsules, NewIdsPassThoseThatSomebodyTook) {
    CrewRecords<VaelDroppedCanister> records;
    for (int id : {1, 2, 2 * VaelCrew::IdBlockSize - 1})
        records.Put(
            {.id = CapsuleId(id), .owner = Anna, .kilograms = 1, .capacity = 1, .position = Here, .up = Up});
    EXPECT_EQ(records.NewId(), CapsuleId(3));
    records.UseBlock(VaelCrew::IdBlockSize);
    EXPECT_EQ(records.NewId(), CapsuleId(VaelCrew::IdBlockSize)) << "not of the next block";
}

// With a crew

TEST(CrewCapsules, TheFirstOneGetsIt) {
    TestCrew crew;
    CapsuleId id = Pack(*crew.host, crew.host.id, 0.5);
    crew.Deliver();
    // Until the host decides, both guests see themselves carrying the capsule.
    EXPECT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, id, Here));
    EXPECT_TRUE(crew.other->capsules.CarryCapsule(crew.other.id, id, Here));
    crew.Deliver();
    for (auto* member : {&crew.host, &crew.guest, &crew.other})
        EXPECT_EQ((*member)->capsules.CapsuleCarrier(id), crew.guest.id);
}

TEST(CrewCapsules, ThatTwoSetDownOnOneSpotStandOnEachOther) {
    TestCrew crew;
    CapsuleId first = Pack(*crew.host, crew.host.id, 0.5, Here + Right),
              second = Pack(*crew.host, crew.host.id, 0.5, Here - Right);
    crew.Deliver();
    ASSERT_TRUE(crew.host->capsules.CarryCapsule(crew.host.id, first, Here));
    ASSERT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, second, Here));
    crew.Deliver();
    EXPECT_TRUE(crew.host->capsules.PlaceCarriedCapsule(crew.host.id, first, Here, Up));
    EXPECT_TRUE(crew.guest->capsules.PlaceCarriedCapsule(crew.guest.id, second, Here, Up));
    crew.Deliver();
    for (auto* member : {&crew.host, &crew.guest}) {
        EXPECT_EQ((*member)->capsules.Find(first)->position, Here);
        EXPECT_NEAR(Distance((*member)->capsules.Find(second)->position, Here), 0.56f, 0.01f);
    }
}

TEST(CrewCapsules, ThatStandOnOneWhichACrewmateHasJustTakenComeDown) {
    TestCrew crew;
    CapsuleId lower = Pack(*crew.host, crew.host.id, 0.5),
              upper = Pack(*crew.host, crew.host.id, 0.5, Here + Right);
    crew.Deliver();
    ASSERT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, upper, Here));
    crew.Deliver();
    ASSERT_TRUE(crew.host->capsules.CarryCapsule(crew.host.id, lower, Here));
    EXPECT_TRUE(crew.guest->capsules.PlaceCarriedCapsule(crew.guest.id, upper, Here + Up * 0.57f, Up));
    crew.Play(2);
    for (auto* member : {&crew.host, &crew.guest})
        EXPECT_LT(Distance((*member)->capsules.Find(upper)->position, Here), 0.01f);

    // But one stays if it stands on another that was set down close to where the taken one lay.
    ASSERT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, upper, Here));
    crew.Deliver();
    Vec3 onTop = Here + Right * 0.15f + Up * 0.57f;
    Pack(*crew.host, crew.host.id, 0.5, Here + Right * 0.3f);
    CapsuleId stays = Pack(*crew.host, crew.host.id, 0.5, onTop);
    crew.Play(2);
    EXPECT_EQ(crew.host->capsules.Find(stays)->position, onTop);
}

TEST(CrewCapsules, DustThatTwoPourOutIsThereOnce) {
    TestCrew crew;
    CapsuleId id = Pack(*crew.host, crew.host.id, 0.5);
    crew.Deliver();
    EXPECT_GT(crew.guest->capsules.CollectCapsule(crew.guest.id, id, Here), 0);
    EXPECT_GT(crew.other->capsules.CollectCapsule(crew.other.id, id, Here), 0);
    crew.Deliver();
    EXPECT_NEAR(crew.guest->inventories.Kilograms(crew.guest.id), 0.5, 1e-9);
    EXPECT_EQ(crew.other->inventories.Kilograms(crew.other.id), 0);
    EXPECT_NEAR(crew.host->inventories.Kilograms(crew.guest.id), 0.5, 1e-9); // the host's record agrees
}

TEST(CrewCapsules, NoGuestFillsTheMoon) {
    VaelSettings settings;
    settings.maxDroppedCapsules = 8;
    TestCrew crew(settings);
    // Capsules from a guest's machines don't count towards the guest's limit, which is a quarter of what the
    // world can hold.
    for (int i = 0; i < 4; i++)
        crew.host->capsules.MakeCapsule(
            {.owner = crew.guest.id, .kilograms = 1, .capacity = 1, .position = Here, .up = Up});
    crew.Deliver();
    Fill(*crew.host, crew.guest.id, 0.4);
    for (int i = 0; i < 4; i++) Pack(*crew.guest, crew.guest.id, 0.1);
    crew.Deliver();
    for (auto* member : {&crew.host, &crew.guest}) EXPECT_EQ((*member)->capsules.Count(), 6);
}

TEST(CrewCapsules, LostAnswersAreAskedForAgain) {
    TestCrew crew;
    CapsuleId id = Pack(*crew.host, crew.host.id, 0.5), second = Pack(*crew.host, crew.host.id, 0.5);
    crew.Deliver();
    ASSERT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, id, Here));
    crew.waiting.clear(); // the host never receives the guest's request
    crew.host->capsules.CollectCapsule(crew.host.id, id, Here);
    ASSERT_TRUE(crew.other->capsules.CarryCapsule(crew.other.id, second, Here));
    crew.Play(6);
    EXPECT_FALSE(crew.guest->capsules.Find(id));
    EXPECT_FALSE(crew.guest->capsules.InHand(crew.guest.id));
    EXPECT_EQ(crew.guest->capsules.CapsuleCarrier(second), crew.other.id);
}

// Whatever three players do at once, and however their messages cross and their connections break: in the end
// all see the same, and no gram was created or lost.
TEST(CrewCapsules, RandomGamesEndAlike) {
    for (unsigned seed = 0; seed < 200; seed++) {
        bool breaks = seed % 2;
        std::mt19937 random(seed);
        TestCrew crew;
        TestCrew::Member* members[] = {&crew.host, &crew.guest, &crew.other};
        for (auto* member : members) {
            Fill(**member, member->id, 0.8);
            if (member != &crew.host) Fill(*crew.host, member->id, 0.8);
        }
        for (int turn = 0; turn < 40; turn++) {
            TestCrew::Member& member = *members[random() % 3];
            WorldCapsules& capsules = member->capsules;
            CapsuleId any, made, held = capsules.InHand(member.id);
            if (capsules.Count() > 0) any = capsules.All()[random() % size_t(capsules.Count())].id;
            switch (random() % 8) {
            case 0:
                (void)capsules.PackDustPortion(member.id, Here + Up * (0.57f * float(random() % 4)), Up,
                                               0.1 * double(1 + random() % 5), made);
                break;
            case 1:
            case 2:
                (void)capsules.CarryCapsule(member.id, any, Here);
                break;
            case 3:
                (void)capsules.PlaceCarriedCapsule(member.id, held, Here + Right, Up);
                break;
            case 4:
                capsules.BeginCapsuleFlight(member.id, held);
                break;
            case 5:
                (void)capsules.CatchFlyingCapsule(member.id, any, Here, Here);
                break;
            case 6:
                capsules.CollectCapsule(member.id, any, Here);
                break;
            case 7:
                capsules.ReleaseCarriedCapsule(member.id, any);
                break;
            }
            for (unsigned i = random() % 4; i > 0; i--) crew.DeliverOne(random);
            if (!breaks || random() % 8 > 0) continue;
            auto& guest = random() % 2 ? crew.guest : crew.other;
            crew.Break(guest, crew.host);
            crew.Connect(guest, crew.host);
        }
        crew.DeliverMixed(random);
        if (breaks) crew.Play(30); // time to agree again after broken connections

        double dust = 0;
        for (auto* member : members) dust += (*member)->inventories.Kilograms(member->id);
        for (auto& capsule : crew.host->capsules.All()) dust += capsule.kilograms;
        ASSERT_NEAR(dust, 2.4, 1e-6) << seed;
        for (auto* member : members) {
            ASSERT_EQ((*member)->capsules.Count(), crew.host->capsules.Count()) << seed;
            std::vector<VaelDroppedCanister> all(crew.host->capsules.All().begin(),
                                                 crew.host->capsules.All().end());
            for (auto& capsule : all) {
                const VaelDroppedCanister* his = (*member)->capsules.Find(capsule.id);
                ASSERT_TRUE(his) << seed;
                ASSERT_NEAR(his->kilograms, capsule.kilograms, 1e-9) << seed;
                ASSERT_EQ(his->position, capsule.position) << seed;
                PlayerId carrier = (*member)->capsules.CapsuleCarrier(capsule.id);
                ASSERT_EQ(carrier, crew.host->capsules.CapsuleCarrier(capsule.id)) << seed;
            }
        }
    }
}

// Each player numbers new records from a block of ids of their own. In old saves, the host may have used up
// its block and begun the first guest's.
TEST(WorldCapsules, HostAndGuestsNeverGiveOutTheSameIdInAnOldWorld) {
    for (int32_t next : {VaelCrew::IdBlockSize - 1, VaelCrew::IdBlockSize + 50}) {
        TestCrew crew;
        VaelLooseDustSnapshot saved;
        auto pack = [&](const TestCrew::Member& member) {
            CapsuleId made;
            member->inventories.Add(member.id, 0.2);
            EXPECT_TRUE(member->capsules.PackDustPortion(member.id, Here, Up, 0.2, made));
        };
        saved.nextCapsuleId = next;
        crew.host->Restore(saved);
        pack(crew.host);
        pack(crew.host);
        crew.host->Snapshot(saved);
        crew.guest->Restore(saved);
        // Both pack before either computer hears of the other's capsule.
        pack(crew.host);
        pack(crew.guest);
        crew.Deliver();
        EXPECT_EQ(crew.host->capsules.Count(), 4);
    }
}
