#include "play/audio/radio/VaelRadioPlayer.h"
#include "TestGame.h"
#include "engine/audio/AudioMixer.h"
#include "engine/resources/Resources.h"
#include "play/audio/radio/VaelRadioStation.h"
#include "play/player/walker/VaelWalker.h"
#include "services/audio/VaelMusic.h"
#include "services/audio/VaelRadioCatalog.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelUserSettings.h"
#include "world/audio/WorldRadio.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

using Op = VaelRadioOp;

/// The real game, in which the radio plays hums and everything else is silent.
class RadioPlayer : public testing::Test {
protected:
    RadioPlayer() {
        TestGame::StartFresh();
        for (const VaelRadioTrack& track : VaelRadioCatalog::Tracks()) {
            Resources::Register<AudioClip>(VaelMusic::PathOf(track.id),
                                           [id = track.id, length = track.length] {
                                               constexpr int Rate = 4000;
                                               std::vector<float> hum(size_t(length * Rate));
                                               for (size_t i = 0; i < hum.size(); i++)
                                                   hum[i] = 0.5f * std::sin(0.1f * float(i));
                                               return AudioClip::FromSamples(id, hum, 1, Rate);
                                           });
        }
        Time::UseTestClock(); // the crew's clock advances with the frames
        game.emplace(true);
        VaelUserSettings::Current().effectsVolume = 0;
        game->Await([] { return VaelRadioPlayer::Local() && VaelRadioPlayer::Local()->Playing(); });
        game->Seconds(0.5);
    }
    ~RadioPlayer() override { Time::Reset(); }
    bool Do(Op op, int a = 0, float f = 0) { return game->World().radio.Command({op, a, 0, f}); }
    VaelRadioPlayer& Player() { return *VaelRadioPlayer::Local(); }
    float Loudness() {
        float loudest = 0;
        for (int i = 0; i < 6; i++) {
            game->Frames(1);
            for (float sample : AudioMixer::LastFrame()) loudest = std::max(loudest, std::abs(sample));
        }
        return loudest;
    }
    /// How many seconds the music is ahead of the crew's radio, or behind it.
    float Apart() {
        auto moment = game->World().radio.Now();
        float length = VaelRadioCatalog::Find(Player().CurrentTrack())->length;
        return std::abs(Player().Time01() * length - moment.position);
    }

    std::optional<TestGame> game;
};

} // namespace

TEST_F(RadioPlayer, FollowsTheCrewsRadio) {
    EXPECT_GT(Loudness(), 0.01f);
    EXPECT_GT(Player().Level(), 0.05f);
    EXPECT_GT(Player().Bass(), 0.1f);
    EXPECT_LT(Apart(), 0.25f);

    std::string before = Player().CurrentTrack();
    ASSERT_TRUE(Do(Op::Next));
    ASSERT_TRUE(game->Await([&] { return Player().CurrentTrack() != before; }));
    game->Seconds(0.5);
    EXPECT_GT(Loudness(), 0.01f);
    ASSERT_TRUE(Do(Op::Seek, 0, 50));
    game->Seconds(0.7);
    EXPECT_LT(Apart(), 0.25f);

    ASSERT_TRUE(Do(Op::Pause));
    game->Seconds(0.5);
    EXPECT_EQ(Loudness(), 0);
    EXPECT_FALSE(Player().Playing());
    ASSERT_TRUE(Do(Op::Play));
    game->Seconds(0.5);
    EXPECT_GT(Loudness(), 0.01f);

    VaelUserSettings::Current().radioMuted = true;
    EXPECT_TRUE(game->Until([&] { return Loudness() == 0; }, 1));
    EXPECT_TRUE(Player().Playing()); // it keeps time for when the player unmutes it
}

TEST_F(RadioPlayer, TheMenuHasMusicToo) {
    Scenes::LoadNow(VaelSession::MenuScene);
    game->Frames(1);
    EXPECT_EQ(VaelRadioPlayer::Local(), nullptr);
    EXPECT_TRUE(game->Await([&] { return Loudness() > 0.01f; }));
    Scenes::UnloadAll();
}

TEST_F(RadioPlayer, OneTrackRepeatsWithoutAGap) {
    ASSERT_TRUE(Do(Op::Repeat, int(VaelRadioRepeat::One)));
    float length = VaelRadioCatalog::Find(Player().CurrentTrack())->length;
    ASSERT_TRUE(Do(Op::Seek, 0, length - 4));
    game->Seconds(0.6);
    float quietest = 1;
    for (int i = 0; i < 50; i++) quietest = std::min(quietest, Loudness());
    EXPECT_GT(quietest, 0.01f);
    EXPECT_LT(game->World().radio.Now().position, 10);
    EXPECT_LT(Apart(), 0.25f);
}

TEST_F(RadioPlayer, FromTheSpeakersItIsHeardNearby) {
    ASSERT_TRUE(Do(Op::Reach, 1));
    auto* set = FindFirst<VaelRadioStation>();
    ASSERT_TRUE(set);
    game->Player().Teleport(set->Speaker().ExactPosition() + DVec3(game->Player().Up()));
    game->Seconds(0.5);
    float near = Loudness();
    EXPECT_GT(near, 0.01f);
    game->Player().Teleport(game->Player().Where().Offset({0, 3, 20}));
    game->Seconds(0.5);
    float away = Loudness();
    EXPECT_GT(away, 0);
    EXPECT_LT(away, 0.6f * near);
    game->Player().Teleport(game->Player().Where().Offset({0, 3, 40}));
    game->Seconds(0.5);
    EXPECT_EQ(Loudness(), 0);
}
