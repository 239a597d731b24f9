#include "world/audio/WorldRadio.h"
#include "TestCrew.h"
#include "TestMusic.h"
#include "TestWorld.h"
#include "engine/core/Time.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelSharedClock.h"
#include "world/save/WorldProgress.h"

#include <gtest/gtest.h>

namespace {

using Op = VaelRadioOp;

// What a member hears: the track, whether it plays, and the player who last used the radio.
std::string Heard(const TestCrew::Member& member) {
    const VaelRadioState& radio = member->radio.State();
    return radio.queue[size_t(member->radio.Now().index)].track + (radio.playing ? " plays, " : " waits, ") +
           radio.by;
}

} // namespace

TEST(WorldRadio, SavesWhatPlaysAndGoesOnFromThere) {
    TestMusic music;
    VaelLooseDustSnapshot saved;
    {
        TestWorld world;
        world->radio.State();
        EXPECT_TRUE(world->radio.Command({Op::Add, 0, 0, 0, "three"}));
        EXPECT_TRUE(world->radio.Command({Op::Seek, 0, 0, 40}));
        EXPECT_FALSE(world->radio.Command({Op::LoadMix, 2}));
        EXPECT_TRUE(world->progress.Dirty());
        world->radio.Snapshot(saved);
    }
    EXPECT_EQ(saved.radio->anchor, 0);
    EXPECT_EQ(saved.radio->queue.size(), 3u);

    TestWorld world;
    world->radio.Restore(saved);
    EXPECT_NEAR(world->radio.Now().position, 40, 0.5);

    saved.radio->queue = {{"lost", "", 1}};
    world->radio.Restore(saved);
    EXPECT_EQ(world->radio.State().queue.size(), 2u); // the calm tracks, which play by default
}

TEST(WorldRadio, ACrewHearsTheSame) {
    TestMusic music;
    TestCrew crew;
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) (*member)->radio.State();
    EXPECT_FALSE(crew.guest->radio.Heard());
    crew.Play(1);

    // A guest hears their own choice at once, and an older message from the host doesn't undo it.
    EXPECT_TRUE(crew.host->radio.Command({Op::Pause}));
    crew.host->radio.Step();
    EXPECT_TRUE(crew.guest->radio.Command({Op::Next}));
    EXPECT_EQ(Heard(crew.guest), "two plays, " + std::string(crew.guest.id.Text()));
    crew.DeliverFrom(crew.host);
    EXPECT_EQ(Heard(crew.guest), "two plays, " + std::string(crew.guest.id.Text()));

    for (int presses = 0; presses < 5; presses++) EXPECT_TRUE(crew.guest->radio.Command({Op::Next}));
    crew.Play(1);
    std::string heard = Heard(crew.host);
    EXPECT_EQ(heard, "one plays, " + std::string(crew.guest.id.Text()));
    EXPECT_EQ(Heard(crew.guest), heard);
    EXPECT_EQ(Heard(crew.other), heard);
}

TEST(WorldRadio, TheHostDecidesBetweenTwoWhoWantTheSame) {
    TestMusic music;
    TestCrew crew;
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) (*member)->radio.State();
    crew.Play(1);
    int32_t uid = crew.host->radio.State().queue[1].uid;
    EXPECT_TRUE(crew.guest->radio.Command({Op::Remove, uid}));
    EXPECT_TRUE(crew.other->radio.Command({Op::Remove, uid}));
    EXPECT_TRUE(crew.other->radio.Command({Op::Add, 0, 0, 0, "three"}));
    crew.Play(1);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        ASSERT_EQ((*member)->radio.State().queue.size(), 2u);
        EXPECT_EQ((*member)->radio.State().queue[1].track, "three");
    }
}
