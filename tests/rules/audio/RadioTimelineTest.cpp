#include "rules/audio/RadioTimeline.h"
#include "TestMusic.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using Op = VaelRadioOp;
using testing::ElementsAre;

class RadioTimeline : public testing::Test {
protected:
    TestMusic music;
    VaelRadioState radio;

    void Queue(std::vector<std::string> tracks) {
        radio.queue.clear();
        for (auto& track : tracks) radio.queue.push_back({track, "", radio.nextUid++});
    }
    bool Do(Op op, int a = 0, int b = 0, float f = 0, std::string text = {}, double now = 0) {
        return radio::Apply(radio, {op, a, b, f, std::move(text)}, "crew-7", now);
    }
    std::vector<std::string> Tracks() const {
        std::vector<std::string> tracks;
        for (auto& entry : radio.queue) tracks.push_back(entry.track);
        return tracks;
    }
    void Expect(double now, int index, float position, bool playing, bool ended = false) const {
        VaelRadioState::Moment moment = radio::Resolve(radio, now);
        SCOPED_TRACE(now);
        EXPECT_EQ(moment.index, index);
        EXPECT_NEAR(moment.position, position, 0.001f);
        EXPECT_EQ(moment.playing, playing);
        EXPECT_EQ(moment.ended, ended);
    }
};

} // namespace

TEST_F(RadioTimeline, TracksFollowEachOtherAShortWhileBeforeTheyEnd) {
    Queue({"one", "two"});
    Expect(57.4, 0, 57.4f, true);
    Expect(57.5, 1, 0, true);
    Expect(155, 0, 0, true);
    Expect(155.0 * 1000 + 60, 1, 2.5f, true); // after a thousand rounds

    radio.repeat = VaelRadioRepeat::One;
    Expect(130, 0, 15, true);

    radio.repeat = VaelRadioRepeat::Off;
    Expect(157, 1, 99.5f, true);
    Expect(158, 1, 100, false, true);
    radio::Settle(radio, 158);
    Expect(158, 0, 0, false);
}

TEST_F(RadioTimeline, ListenersStepThroughTheQueue) {
    Queue({"one", "two", "three"});
    EXPECT_TRUE(Do(Op::Previous, 0, 0, 0, "", 2)); // from the first track to the last
    Expect(2, 2, 0, true);
    EXPECT_TRUE(Do(Op::Previous, 0, 0, 0, "", 5.5)); // after 3.5 s, it starts the same track again
    Expect(5.5, 2, 0, true);
    radio.repeat = VaelRadioRepeat::Off;
    EXPECT_TRUE(Do(Op::Next, 0, 0, 0, "", 6));
    Expect(6, 0, 0, true);
    EXPECT_EQ(radio.lastTrack, "one");
    EXPECT_EQ(radio.by, "crew-7");

    EXPECT_TRUE(Do(Op::Jump, 3, 0, 0, "", 6));
    EXPECT_TRUE(Do(Op::Seek, 0, 0, 999, "", 6));
    Expect(6, 2, 119.5f, true);
    EXPECT_TRUE(Do(Op::Pause, 0, 0, 0, "", 6));
    Expect(60, 2, 119.5f, false);
    int revision = radio.revision;
    EXPECT_FALSE(Do(Op::Pause, 0, 0, 0, "", 70));
    EXPECT_FALSE(Do(Op::Jump, 99));
    EXPECT_EQ(radio.revision, revision);
}

TEST_F(RadioTimeline, TheCurrentEntryPlaysOnWhileOthersComeAndGo) {
    EXPECT_TRUE(Do(Op::Add, 0, 0, 0, "one"));
    EXPECT_TRUE(Do(Op::Add, 0, 0, 0, "two"));
    EXPECT_TRUE(Do(Op::AddNext, 0, 0, 0, "three", 10));
    EXPECT_THAT(Tracks(), ElementsAre("one", "three", "two"));
    EXPECT_FALSE(Do(Op::Add, 0, 0, 0, "unknown", 10));
    Expect(10, 0, 10, true);

    EXPECT_TRUE(Do(Op::Move, 1, 2, 0, "", 10)); // the playing track goes to the end
    EXPECT_THAT(Tracks(), ElementsAre("three", "two", "one"));
    Expect(10, 2, 10, true);
    EXPECT_FALSE(Do(Op::Move, 1, 7, 0, "", 10));
    EXPECT_TRUE(Do(Op::Remove, 2, 0, 0, "", 10));
    Expect(10, 1, 10, true);
    EXPECT_TRUE(Do(Op::Remove, 1, 0, 0, "", 10));
    Expect(10, 0, 0, true);
    EXPECT_TRUE(Do(Op::Remove, 3, 0, 0, "", 10));
    Expect(10, -1, 0, false);
    for (Op op :
         {Op::Play, Op::Toggle, Op::Next, Op::Previous, Op::Seek, Op::Clear, Op::Shuffle, Op::SaveMix})
        EXPECT_FALSE(Do(op)) << int(op);
}

TEST_F(RadioTimeline, AFullQueueTakesNoMore) {
    Queue(std::vector<std::string>(VaelRadioState::MaxQueue, "one"));
    EXPECT_FALSE(Do(Op::Add, 0, 0, 0, "two"));
    EXPECT_FALSE(Do(Op::AddNext, 0, 0, 0, "two"));
}

TEST_F(RadioTimeline, ShufflesAlikeEverywhereAndLeavesWhatHasPlayed) {
    Queue({"one", "two", "one", "three", "two", "three"});
    radio.index = 1;
    VaelRadioState other = radio;
    EXPECT_TRUE(Do(Op::Shuffle, 12345));
    EXPECT_TRUE(radio::Apply(other, {Op::Shuffle, 12345}, "local", 0));
    std::vector<int> uids, others;
    for (auto& entry : radio.queue) uids.push_back(entry.uid);
    for (auto& entry : other.queue) others.push_back(entry.uid);
    EXPECT_EQ(uids, others);
    EXPECT_THAT(std::vector(uids.begin(), uids.begin() + 2), ElementsAre(1, 2));
    EXPECT_THAT(uids, testing::UnorderedElementsAre(1, 2, 3, 4, 5, 6));
    radio.index = 4;
    EXPECT_FALSE(Do(Op::Shuffle, 1));
}

TEST_F(RadioTimeline, MixesKeepAQueueUnderAName) {
    Queue({"two", "three"});
    EXPECT_TRUE(Do(Op::SaveMix, 0, 0, 0, "  "));
    EXPECT_TRUE(Do(Op::SaveMix, 3, 0, 0, " Work "));
    EXPECT_FALSE(Do(Op::SaveMix, 4, 0, 0, "Fifth"));
    EXPECT_FALSE(Do(Op::SaveMix, -1));
    EXPECT_EQ(radio.mixes[0]->name, "Mix 1");
    EXPECT_EQ(radio.mixes[3]->name, "Work");
    EXPECT_EQ(radio::Mood(radio), std::nullopt);

    EXPECT_TRUE(Do(Op::Playlist, 0, 7));
    EXPECT_THAT(Tracks(), testing::UnorderedElementsAre("one", "two"));
    EXPECT_EQ(radio::Mood(radio), VaelRadioMood::Chill);
    EXPECT_FALSE(Do(Op::LoadMix, 1));
    EXPECT_TRUE(Do(Op::LoadMix, 3));
    EXPECT_THAT(Tracks(), ElementsAre("two", "three"));
    EXPECT_EQ(radio.lastTrack, "two");
}

TEST_F(RadioTimeline, TracksThatThisBuildLacksFallOut) {
    Queue({"gone", "two", "lost"});
    radio.mixes[1] = {"Old", {"gone", "one"}};
    radio.index = 1;
    radio.position = 40;
    radio.nextUid = -5;
    radio::Mend(radio);
    EXPECT_THAT(Tracks(), ElementsAre("two"));
    EXPECT_THAT(radio.mixes[1]->tracks, ElementsAre("one"));
    Expect(0, 0, 40, true);
    EXPECT_EQ(radio.nextUid, 3);

    Queue({"one", "gone"});
    radio.index = 1;
    radio::Mend(radio);
    Expect(0, 0, 0, true);
}

TEST_F(RadioTimeline, RefusesRecordsThatWouldRunOver) {
    auto read = [](const VaelRadioState& state) {
        Writer writer;
        writer(state);
        std::vector<uint8_t> bytes = writer.Take();
        VaelRadioState copy;
        Reader reader(bytes);
        reader(copy);
    };
    EXPECT_NO_THROW(read(radio));
    for (auto spoil : {+[](VaelRadioState& s) { s.nextUid = INT32_MAX; },
                       +[](VaelRadioState& s) { s.revision = INT32_MAX; },
                       +[](VaelRadioState& s) {
                           s.queue = {{"one", "", INT32_MAX}};
                       }}) {
        VaelRadioState spoilt = radio;
        spoil(spoilt);
        EXPECT_THROW(read(spoilt), InvalidData);
    }
}

TEST(VaelRadioCatalog, KnowsTracksByTheNamesOfTheirMusic) {
    TestMusic music;
    EXPECT_EQ(VaelRadioCatalog::Tracks().size(), 3u);
    EXPECT_EQ(VaelRadioCatalog::Count(VaelRadioMood::Upbeat), 1);
    EXPECT_EQ(VaelRadioCatalog::Find("two")->length, 100);
    EXPECT_EQ(VaelRadioCatalog::Find("four"), nullptr);
    EXPECT_EQ(VaelRadioCatalog::Title("night_drive-2"), "night drive 2");
    EXPECT_EQ(VaelRadioCatalog::Hash("abc"), 602801);
    EXPECT_EQ(VaelRadioCatalog::Hash(""), 17);
}
