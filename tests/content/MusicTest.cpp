#include "content/music/Music.h"
#include "TestMoon.h"
#include "content/music/band/Score.h"
#include "services/audio/VaelRadioCatalog.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <stdexcept>

namespace {

music::Track Short(std::string_view chords, std::string_view tune, std::string_view bass,
                   float swing = 0.5f) {
    return {"short",
            false,
            4,
            60,
            swing,
            0.5f,
            "C",
            {{'A', chords, tune, ""}},
            {{"bass", bass}, {"keys", "x - . x"}},
            {{'A', 0, "keys bass flute:tune"}}};
}

} // namespace

TEST(Music, ReadsNotesAsTheyAreWritten) {
    music::Performance read = music::Read(Short("C69 | G9", "c' - . bb! | - d#, . .", "1 5 8 <"));
    auto& tune = read.players["flute"];
    ASSERT_EQ(tune.size(), 3u);
    EXPECT_EQ(tune[0].pitch, 72);
    EXPECT_NEAR(tune[0].seconds, 2, 0.01);
    EXPECT_EQ(tune[1].pitch, 70);
    EXPECT_EQ(tune[1].loudness, 1);
    EXPECT_NEAR(tune[1].at, 3, 0.01);
    EXPECT_NEAR(tune[1].seconds, 2, 0.01); // held across the bar line
    EXPECT_EQ(tune[2].pitch, 51);

    auto& bass = read.players["bass"]; // root, fifth, octave, then a semitone below the next root
    ASSERT_EQ(bass.size(), 8u);
    EXPECT_EQ(int(bass[0].pitch) % 12, 0);
    EXPECT_EQ(bass[1].pitch - bass[0].pitch, 7);
    EXPECT_EQ(bass[2].pitch - bass[0].pitch, 12);
    EXPECT_EQ(bass[4].pitch - bass[3].pitch, 1);
    EXPECT_EQ(read.players["keys"].size(), 16u);

    EXPECT_NEAR(music::Read(Short("C69", "c d e f g a b c'", "1", 0.6f)).players["flute"][1].at, 0.608,
                0.001);
    EXPECT_THROW(music::Read(Short("Cx", "", "1")), std::invalid_argument);
    EXPECT_THROW(music::Read(Short("C69", "h", "1")), std::invalid_argument);
}

TEST(Music, AllTracksCanBePlayedAndLastAsLongAsTheRadioThinks) {
    TestMoon::StartGame();
    for (const VaelRadioTrack& track : VaelRadioCatalog::Tracks()) {
        SCOPED_TRACE(track.id);
        const music::Track& notes = music::Find(track.id);
        EXPECT_GT(track.length, 85);
        EXPECT_LT(track.length, 125);
        EXPECT_EQ(track.length, float(music::Length(notes)) / music::Rate);
        EXPECT_GE(music::Read(notes).players.size(), 4u);
    }
}

// Two instruments may be a semitone apart in passing, but if they stay so for a whole beat, it sounds like a
// mistake.
TEST(Music, NobodyRubsAgainstATuneForABeat) {
    TestMoon::StartGame();
    for (const VaelRadioTrack& track : VaelRadioCatalog::Tracks()) {
        const music::Track& written = music::Find(track.id);
        music::Performance read = music::Read(written);
        double beat = 60 / double(written.tempo);
        auto harmony = [](const std::string& player) { return player == "keys" || player == "pad"; };
        for (auto& [player, notes] : read.players) {
            for (auto& [other, others] : read.players) {
                // The wind plays all tones of the chord at once, so it may be a semitone away from the tune.
                if (player == "wind" || other == "wind" || player >= other) continue;
                if (harmony(player) && harmony(other)) continue;
                for (const music::Note& a : notes)
                    for (const music::Note& b : others) {
                        double together = std::min(a.at + a.seconds, b.at + b.seconds) - std::max(a.at, b.at);
                        if (std::abs(a.pitch - b.pitch) == 1)
                            EXPECT_LT(together, 0.9 * beat)
                                << track.id << ": " << player << " and " << other << " at " << a.at << " s";
                    }
            }
        }
    }
}
