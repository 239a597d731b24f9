#include "GameParts.h"

#include "content/sounds/GameSounds.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "play/audio/VaelPlayerAudio.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldUpgrades.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

std::shared_ptr<AudioClip> Hum(float seconds, float hertz = 400) {
    std::vector<float> samples(size_t(seconds * 48000));
    for (size_t i = 0; i < samples.size(); i++)
        samples[i] = 0.5f * std::sin(2 * Pi * hertz * float(i) / 48000);
    return AudioClip::FromSamples("Hum", samples, 1, 48000);
}

// A scene with a listener, in which all effects that the tests play are hums.
class GameSoundTest : public testing::Test {
protected:
    void SetUp() override {
        Scenes::UnloadAll(); // otherwise, another test's game would be heard
        Frame::SetOrder(GameFrameOrder());
        Frame::Hook(FrameStep::Sound, AudioMixer::Step);
        Time::Reset();
        AudioMixer::Reset();
        VaelUserSettings::ResetCache();
        VaelOneShot::ResetState();

        auto library = std::make_shared<VaelAudioLibrary>();
        for (auto* clip :
             {&library->walking, &library->jump, &library->land, &library->toolSwap, &library->uiHover,
              &library->uiClick, &library->structureOut, &library->regionCleaned, &library->purchase}) {
            *clip = Hum(0.05f);
        }
        library->walking = Hum(2);
        library->sweeps = {Hum(0.5f), Hum(0.6f)};
        Resources::Register<VaelAudioLibrary>(VaelAudioLibrary::ResourcePath, [=] { return library; });
        camera = SceneObject::Create("Camera");
        camera->Add<AudioListener>();
    }
    void TearDown() override {
        Time::SetScale(1);
        Scenes::UnloadAll();
        VaelOneShot::ResetState();
        RegisterSounds(); // restores the game's own sounds
    }
    void Run(float seconds) {
        for (int i = 0; i < int(std::lround(seconds * 60)); i++) Frame::Run(1 / 60.0);
    }
    static float HeardLoudness() {
        double sum = 0;
        for (float sample : AudioMixer::LastFrame()) sum += sample * sample;
        return float(std::sqrt(sum / double(std::max<size_t>(1, AudioMixer::LastFrame().size()))));
    }

    Ref<SceneObject> camera;
};

TEST_F(GameSoundTest, TheThirteenthSoundReplacesTheOldest) {
    std::vector<std::shared_ptr<AudioClip>> clips;
    for (int i = 0; i < 13; i++) clips.push_back(Hum(i == 0 ? 0.1f : 9));
    for (int i = 0; i < 12; i++) VaelOneShot::Play(clips[i], std::nullopt, 1);
    Run(0.3f);                                    // the first one ends
    VaelOneShot::Play(clips[0], std::nullopt, 1); // takes the first one's source, which is now the newest
    VaelOneShot::Play(clips[12], DVec3(1, 0, 0), 1);
    std::vector<AudioClip*> playing;
    for (Component* source : TypeOf<AudioSource>().running) {
        if (source) playing.push_back(static_cast<AudioSource*>(source)->Clip().get());
    }
    EXPECT_EQ(playing.size(), 12u);
    EXPECT_EQ(std::count(playing.begin(), playing.end(), clips[1].get()), 0);
    for (int kept : {0, 2, 11, 12})
        EXPECT_EQ(std::count(playing.begin(), playing.end(), clips[kept].get()), 1) << kept;
}

TEST_F(GameSoundTest, OneShotsArePlacedOrFlatAndSilentWhilePaused) {
    auto loudnessOf = [&](std::optional<DVec3> at) {
        VaelOneShot::Play(Hum(0.2f), at, 1, 1, 20);
        Run(0.1f);
        float loudness = HeardLoudness();
        Run(0.3f);
        return loudness;
    };
    float flat = loudnessOf(std::nullopt);
    EXPECT_NEAR(loudnessOf(DVec3(0, 0, 11.5)), flat / 2, 0.01f);
    EXPECT_EQ(loudnessOf(DVec3(0, 0, 21)), 0);
    EXPECT_NEAR(loudnessOf(std::nullopt), flat, 0.001f); // its source had a place in the world before
    VaelUserSettings::Current().effectsVolume = 0.5f;
    EXPECT_NEAR(loudnessOf(std::nullopt), flat / 2, 0.001f);
    Time::SetScale(0);
    EXPECT_EQ(loudnessOf(std::nullopt), 0);
    VaelOneShot::Play(nullptr, std::nullopt, 1);
}

TEST_F(GameSoundTest, HumsOfOneKindDontSoundAsOne) {
    auto clip = Hum(9);
    std::vector<float> places;
    for (int i = 0; i < 4; i++) {
        AudioSource& source = camera->Add<AudioSource>();
        source.SetClip(clip);
        VaelOneShot::Hum(source, true);
        Run(0.05f);
        VaelOneShot::Hum(source, true); // a second call doesn't restart it
        places.push_back(source.Time());
        VaelOneShot::Hum(source, false);
        EXPECT_FALSE(source.Playing());
    }
    std::sort(places.begin(), places.end());
    EXPECT_GT(places.back() - places.front(), 0.1f);
}

TEST_F(GameSoundTest, BrushStrokesFollowEachOtherWithoutAGap) {
    AudioSource& a = camera->Add<AudioSource>();
    AudioSource& b = camera->Add<AudioSource>();
    VaelSweepVoice voice({Hum(0.5f, 400), nullptr, Hum(0.7f, 700)}, &a, &b);
    auto brush = [&](float intensity, float seconds) {
        float quietest = 1;
        for (int i = 0; i < int(std::lround(seconds * 60)); i++) {
            voice.Update(intensity, 1, 1, 1 / 60.f);
            Frame::Run(1 / 60.0);
            quietest = std::min(quietest, HeardLoudness());
        }
        return quietest;
    };
    brush(1, 0.1f);
    EXPECT_EQ(voice.Level(), 1);
    EXPECT_GT(brush(1, 5), 0.1f);
    EXPECT_NE(voice.Clip(), nullptr);
    voice.Pause();
    Run(0.2f);
    EXPECT_EQ(HeardLoudness(), 0);
    voice.UnPause();
    EXPECT_GT(brush(1, 0.1f) + brush(1, 0.1f), 0.1f);
    brush(0, 0.2f);
    EXPECT_EQ(voice.Level(), 0);
    EXPECT_EQ(voice.Clip(), nullptr);
    EXPECT_FALSE(a.Playing() || b.Playing());
}

class PlayerSoundTest : public GameSoundTest {
protected:
    void SetUp() override {
        GameSoundTest::SetUp();
        object = SceneObject::Create("Player");
        audio = object->Add<VaelPlayerAudio>();
        player.camera = camera;
        player.onFoot = player.active = player.grounded = true;
        player.slot = 2;
        Step(0.1f);
    }
    void Step(float seconds) {
        for (int i = 0; i < int(std::lround(seconds * 60)); i++) {
            audio->Hear(player);
            Frame::Run(1 / 60.0);
        }
    }
    // Whether a sound is heard 0.05 s from now. Then waits until it is over.
    bool Heard() {
        Step(0.05f);
        bool heard = HeardLoudness() > 0.001f;
        Step(0.3f);
        return heard;
    }

    Ref<SceneObject> object;
    Ref<VaelPlayerAudio> audio;
    VaelPlayerAudio::Player player;
};

TEST_F(PlayerSoundTest, TheSameSoundKeepsItsDistance) {
    auto shots = [&](VaelSound sound, float gap) {
        audio->PlayEffect(sound);
        Step(0.033f);
        float one = HeardLoudness();
        Step(gap - 0.033f);
        audio->PlayEffect(sound);
        Step(0.033f);
        bool again = HeardLoudness() > one / 2;
        Step(1);
        return again ? 2 : 1;
    };
    EXPECT_EQ(shots(VaelSound::UiHover, 0.0667f), 1);
    EXPECT_EQ(shots(VaelSound::UiHover, 0.1f), 2);
    EXPECT_EQ(shots(VaelSound::StructureOut, 0.1f), 1);
    EXPECT_EQ(shots(VaelSound::StructureOut, 0.1334f), 2);
}

TEST_F(PlayerSoundTest, OnlyTheInterfaceSoundsWhilePaused) {
    Time::SetScale(0);
    audio->PlayEffect(VaelSound::StructureOut);
    EXPECT_FALSE(Heard());
    audio->PlayEffect(VaelSound::UiClick);
    EXPECT_TRUE(Heard());
}

TEST_F(PlayerSoundTest, NothingSoundsForAnotherListener) {
    camera->Get<AudioListener>()->SetEnabled(false);
    audio->PlayEffect(VaelSound::UiClick);
    player.speed = 5;
    EXPECT_FALSE(Heard());
}

TEST_F(PlayerSoundTest, StepsSoundWhileWalkingOnTheGround) {
    player.speed = 3;
    Step(0.3f);
    EXPECT_GT(HeardLoudness(), 0.01f);
    player.grounded = false;
    Step(0.3f);
    EXPECT_EQ(HeardLoudness(), 0);
}

TEST_F(PlayerSoundTest, OnlyARealFallEndsInALanding) {
    audio->Jumped();
    EXPECT_TRUE(Heard());
    audio->Landed();
    EXPECT_TRUE(Heard());

    audio->Landed(); // without having fallen
    EXPECT_FALSE(Heard());

    player.grounded = false; // the player walks off a ledge
    Step(0.3f);
    player.grounded = true;
    audio->Landed();
    EXPECT_TRUE(Heard());
}

TEST_F(PlayerSoundTest, TheWorldsGoodNewsAreHeard) {
    VaelWorld& world = SceneObject::CreateInactive("World").Add<VaelWorld>();
    player.world = world;
    Step(0.1f);
    world.sections.RegionCompleted(7);
    EXPECT_TRUE(Heard());
    world.upgrades.Changed("crew-5");
    EXPECT_FALSE(Heard());
    world.upgrades.Changed("local");
    EXPECT_TRUE(Heard());
}

TEST_F(PlayerSoundTest, ChangingTheToolIsHeardButNotTheFirstOne) {
    EXPECT_FALSE(Heard());
    player.slot = 3;
    EXPECT_TRUE(Heard());
    object->SetActive(false);
    player.slot = 4;
    object->SetActive(true);
    EXPECT_FALSE(Heard());
}

TEST_F(PlayerSoundTest, ABrushSoundsWhileItMovesOnTheGround) {
    player.brushing = true;
    player.brushWidth = 0.5f;
    Step(0.2f);
    EXPECT_EQ(audio->BrushLevel(), 0);
    for (int i = 0; i < 30; i++) {
        player.brushPoint.x += 0.03f;
        Step(1 / 60.f);
    }
    EXPECT_GT(audio->BrushLevel(), 0.5f);
    EXPECT_GT(HeardLoudness(), 0.01f);
    player.brushing = false;
    Step(0.3f);
    EXPECT_EQ(audio->BrushLevel(), 0);
}

TEST(VaelBrushSound, AJumpOfTheAimIsNoStroke) {
    VaelBrushSound brush;
    brush.Move({0, 0, 0}, 0.5f, 0.016f);
    EXPECT_EQ(brush.Move({2, 0, 0}, 0.5f, 0.016f), Vec3(2, 0, 0));
    EXPECT_EQ(brush.Intensity(), 0);
    EXPECT_NEAR(brush.Move({2.1f, 0, 0}, 0.5f, 0.016f).x, 2.1f + 0.3f, 1e-4f);
    EXPECT_GT(brush.Intensity(), 0.3f);
}

TEST(VaelAudioLibrary, GivesEachVehicleItsMotor) {
    VaelAudioLibrary library;
    EXPECT_EQ(&library.Motor(1), &library.rideOnMotor);
    EXPECT_EQ(&library.Motor(21), &library.megaRoverMotor);
    EXPECT_EQ(&library.Motor(4), &library.lunarSweeperMotor);
    EXPECT_EQ(library.Clip(VaelSound(16)), nullptr);
    EXPECT_EQ(library.Clip(VaelSound(-1)), nullptr);
}

} // namespace
