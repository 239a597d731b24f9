#include "content/music/band/Score.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <stdexcept>
#include <utility>

namespace music {
namespace {

using Texts = std::vector<std::string_view>;

constexpr double RingOut = 4; // seconds for which a track goes on after its last bar
// In beats: a note that begins this shortly before a chord, and lasts into it, already belongs to the chord.
constexpr double Anticipation = 0.5;

[[noreturn]] void Fail(std::string_view word) {
    throw std::invalid_argument("This can't be played: " + std::string(word));
}

Texts Split(std::string_view text, char at) {
    Texts parts;
    for (size_t start = 0; start <= text.size();) {
        size_t end = std::min(text.find(at, start), text.size());
        parts.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return parts;
}

Texts Words(std::string_view text) {
    Texts words = Split(text, ' ');
    std::erase(words, "");
    return words;
}

const Verse& FindVerse(const Track& track, char name) {
    for (const Verse& verse : track.verses)
        if (verse.name == name) return verse;
    Fail({&name, 1});
}

// Returns the bars of one line of a verse; "=A4" stands for the first four of verse A.
Texts Bars(const Track& track, std::string_view Verse::*line, const Verse& verse) {
    std::string_view text = verse.*line;
    Texts bars;
    if (text.starts_with('=')) {
        size_t blank = std::min(text.find(' '), text.size());
        bars = Bars(track, line, FindVerse(track, text[1]));
        bars.resize(size_t(std::stoi(std::string(text.substr(2, blank - 2)))));
        text.remove_prefix(blank);
    }
    for (std::string_view bar : Split(text, '|')) bars.push_back(bar);
    return bars;
}

// Takes a letter and its sharp or flat from the word, and returns its semitones above C.
int TakeLetter(std::string_view& word) {
    constexpr int Letters[] = {9, 11, 0, 2, 4, 5, 7}; // from A
    int letter = word.empty() ? -1 : (word[0] | 32) - 'a';
    if (letter < 0 || letter > 6) Fail(word);
    int semitones = Letters[letter];
    word.remove_prefix(1);
    if (word.starts_with('#')) {
        semitones++;
        word.remove_prefix(1);
    } else if (word.starts_with('b')) {
        semitones--;
        word.remove_prefix(1);
    }
    return (semitones + 12) % 12;
}

float TakeLoudness(std::string_view& word) {
    float loudness = word.ends_with('?') ? 0.45f : word.ends_with('!') ? 1 : 0.7f;
    if (word.ends_with('?') || word.ends_with('!')) word.remove_suffix(1);
    return loudness;
}

struct Quality {
    std::string_view name;
    std::array<int, 4> tones;  // semitones above the root, for chords
    int third, fifth, seventh; // semitones above the root, for the bass
};
constexpr Quality Qualities[] = {
    {"69", {4, 7, 9, 14}, 4, 7, 9},  {"maj7", {4, 7, 11, 14}, 4, 7, 11}, {"maj9", {4, 7, 11, 14}, 4, 7, 11},
    {"m7", {0, 3, 7, 10}, 3, 7, 10}, {"m9", {3, 7, 10, 14}, 3, 7, 10},   {"7", {0, 4, 7, 10}, 4, 7, 10},
    {"9", {4, 7, 10, 14}, 4, 7, 10}, {"13", {4, 9, 10, 14}, 4, 7, 10},   {"9sus", {5, 7, 10, 14}, 5, 7, 10},
    {"m6", {0, 3, 7, 9}, 3, 7, 9},   {"7b9", {4, 7, 10, 13}, 4, 7, 10},  {"dim7", {0, 3, 6, 9}, 3, 6, 9},
};

struct Chord {
    double at; // beats from the track's beginning
    int root, bass;
    const Quality* quality;
    std::array<int, 4> voicing; // pitches, from the lowest up
    int bassPitch;

    bool Has(int pitch) const {
        int above = (pitch - root + 120) % 12;
        return above == 0 || std::any_of(quality->tones.begin(), quality->tones.end(),
                                         [&](int tone) { return tone % 12 == above; });
    }
};

Chord ReadChord(std::string_view word) {
    Texts halves = Split(word, '/');
    std::string_view name = halves[0];
    Chord chord{};
    chord.root = chord.bass = TakeLetter(name);
    if (halves.size() > 1) chord.bass = TakeLetter(halves[1]);
    for (const Quality& quality : Qualities)
        if (quality.name == name) chord.quality = &quality;
    if (!chord.quality) Fail(word);
    return chord;
}

// Chooses the chord's pitches from the middle of the keyboard, so that the hand moves little and, if
// possible, low notes aren't so close together that they sound muddy.
void Voice(Chord& chord, const std::array<int, 4>& before) {
    constexpr int Lowest = 51, Highest = 68, Muddy = 55;
    int best = 1000;
    for (int choice = 0; choice < 16; choice++) {
        std::array<int, 4> voicing;
        for (int i = 0; i < 4; i++) {
            int tone = (chord.root + chord.quality->tones[i]) % 12;
            voicing[i] = Lowest + (tone - Lowest % 12 + 12) % 12 + (choice >> i & 1) * 12;
        }
        std::sort(voicing.begin(), voicing.end());
        int cost = voicing[3] > Highest ? 200 : 0;
        if (voicing[3] - voicing[2] == 1) cost += 100;
        for (int i = 0; i < 3; i++)
            if (voicing[i] < Muddy && voicing[i + 1] - voicing[i] < 3) cost += 100;
        for (int i = 0; i < 4; i++) cost += std::abs(voicing[i] - before[i]);
        if (cost < best) {
            best = cost;
            chord.voicing = voicing;
        }
    }
}

int NearestBass(int note, int before) {
    constexpr int Lowest = 29, Highest = 47; // F1 to B2
    int low = Lowest + (note - Lowest % 12 + 12) % 12, high = low + 12;
    return high <= Highest && std::abs(high - before) < std::abs(low - before) ? high : low;
}

class Reader {
public:
    explicit Reader(const Track& track) : track(track) {}

    Performance Read() {
        ReadChords();
        double at = 0;
        for (const Passage& passage : track.plan) {
            auto [first, count] = BarsOf(passage);
            for (std::string_view player : Words(passage.who)) ReadPlayer(passage, player, at, first, count);
            at += count * track.beats;
        }
        constexpr double RingsOn = 1.5; // seconds by which the last notes of a track are longer
        for (auto& [player, notes] : read.players)
            for (Note& note : notes)
                if (note.at + note.seconds > Seconds(at) - 0.02) note.seconds += RingsOn;
        return std::move(read);
    }

    struct Range {
        int first, count;
    };
    Range BarsOf(const Passage& passage) const {
        int all = int(Bars(track, &Verse::chords, FindVerse(track, passage.verse)).size());
        int count = passage.bars ? std::abs(passage.bars) : all;
        return {passage.bars < 0 ? all - count : 0, count};
    }

private:
    double Seconds(double beats) const {
        auto bend = [](double place, double middle) {
            return place < 0.5 ? place * 2 * middle : middle + (place * 2 - 1) * (1 - middle);
        };
        double beat = std::floor(beats + 1e-9), eighths = std::max(beats - beat, 0.0) * 2;
        double eighth = std::floor(eighths + 1e-9);
        double place = (eighth + bend(eighths - eighth, double(track.lilt))) / 2;
        return (beat + bend(place, double(track.swing))) * 60 / double(track.tempo);
    }

    void ReadChords() {
        std::array<int, 4> voicing{53, 57, 60, 64};
        int bass = 38;
        double at = 0;
        for (const Passage& passage : track.plan) {
            Texts bars = Bars(track, &Verse::chords, FindVerse(track, passage.verse));
            auto [first, count] = BarsOf(passage);
            for (int bar = first; bar < first + count; bar++, at += track.beats) {
                Texts words = Words(bars[size_t(bar)]);
                for (size_t i = 0; i < words.size(); i++) {
                    if (words[i] == "%") continue;
                    Chord chord = ReadChord(words[i]);
                    chord.at = at + double(i) * track.beats / double(words.size());
                    Voice(chord, voicing);
                    voicing = chord.voicing;
                    bass = chord.bassPitch = NearestBass(chord.bass, bass);
                    chords.push_back(chord);
                }
            }
        }
    }

    size_t ChordAt(double beat) const {
        size_t i = chords.size() - 1;
        while (i > 0 && chords[i].at > beat + 1e-6) i--;
        return i;
    }

    std::string_view Pattern(std::string_view name) const {
        static const std::map<std::string_view, std::string_view> Shared = {
            {"pad", "x"},
            {"wind", "x"},
            {"hold", "x - - -"},
            {"root", "1 - - -"},
            {"end", "k x............... y x..............."},
            {"fill", "k X.....x...x.....|X.....x.X.......|X...x...X..x.... "
                     "s ....x..o..x.xoxx|....X..o....o...|....x.x...oxoxox "
                     "t ................|..........x.x.x.|................ "
                     "h x.o.x.o.x.......|x.o.x.o.x.......|x.o.x........... u ........x......."}};
        if (auto own = track.patterns.find(name); own != track.patterns.end()) return own->second;
        if (auto shared = Shared.find(name); shared != Shared.end()) return shared->second;
        Fail(name);
    }

    struct Player {
        std::string name;
        std::string_view line;
        float loudness = 1, ride = 1;
        int octave = 0;
    };

    void ReadPlayer(const Passage& passage, std::string_view word, double at, int first, int count) {
        Player player;
        for (; word.ends_with('+') || word.ends_with('-') || word.ends_with('<'); word.remove_suffix(1)) {
            if (word.back() == '<')
                player.loudness = 0.7f;
            else
                player.octave += word.back() == '+' ? 12 : -12;
        }
        size_t colon = std::min(word.find(':'), word.size());
        player.name = word.substr(0, colon);
        player.line = colon < word.size() ? word.substr(colon + 1) : word;
        player.ride = std::pow(10.0f, passage.ride / 20);

        const Verse& verse = FindVerse(track, passage.verse);
        bool last = &passage == &track.plan.back();
        if (player.name == "drums") {
            size_t number = size_t(&passage - track.plan.data());
            if (number > 0 && player.line == "drums") Cymbal(player, at);
            return ReadDrums(player, at, count, last, number);
        }
        if (player.line == "tune" || player.line == "answer") {
            Texts bars = Bars(track, player.line == "tune" ? &Verse::tune : &Verse::answer, verse);
            bars.resize(size_t(first + count));
            return ReadTune(player, at, {bars.begin() + first, bars.end()});
        }
        ReadPattern(player, at, count);
    }

    // Calls `hit(word, beat, beats)` for each note, which is held for as long as "-" follows.
    template <class F> void Hits(double at, const Texts& bars, F hit) const {
        std::string_view held;
        double start = 0;
        auto end = [&](double now) {
            if (!held.empty()) hit(held, start, now - start);
            held = {};
        };
        for (std::string_view bar : bars) {
            Texts words = Words(bar);
            if (words.empty()) end(at);
            for (size_t i = 0; i < words.size(); i++) {
                if (words[i] == "-") continue;
                double now = at + double(i) * track.beats / double(words.size());
                end(now);
                if (words[i] != ".") {
                    held = words[i];
                    start = now;
                }
            }
            at += track.beats;
        }
        end(at);
    }

    void Add(const Player& player, double beat, double beats, float pitch, float loudness, double late = 0) {
        double at = Seconds(beat);
        read.players[player.name].push_back({at + late, Seconds(beat + beats) - at,
                                             pitch + float(player.octave), loudness * player.loudness,
                                             player.ride});
    }

    void ReadTune(const Player& player, double at, const Texts& bars) {
        constexpr double Late = 0.008;
        Hits(at, bars, [&](std::string_view word, double beat, double beats) {
            float loudness = TakeLoudness(word);
            int pitch = 60 + TakeLetter(word);
            for (char mark : word) {
                if (mark != '\'' && mark != ',') Fail(word);
                pitch += mark == '\'' ? 12 : -12;
            }
            Add(player, beat, beats, float(pitch), loudness, Late);
        });
    }

    void ReadPattern(const Player& player, double at, int count) {
        Texts pattern = Split(Pattern(player.line), '|'), bars;
        for (int bar = 0; bar < count; bar++) bars.push_back(pattern[size_t(bar) % pattern.size()]);
        bool bass = player.name == "bass";
        size_t lastChord = chords.size();
        Hits(at, bars, [&](std::string_view word, double beat, double beats) {
            float loudness = TakeLoudness(word);
            size_t chord = ChordAt(beat);
            for (double end = beat + beats; beat < end - 1e-6;) {
                double until = end;
                for (; chord + 1 < chords.size() && chords[chord + 1].at < end - 1e-6; chord++) {
                    if (chords[chord + 1].at > beat + Anticipation + 1e-6) {
                        until = chords[chord + 1].at;
                        break;
                    }
                }
                if (bass) {
                    bool fresh = chord != std::exchange(lastChord, chord);
                    Add(player, beat, until - beat,
                        float(fresh ? chords[chord].bassPitch : BassTone(word, chord)), loudness);
                } else {
                    Strike(player, word, chords[chord], beat, until - beat, loudness);
                }
                beat = until;
            }
        });
    }

    void Strike(const Player& player, std::string_view word, const Chord& chord, double beat, double beats,
                float loudness) {
        constexpr double Strum = 0.009;
        int first = word == "y" ? 2 : 0, last = 3;
        if (word[0] >= '1' && word[0] <= '4')
            first = last = word[0] - '1';
        else if (word != "x" && word != "y")
            Fail(word);
        bool slow = player.line == "pad" || player.line == "wind";
        for (int i = first; i <= last; i++)
            Add(player, beat, beats, float(chord.voicing[i]), loudness, slow ? 0 : Strum * (i - first));
    }

    int BassTone(std::string_view word, size_t at) const {
        const Chord& chord = chords[at];
        int root = chord.bassPitch, next = chords[std::min(at + 1, chords.size() - 1)].bassPitch;
        constexpr int HighestRoot = 41, Highest = 50; // F2, D3
        auto above = [&](int tone) { return root + tone > Highest ? root + tone - 12 : root + tone; };
        switch (word[0]) {
        case '1':
            return root;
        case '3':
            return above(chord.quality->third);
        case '5':
            return above(chord.quality->fifth);
        case '7':
            return above(chord.quality->seventh);
        case '8':
            return root > HighestRoot ? root - 12 : root + 12;
        case '<':
            return next - 1;
        case '~':
            return Neighbour(next, chord);
        }
        Fail(word);
    }

    // A note that leads to the next root: a tone of the chord or of the key, or the semitone below.
    int Neighbour(int root, const Chord& chord) const {
        for (int pitch : {root + 1, root + 2, root - 1, root - 2})
            if (chord.Has(pitch)) return pitch;
        std::string_view name = track.key;
        int key = TakeLetter(name);
        for (int pitch : {root + 1, root + 2}) {
            int step = (pitch - key + 120) % 12;
            if (0b101010110101 >> step & 1) return pitch; // the major scale
        }
        return root - 1;
    }

    // Adds the cymbal that begins a passage with full drums. The first passage of a track has none.
    void Cymbal(const Player& player, double at) {
        read.drums['y'].push_back(
            {Seconds(at), track.lively ? 0.6f : 0.3f, player.ride, Seconds(at + track.beats)});
    }

    void ReadDrums(const Player& player, double at, int count, bool last, size_t number) {
        Texts pattern = Words(Pattern(player.line)), fill = Words(Pattern("fill"));
        for (int bar = 0; bar < count; bar++, at += track.beats) {
            bool fills = bar == count - 1 && !last;
            const Texts& lines = fills ? fill : pattern;
            for (size_t i = 0; i + 1 < lines.size(); i += 2) {
                Texts bars = Split(lines[i + 1], '|');
                std::string_view steps =
                    bars[(fills ? number : size_t(bar)) % bars.size()].substr(0, size_t(track.beats) * 4);
                for (size_t step = 0; step < steps.size(); step++) {
                    char hit = steps[step];
                    float loudness = hit == 'X' ? 1 : hit == 'x' ? 0.7f : hit == 'o' ? 0.33f : 0;
                    if (loudness <= 0) continue;
                    read.drums[lines[i][0]].push_back({Seconds(at + double(step) / 4),
                                                       loudness * player.loudness, player.ride,
                                                       Seconds(at + track.beats)});
                }
            }
        }
    }

    const Track& track;
    std::vector<Chord> chords;
    Performance read;
};

} // namespace

int Length(const Track& track) {
    int bars = 0;
    for (const Passage& passage : track.plan) bars += Reader(track).BarsOf(passage).count;
    return int(std::lround((bars * track.beats * 60 / double(track.tempo) + RingOut) * Rate));
}

Performance Read(const Track& track) { return Reader(track).Read(); }

} // namespace music
