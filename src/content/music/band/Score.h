#pragma once
#include "Game.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

/// Music as it is written down. docs/music.md explains the notation.
namespace music {

struct Verse {
    char name;
    std::string_view chords, tune, answer;
};

/// A verse, or some of its bars, and who plays it.
struct Passage {
    char verse;
    int bars; ///< 0 is all, 4 the first four, −4 the last four
    std::string_view who;
    float ride = 0; ///< decibels added to the loudness
};

struct Track {
    std::string name;
    bool lively;
    int beats; ///< per bar
    /// Beats per minute.
    float tempo;
    /// Where the second eighth of a beat falls, and the second sixteenth of an eighth; 0.5 is in the middle.
    float swing, lilt;
    std::string_view key;
    std::vector<Verse> verses;
    std::map<std::string_view, std::string_view> patterns;
    std::vector<Passage> plan;
};

struct Note {
    double at, seconds;
    float pitch;    ///< in semitones; 60 is middle C
    float loudness; ///< 0 to 1: how hard it is played
    float ride = 1; ///< factor for its loudness in the mix
};

struct Beat {
    double at;
    float loudness, ride;
    double barEnds;
};

/// A track ready to be played, before small irregularities make it sound human.
struct Performance {
    std::map<std::string, std::vector<Note>> players;
    std::map<char, std::vector<Beat>> drums;
};

constexpr int Rate = 32000; ///< samples per second

/// Returns a track's length in samples. It is the same on every computer, so that a crew's radios stay in
/// time.
int Length(const Track& track);
/// Throws std::invalid_argument if the notes can't be read.
Performance Read(const Track& track);

} // namespace music
