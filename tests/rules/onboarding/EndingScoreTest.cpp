#include "rules/onboarding/EndingScore.h"
#include "rules/onboarding/EndingTimes.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

/// Returns the loudest sample between two times in seconds, or −1 if a sample is out of range.
float Peak(const std::vector<float>& samples, float from, float to) {
    float peak = 0;
    for (size_t i = 2 * size_t(from * EndingScore::Rate); i < 2 * size_t(to * EndingScore::Rate); i++) {
        if (!(std::abs(samples[i]) <= 1)) return -1;
        peak = std::max(peak, std::abs(samples[i]));
    }
    return peak;
}

} // namespace

TEST(EndingScore, FollowsThePicturesAndEndsInSilence) {
    std::vector<float> score = EndingScore::Make();
    ASSERT_EQ(score.size(), 2u * 1'137'780);
    struct {
        float from, to, least, most;
    } parts[] = {
        {0, 0.15f, 0, 0},
        {1, 4, 0.05f, 0.6f},                                           // the camera flies away from the moon
        {EndingTimes::BeamAt, 8.4f, 0.2f, 0.95f},                      // the moon's light becomes a beam
        {EndingTimes::BlastAt - 0.1f, EndingTimes::BlastAt, 0, 0.01f}, // a short silence
        {EndingTimes::BlastAt, 16.6f, 0.6f, 1},
        {EndingTimes::TingAt, 22, 0.05f, 0.6f},
        {25.1f, EndingScore::Seconds, 0, 0},
    };
    for (auto& part : parts) {
        float peak = Peak(score, part.from, part.to);
        EXPECT_GE(peak, part.least) << part.from;
        EXPECT_LE(peak, part.most) << part.from;
    }
}
