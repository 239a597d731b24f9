#include "play/audio/speech/VaelSpeech.h"
#include "TestGame.h"
#include "engine/audio/AudioSource.h"
#include "play/audio/speech/SpeechPlugin.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <gtest/gtest.h>

namespace {

class Speech : public testing::Test {
protected:
    Speech() { VaelSpeech::Create(); }
    ~Speech() override { FindFirst<VaelSpeech>()->Object().DestroyNow(); }

    AudioSource* VoiceOf(uint64_t speaker) {
        SceneObject* found = FindObject("Speech - " + std::to_string(speaker));
        return found ? found->Get<AudioSource>() : nullptr;
    }
    bool Speaks(uint64_t speaker) { return VoiceOf(speaker) && VoiceOf(speaker)->Playing(); }

    TestGame game;
};

TEST_F(Speech, LinesAreHeardOneAfterTheOtherFromTheirSpeaker) {
    SceneObject& body = SceneObject::Create("Speaker");
    body.SetPosition(game.Position() + DVec3(3, 0, 0));
    for (const char* line : {"Who took my broom?", " ", "Кто взял метлу?"}) VaelSpeech::Say(7, line, &body);
    ASSERT_TRUE(game.Await([&] { return Speaks(7); }));
    double began = Time::Unscaled();
    auto first = VoiceOf(7)->Clip();
    EXPECT_GT(first->Length(), 0.5f);
    EXPECT_NEAR(Distance(VoiceOf(7)->Object().ExactPosition(), body.ExactPosition()), VaelSpeech::HeadHeight,
                0.01);
    body.DestroyNow(); // the speaker leaves, but their lines play to the end
    ASSERT_TRUE(game.Await([&] { return Speaks(7) && VoiceOf(7)->Clip() != first; }));
    EXPECT_GT(Time::Unscaled() - began, first->Length() / VaelSpeech::Pitch(7) - 0.1)
        << "they talk over themselves";
}

TEST_F(Speech, NoLineLastsForEver) {
    std::string line;
    for (int i = 0; i < 60; i++) line += "9 ";
    VaelSpeech::Say(7, line, nullptr);
    ASSERT_TRUE(game.Await([&] { return Speaks(7); }));
    EXPECT_NEAR(VoiceOf(7)->Clip()->Length(), 12, 0.1);
}

TEST_F(Speech, WithoutVoicesAllGoesOn) {
    std::string path = std::getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    VaelSpeech::Say(7, "Hello", nullptr);
    game.Seconds(0.5);
    for (Stopwatch wait; wait.Milliseconds() < 300;) game.Frames(1);
    VaelSpeech::Say(7, "Hello again", nullptr);
    game.Seconds(0.5);
    setenv("PATH", path.c_str(), 1);
    EXPECT_FALSE(Speaks(7));
}

TEST(SpeechVoices, NoTwoSpeakAlikeInAnyLanguage) {
    SpeechPlugin plugin;
    for (const char* culture : {"en-GB", "de-DE", "es-MX", "pt-BR", "pt-PT", "nb-NO", "ja-JP"}) {
        auto one = plugin.Speak({1, "Moon", culture}), other = plugin.Speak({9, "Moon", culture});
        ASSERT_TRUE(one && other) << culture;
        EXPECT_FALSE(std::equal(one->Samples(), one->Samples() + one->Frames(), other->Samples(),
                                other->Samples() + other->Frames()))
            << culture;
    }
}

TEST(SpeechVoices, NoneIsLostAmongTheOthers) {
    SpeechPlugin plugin;
    std::vector<double> loudness;
    for (uint32_t speaker = 0; speaker < 13; speaker++) {
        auto clip = plugin.Speak({speaker, "Who took my broom?", "en-GB"});
        ASSERT_TRUE(clip);
        // The differences between neighbouring samples leave out the bass, as the radio does.
        double sum = 0;
        for (int i = 1; i < clip->Frames(); i++)
            sum += std::pow(double(clip->Samples()[i] - clip->Samples()[i - 1]), 2);
        loudness.push_back(std::sqrt(sum / clip->Frames()));
    }
    auto [softest, loudest] = std::minmax_element(loudness.begin(), loudness.end());
    EXPECT_GT(*softest, *loudest / 2) << "speaker " << softest - loudness.begin();
}

TEST(SpeechVoices, LettersThatNobodyCanReadAreSilent) {
    SpeechPlugin plugin;
    for (auto [line, heard] : {std::pair("مرحبا كيف حالك", false),
                               {"สวัสดี", false},
                               {"Καλημέρα", false},
                               {"漢字とかな", false},
                               {"Moon 🌕 of π", true},
                               {"Кто взял метлу?", true}}) {
        auto clip = plugin.Speak({1, line, "en-GB"});
        ASSERT_TRUE(clip) << line;
        EXPECT_EQ(clip->Length() > 0.2f, heard) << line;
    }
}

TEST(SpeechVoices, EachSpeakerKeepsTheirs) {
    std::set<float> pitches;
    for (uint64_t id = 76561190000000000; id < 76561190000000100; id++) {
        EXPECT_GE(VaelSpeech::Pitch(id), 0.88f);
        EXPECT_LE(VaelSpeech::Pitch(id), 1.181f);
        pitches.insert(VaelSpeech::Pitch(id));
    }
    EXPECT_GT(pitches.size(), 20u);
}

} // namespace
