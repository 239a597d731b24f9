#include "TestMoon.h"
#include "services/audio/VaelOneShot.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

namespace {

using Clip = std::shared_ptr<AudioClip>;

float Sample(const AudioClip& clip, int at) { return float(clip.Samples()[at % clip.Frames()]) / 32768; }

// The loudness of `count` frames in decibels. After the clip's last frame come its first ones again, as in a
// loop.
float Loudness(const AudioClip& clip, int first, int count) {
    double sum = 1e-9;
    for (int i = 0; i < count; i++) sum += double(Sample(clip, first + i) * Sample(clip, first + i));
    return float(10 * std::log10(sum / count));
}

class SoundsTest : public testing::Test {
protected:
    void SetUp() override {
        TestMoon::StartGame();
        sounds = VaelOneShot::Library();
        hums = {sounds->motor,
                sounds->robotHum,
                sounds->rideOnMotor.idle,
                sounds->rideOnMotor.drive,
                sounds->lunarSweeperMotor.idle,
                sounds->lunarSweeperMotor.drive,
                sounds->megaRoverMotor.idle,
                sounds->megaRoverMotor.drive};
        shots = sounds->sweeps;
        for (int i = 0; i < VaelSoundCount; i++)
            if (Clip clip = sounds->Clip(VaelSound(i)); clip != sounds->motor) shots.push_back(clip);
        for (const Clip& clip : {sounds->trickDing, sounds->trickLanded, sounds->trickWipeout,
                                 sounds->chessPlace, sounds->chessCapture, sounds->chessCheck,
                                 sounds->hockeyHit, sounds->hockeyWall, sounds->hockeyGoal, sounds->robotDock,
                                 sounds->launchShot, sounds->paper, sounds->pen, sounds->stamp})
            shots.push_back(clip);
    }

    std::shared_ptr<VaelAudioLibrary> sounds;
    std::vector<Clip> hums, shots;
};

} // namespace

TEST_F(SoundsTest, NothingClicksOrClips) {
    std::vector<Clip> all = hums;
    all.insert(all.end(), shots.begin(), shots.end());
    all.push_back(sounds->suit);
    for (const Clip& clip : all) {
        SCOPED_TRACE(clip->Name());
        float peak = 0, step = 0;
        double sum = 0;
        for (int i = 0; i < clip->Frames(); i++) {
            peak = std::max(peak, std::abs(Sample(*clip, i)));
            sum += double(Sample(*clip, i));
            if (i > 0) step = std::max(step, std::abs(Sample(*clip, i) - Sample(*clip, i - 1)));
        }
        EXPECT_GT(peak, 0.2f);
        EXPECT_LT(peak, 0.9f);
        EXPECT_LT(std::abs(sum / clip->Frames()), 0.01);
        float last = Sample(*clip, clip->Frames() - 1), first = Sample(*clip, 0);
        bool repeats = clip == sounds->suit || std::find(hums.begin(), hums.end(), clip) != hums.end();
        if (repeats)
            EXPECT_LE(std::abs(first - last), step * 1.1f);
        else
            EXPECT_LT(std::abs(last), 0.01f);
    }
}

TEST_F(SoundsTest, HumsDontSwellWhereTheyRepeat) {
    for (const Clip& clip : hums) {
        SCOPED_TRACE(clip->Name());
        int window = clip->Rate() / 4;
        float all = Loudness(*clip, 0, clip->Frames());
        for (int at = 0; at < clip->Frames(); at += window / 2)
            EXPECT_NEAR(Loudness(*clip, at, window), all, 1.2f) << at;
    }
}

TEST_F(SoundsTest, StrokesAreEquallyLoud) {
    for (const Clip& clip : sounds->sweeps)
        EXPECT_NEAR(Loudness(*clip, 0, clip->Frames()), Loudness(*sounds->sweeps[0], 0, clip->Frames()), 1.5f)
            << clip->Name();
}
