#include "AtHome.h"
#include "TestGame.h"
#include "engine/physics/Collider.h"
#include "play/capsules/stations/VaelCollectorDoor.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/VaelWorkshopDoor.h"
#include "play/leisure/bunks/VaelBunks.h"
#include "play/leisure/lounge/SpotTaken.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/prompts/Prompts.h"
#include "rules/capsules/CollectorPlan.h"
#include "services/crew/VaelOnline.h"
#include "world/capsules/WorldStations.h"
#include "world/leisure/WorldMugs.h"
#include <gmock/gmock.h>

namespace {

/// A player in the home station.
class Lounge : public testing::Test {
protected:
    TestGame game;
    const WorldStations::Station& home = game.World().stations.All()[0];

    /// Puts the player on the station's floor, looking at `target`; both places are relative to the station.
    void Stand(Vec3 at, Vec3 target) {
        game.Player().Teleport(DVec3(home.ToWorld(at + Up * 1.1f)));
        game.Land();
        game.Player().LookAt(DVec3(home.ToWorld(target)));
        game.Frames(3);
    }
    std::vector<std::string> Offered() {
        std::vector<std::string> titles;
        for (auto& card : game.Player().Object().Get<Prompts>()->Cards()) titles.push_back(card.title);
        return titles;
    }
    VaelLoungeSpot& Seat() { return *AtHome<VaelGameLounge>().SpotOf(VaelLoungeSpot::Kind::Seat); }
    void BeforeTheChair() {
        Vec3 chair = home.ToLocal(Seat().Object().Position());
        Stand(chair + Vec3(0, 0, 1.8f), chair + Up * 0.5f);
    }
};

} // namespace

TEST_F(Lounge, APlayerSitsDownAndGetsUpInTheSamePlace) {
    BeforeTheChair();
    DVec3 before = game.Position();
    auto& visual = *game.Player().Object().Get<VaelPlayerVisual>();
    ASSERT_THAT(Offered(), testing::Contains("Sit down"));
    game.Press(Key::E);
    EXPECT_TRUE(game.Player().Resting());
    EXPECT_TRUE(Seat().Mine());
    EXPECT_EQ(visual.state.lounge, AstronautState::Lounge::Seated);
    EXPECT_LT(Distance(game.Position(), Seat().BodyPosition()), 0.01);
    game.Seconds(0.5);
    ASSERT_THAT(Offered(), testing::Contains("Get up"));
    game.Press(Key::E);
    EXPECT_FALSE(game.Player().Resting());
    EXPECT_FALSE(Seat().Mine());
    EXPECT_LT(Distance(game.Position(), before), 0.1);
    for (Collider* collider : Seat().Object().AllInChildren<Collider>()) EXPECT_TRUE(collider->Enabled());
}

TEST_F(Lounge, ACrewmatesChairIsTakenUntilTheyLeaveTheCrew) {
    BeforeTheChair();
    CrewSender anna{.machine = {77}};
    auto& told = game.World().crew.On<SpotTaken>();
    told(SpotTaken{.station = 0, .spot = 200, .taken = true}, anna);
    told(SpotTaken{.station = 9, .spot = 0, .taken = true}, anna);
    EXPECT_FALSE(Seat().Crewmate());
    told(SpotTaken{.taken = true}, anna);
    told(SpotTaken{.taken = true}, {.machine = {78}});
    told(SpotTaken{.taken = false}, {.machine = {78}});
    EXPECT_EQ(Seat().Crewmate(), anna.machine);
    game.Frames(1);
    EXPECT_THAT(Offered(), testing::Contains("Crewmate is here"));
    told(SpotTaken{.taken = true}, anna); // once more, because the lounge may just have removed her
    game.Press(Key::E);
    EXPECT_FALSE(game.Player().Resting());
    EXPECT_TRUE(game.Until([&] { return !Seat().Crewmate(); }, 2)) << "nobody knows her in this crew";
}

TEST_F(Lounge, OffersTheFreeChairAtATableWithACrewmate) {
    VaelGameLounge& lounge = AtHome<VaelGameLounge>();
    VaelLoungeSpot& white = *lounge.SpotOf(VaelLoungeSpot::Kind::ChessWhite);
    Vec3 chair = home.ToLocal(white.Object().Position()),
         other = home.ToLocal(lounge.SpotOf(VaelLoungeSpot::Kind::ChessBlack)->Object().Position());
    Stand(chair + Normalize(chair - other) * 0.9f, (chair + other) / 2.0f + Up * 0.76f);
    ASSERT_THAT(Offered(), testing::Contains("Play chess"));
    game.World().crew.On<SpotTaken>()({.spot = uint8_t(white.number), .taken = true}, {.machine = {77}});
    game.Press(Key::E);
    EXPECT_TRUE(lounge.SpotOf(VaelLoungeSpot::Kind::ChessBlack)->Mine());
    game.Player().Object().Get<VaelLoungePlayer>()->Leave();
}

TEST_F(Lounge, DoorsOpenForCrewmates) {
    auto& glass = *FindFirst<VaelWorkshopDoor>();
    auto& entrance = *FindFirst<VaelCollectorDoor>();
    VaelRemotePlayer& crewmate = VaelRemotePlayer::Spawn(game.World(), 77);
    CrewPose pose;
    pose.sections = 0;
    pose.flags = CrewPose::Grounded;
    double sent = 0;
    auto opensFor = [&](const auto& door) {
        const SceneObject& trigger = door.Object();
        pose.position = Vec3(trigger.template Get<Collider>()->WorldBounds().Centre());
        pose.rotation = trigger.Rotation();
        for (int i = 0; i < 15; i++) {
            crewmate.Receive(pose, sent += 0.1);
            game.Frames(6);
        }
        return door.OpenAmount() == 1;
    };
    EXPECT_TRUE(opensFor(glass));
    EXPECT_TRUE(opensFor(entrance));
    crewmate.Object().DestroyNow();
}

TEST_F(Lounge, WhoWalksIntoALadderClimbsItAndLiesDownFromThere) {
    const VaelBunks& bunks = *FindFirst<VaelBunks>();
    ASSERT_FALSE(bunks.ladders.empty());
    const VaelBunks::Ladder& ladder = bunks.ladders[0];
    Stand(ladder.foot + ladder.normal * 1.2f, ladder.foot + Up * 1.6f);
    game.Hold(Key::W, 0.6);
    ASSERT_TRUE(game.Player().Climbing());
    game.Hold(Key::W, 0.4);
    EXPECT_GT(game.Player().ClimbHeight(), 0.3f);
    EXPECT_NEAR(VaelBunks::LadderHeight(game.Position()).value_or(-1), game.Player().ClimbHeight(), 0.1f);
    game.Player().LookAt(bunks.BedCentre(1) + DVec3(game.Player().Up() * 0.4f));
    game.Frames(3);
    ASSERT_THAT(Offered(), testing::Contains("Lie down"));
    game.Press(Key::E);
    ASSERT_TRUE(game.Player().Resting());
    EXPECT_LT(Distance(game.Position(), bunks.BedCentre(1)), 0.5);
    game.Press(Key::Space);
    EXPECT_TRUE(game.Player().Climbing()) << "back where he came from";
    game.Press(Key::Space);
    game.Land();
}

TEST_F(Lounge, WhatLiesOnABedCanBeTakenFromThere) {
    const VaelBunks::Bed& bed = FindFirst<VaelBunks>()->beds[0];
    Vec3 mattress = bed.centre + Up * 0.2f;
    VaelFloorMug mug{.id = 5, .position = home.ToWorld(mattress), .rotation = home.rotation};
    game.World().mugs.Lay(mug);
    game.Seconds(0.5);
    Vec3 beside = bed.centre + bed.normal * 1.3f;
    Stand({beside.x, collector_plan::Floor, beside.z}, mattress + Up * 0.07f);
    EXPECT_THAT(Offered(), testing::ElementsAre("Pick up the mug"));
    game.Player().LookAt(DVec3(home.ToWorld(mattress + bed.head * 0.5f)));
    game.Frames(3);
    EXPECT_THAT(Offered(), testing::ElementsAre("Lie down"));
    game.World().mugs.Take(mug.id);
}

TEST_F(Lounge, OfTwoWhoLieDownInOneBedAtOnceOneGetsUp) {
    const VaelBunks& bunks = *FindFirst<VaelBunks>();
    VaelBunks::Lying bed = bunks.RestPose(0);
    uint64_t me = VaelOnline::NetId();
    VaelOnline::SetNetId(7);
    for (uint64_t id : {8, 6}) {
        game.Player().Rest(bed.position, bed.rotation, bed.look);
        auto& crewmate = VaelRemotePlayer::Spawn(game.World(), id);
        for (int i = 0; i < 30; i++) {
            crewmate.Receive({.position = Vec3(bed.position), .rotation = bed.rotation, .sections = 0},
                             Time::Unscaled());
            game.Seconds(0.1);
        }
        EXPECT_EQ(game.Player().Resting(), id == 8) << "the same one on both machines";
        crewmate.Object().DestroyNow();
        game.Player().GetUp();
    }
    VaelOnline::SetNetId(me);
}
