#include "content/music/band/Band.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

namespace music {
namespace {

float Hertz(float pitch) { return 440 * std::exp2((pitch - 69) / 12); }

// The small irregularities with which a hand plays a note. Each note has its own seed, so they don't depend
// on other notes.
struct Hand {
    Noise noise;
    double late;
    float loudness;

    Hand(const Note& note, const std::string& player)
        : noise(uint32_t(note.at * 1000) * 131 + uint32_t(note.pitch) * 7 + uint32_t(player[0])) {
        constexpr double Early = 0.006;
        noise();
        noise();
        late = double(noise()) * Early;
        loudness = std::clamp(note.loudness * (1 + 0.1f * noise()), 0.1f, 1.0f);
    }
};

size_t PlaceOf(double seconds) { return size_t(std::max(seconds, 0.0) * Rate); }

// Adds one note. `sample(n)` returns its nth sample; when the note ends, it fades to 1/e in `release`
// seconds.
template <class F>
void Sound(Stereo& to, const Note& note, const Hand& hand, float release, float pan, F sample) {
    size_t first = PlaceOf(note.at + hand.late), held = size_t(note.seconds * Rate);
    float left = std::sqrt((1 - pan) / 2) * note.ride, right = std::sqrt((1 + pan) / 2) * note.ride;
    float open = 1, fall = Fall(release);
    for (size_t n = 0; first + n < to.left.size() && open > 0.001f; n++) {
        if (n > held) open *= fall;
        float value = sample(n) * open;
        to.left[first + n] += value * left;
        to.right[first + n] += value * right;
    }
}

void ElectricPiano(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    for (const Note& note : notes) {
        Hand hand(note, player);
        float f = Hertz(note.pitch), v = hand.loudness;
        double turn = double(f) / Rate, tine = turn * (f > 640 ? 7 : 14);
        float bend = (0.5f + 1.3f * v * v) * std::min(1.0f, 400 / f), body = v, strike = 0.2f * v * v;
        float bodyFall = Fall(1.5f * std::sqrt(262 / f)), bendFall = Fall(0.5f), strikeFall = Fall(0.16f);
        Sound(to, note, hand, 0.09f, 0, [&](size_t n) {
            double t = double(n);
            float bent = (bend + 0.15f) / (2 * Pi) * Sine(turn * t);
            float value = 0.9f * body * Sine(turn * t + double(bent)) + strike * Sine(tine * t);
            body *= bodyFall;
            bend *= bendFall;
            strike *= strikeFall * bodyFall;
            return value * std::min(1.0f, float(n) / 40);
        });
    }
    // Adds a chorus effect, and lets the loudness swing from side to side.
    Stereo dry = to;
    auto delayed = [](const std::vector<float>& side, size_t at, float samples) {
        size_t back = size_t(samples) + 1;
        if (at < back) return 0.0f;
        float early = side[at - back], late = side[at - back + 1];
        return early + (late - early) * (float(back) - samples);
    };
    for (size_t i = 0; i < to.left.size(); i++) {
        float sway = Sine(0.55 * double(i) / Rate) * 0.0022f, side = 0.16f * Sine(4.3 * double(i) / Rate);
        to.left[i] = (dry.left[i] + 0.35f * delayed(dry.left, i, (0.009f + sway) * Rate)) * (1 + side);
        to.right[i] = (dry.right[i] + 0.35f * delayed(dry.right, i, (0.011f - sway) * Rate)) * (1 - side);
    }
}

float Swell(size_t n, size_t held, float in, float out) {
    float begun = std::min(float(n) / (in * Rate), 1.0f);
    float left = n <= held ? 1 : std::max(1 - float(n - held) / (out * Rate), 0.0f);
    return begun * begun * (3 - 2 * begun) * left * left;
}

void Pad(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    constexpr int Steps = 2048;
    struct Tables {
        std::vector<float> soft = std::vector<float>(Steps + 1), bright = std::vector<float>(Steps + 1);
    };
    std::map<float, Tables> made;
    for (const Note& note : notes) {
        float f = Hertz(note.pitch);
        auto [found, fresh] = made.try_emplace(note.pitch);
        Tables& tables = found->second;
        for (int h = 1; fresh && float(h) * f < 7000; h++) {
            float soft = 1 / std::pow(float(h), 2.2f), bright = 1 / std::pow(float(h), 1.05f);
            for (int i = 0; i <= Steps; i++) {
                float sine = Sine(double(h) * i / Steps);
                tables.soft[size_t(i)] += soft * sine;
                tables.bright[size_t(i)] += bright * sine;
            }
        }
        Hand hand(note, player);
        size_t first = PlaceOf(note.at), held = size_t(note.seconds * Rate);
        constexpr float In = 0.6f, Out = 1.1f;
        constexpr float Cents[2][3] = {{-9, 0, 7}, {-6, 2, 10}};
        for (int side : {0, 1}) {
            auto& samples = side ? to.right : to.left;
            float places[3], turns[3];
            for (int i = 0; i < 3; i++) {
                places[i] = (hand.noise() + 1) / 2 * Steps;
                turns[i] = f * std::exp2(Cents[side][i] / 1200) / Rate * Steps;
            }
            for (size_t n = 0; first + n < samples.size() && n < held + size_t(Out * Rate); n++) {
                float light = 0.35f + 0.25f * Sine(double(first + n) / Rate / 11), value = 0;
                for (int i = 0; i < 3; i++) {
                    size_t step = size_t(places[i]);
                    float share = places[i] - float(step);
                    float soft = tables.soft[step] + (tables.soft[step + 1] - tables.soft[step]) * share;
                    float bright =
                        tables.bright[step] + (tables.bright[step + 1] - tables.bright[step]) * share;
                    value += soft + (bright - soft) * light;
                    places[i] += turns[i];
                    if (places[i] >= Steps) places[i] -= Steps;
                }
                samples[first + n] += value * Swell(n, held, In, Out) * hand.loudness * note.ride;
            }
        }
    }
}

// Breath through pipes: noise that rings one and two octaves above each note.
void Wind(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    constexpr float In = 1.2f, Out = 1.4f;
    for (const Note& note : notes) {
        Hand hand(note, player);
        float f = Hertz(note.pitch);
        size_t first = PlaceOf(note.at), held = size_t(note.seconds * Rate);
        for (auto* side : {&to.left, &to.right}) {
            Filter low = Filter::BandPass(2 * f, 55), high = Filter::BandPass(4 * f, 45);
            for (size_t n = 0; first + n < side->size() && n < held + size_t(Out * Rate); n++) {
                float air = hand.noise();
                (*side)[first + n] +=
                    (6 * low(air) + 3 * high(air)) * Swell(n, held, In, Out) * hand.loudness * note.ride;
            }
        }
    }
}

void Bass(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    const Note* before = nullptr;
    for (const Note& note : notes) {
        Hand hand(note, player);
        float f = Hertz(note.pitch), v = hand.loudness, from = 1;
        bool slides = before && std::abs(before->pitch - note.pitch) <= 2 &&
                      note.at - before->at - before->seconds < 0.02;
        if (slides) from = Hertz(before->pitch) / f;
        before = &note;
        float slide = Fall(0.006f), body = 1, second = 0.55f, third = 0.3f;
        float bodyFall = Fall(1.4f), secondFall = Fall(0.35f), thirdFall = Fall(0.14f);
        Sound(to, note, hand, 0.03f, 0, [&, turns = 0.0](size_t n) mutable {
            float value = std::tanh(
                1.1f * v * body *
                (Sine(turns) + (0.25f + second) * Sine(2 * turns) + (0.04f + third) * Sine(3 * turns)));
            turns += double(f * from) / Rate;
            from = 1 + (from - 1) * slide;
            body *= bodyFall;
            second *= secondFall;
            third *= thirdFall;
            return value * std::min(1.0f, float(n) / (0.005f * Rate));
        });
    }
}

void Kalimba(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    for (const Note& note : notes) {
        Hand hand(note, player);
        float f = Hertz(note.pitch), v = hand.loudness, e = 1, tongue = 0.34f * v * std::min(1.0f, 500 / f);
        float thumb = 0.5f, fall = Fall(0.5f * std::sqrt(523 / f)), tongueFall = Fall(0.07f),
              thumbFall = Fall(0.012f);
        constexpr float RingsOn = 0.35f;
        Sound(to, note, hand, RingsOn, 0.25f, [&](size_t n) {
            double t = double(n) / Rate, turns = double(f) * t;
            float value = e * (Sine(turns) + 0.14f * e * Sine(2 * turns) + 0.1f * e * Sine(3 * turns) +
                               tongue * Sine(5 * turns + 84 * t) + thumb * Sine(210 * t));
            e *= fall;
            tongue *= tongueFall;
            thumb *= thumbFall;
            return v * value * std::min(1.0f, float(n) / 24);
        });
    }
}

// A plucked string: noise that runs round in a loop and loses its high tones.
void Nylon(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    for (const Note& note : notes) {
        Hand hand(note, player);
        float f = Hertz(note.pitch), period = Rate / f;
        size_t whole = size_t(period - 0.5f), plucked = std::max<size_t>(size_t(0.22f * period), 1);
        float rest = period - 0.5f - float(whole), allPass = (1 - rest) / (1 + rest);
        std::vector<float> loop(whole), smooth(whole);
        for (float& sample : loop) sample = hand.noise();
        for (int round = 0; round < 2; round++) {
            for (size_t i = 0; i < whole; i++)
                smooth[i] = (loop[i] + loop[(i + 1) % whole] + loop[(i + 2) % whole]) / 3;
            loop = smooth;
        }
        for (size_t i = 0; i < whole; i++) loop[i] = smooth[i] - smooth[(i + whole - plucked) % whole];
        float keep = std::pow(0.001f, 1 / (f * 2.6f * std::sqrt(220 / f)));
        float last = 0, passedIn = 0, passedOut = 0;
        size_t at = 0;
        constexpr float RingsOn = 0.12f;
        Sound(to, note, hand, RingsOn, -0.3f, [&](size_t n) {
            float value = loop[at], mean = keep * (value + last) / 2;
            last = value;
            float passed = allPass * (mean - passedOut) + passedIn;
            passedIn = mean;
            passedOut = passed;
            loop[at] = passed;
            at = at + 1 == whole ? 0 : at + 1;
            return value * hand.loudness;
        });
    }
    to.Run(Filter::Bell(210, 0.8f, 5));
    to.Run(Filter::HighShelf(1400, -5)); // softer, as if plucked with the thumb
    to.Run(Filter::LowPass(5800));
}

// Flute and whistle: notes without a rest between them share one breath.
void Pipe(Stereo& to, const std::vector<Note>& notes, const std::string& player, float second, float third,
          float pan) {
    constexpr double Slur = 0.03; // longest gap in one breath, in seconds
    constexpr float In = 0.045f, Out = 0.07f, Glide = 0.022f;
    for (size_t first = 0, next; first < notes.size(); first = next) {
        for (next = first + 1; next < notes.size(); next++) {
            const Note& before = notes[next - 1];
            if (std::abs(notes[next].at - before.at - before.seconds) > Slur) break;
        }
        const Note& end = notes[next - 1];
        Note breath = notes[first];
        breath.seconds = end.at + end.seconds - breath.at - 0.02;
        Hand hand(breath, player);
        size_t now = first, began = 0;
        float pitch = notes[first].pitch, loudness = 0, puff = 1;
        float glide = 1 - Fall(Glide / 3), rise = 1 - Fall(In / 2), puffFall = Fall(0.05f);
        Filter round = Filter::BandPass(2 * Hertz(pitch), 2.5f), hiss = Filter::BandPass(5200, 1);
        Sound(to, breath, hand, Out, pan, [&, turns = 0.0, step = 0.0](size_t n) mutable {
            if (now + 1 < next && double(n) / Rate >= notes[now + 1].at - breath.at) {
                // the tongue separates the notes
                now++;
                began = n;
                puff = 1;
                loudness *= 0.7f;
                Filter tuned = Filter::BandPass(2 * Hertz(notes[now].pitch), 2.5f);
                round.b0 = tuned.b0;
                round.b2 = tuned.b2;
                round.a1 = tuned.a1;
                round.a2 = tuned.a2;
            }
            pitch += (notes[now].pitch - pitch) * glide;
            loudness += (notes[now].loudness - loudness) * rise;
            float held = float(n - began) / Rate, sway = std::clamp((held - 0.3f) / 0.4f, 0.0f, 1.0f);
            float vibrato = 1 + 0.007f * sway * Sine(5.1 * double(n) / Rate);
            if (n % 8 == 0) step = double(Hertz(pitch) * vibrato) / Rate;
            turns += step;
            puff *= puffFall;
            float air = hand.noise() * (0.35f + puff);
            return loudness * (Sine(turns) + second * Sine(2 * turns) + third * Sine(3 * turns) +
                               0.56f * round(air) + 0.1f * hiss(air));
        });
    }
}

void Clavinet(Stereo& to, const std::vector<Note>& notes, const std::string& player) {
    constexpr float Harmonics[] = {1, 0.5f, 0.62f, 0.1f, 0.35f, 0.3f};
    for (const Note& note : notes) {
        Hand hand(note, player);
        double turn = double(Hertz(note.pitch)) / Rate;
        float loud = hand.loudness, fall = Fall(0.22f), open = 1, shuts = Fall(0.07f), first = 0, second = 0;
        Sound(to, note, hand, 0.012f, 0.2f, [&](size_t n) {
            float value = 0;
            for (int h = 0; h < 6; h++) value += Harmonics[h] * Sine(turn * double(n) * (h + 1));
            float pass = std::min(2 * Pi * (700 + 4200 * hand.loudness * open) / Rate, 0.9f);
            first += (value - first) * pass;
            second += (first - second) * pass;
            loud *= fall;
            open *= shuts;
            return second * loud * std::min(1.0f, float(n) / 30);
        });
    }
}

// Adds one stroke, which lasts for `seconds`. `sample(n)` returns its nth sample.
template <class F>
void Stroke(Stereo& to, const Beat& beat, double late, float seconds, float pan, F sample) {
    size_t first = PlaceOf(beat.at + late);
    float left = std::sqrt((1 - pan) / 2) * beat.ride, right = std::sqrt((1 + pan) / 2) * beat.ride;
    for (size_t n = 0; n < size_t(seconds * Rate) && first + n < to.left.size(); n++) {
        float value = sample(n);
        to.left[first + n] += value * left;
        to.right[first + n] += value * right;
    }
}

// Adds filtered noise that rises within `in` seconds and then falls to 1/e in `out` seconds.
void Brush(Stereo& to, const Beat& beat, double late, float pan, Noise& noise, Filter low, Filter high,
           float in, float out, float loudness) {
    Stroke(to, beat, late, in + out * 6, pan, [&](size_t n) {
        float t = float(n) / Rate, shape = t < in ? t / in : std::exp((in - t) / out);
        return high(low(noise())) * shape * loudness * beat.loudness;
    });
}

} // namespace

Stereo Play(const std::string& player, const std::vector<Note>& notes, int length) {
    std::string name = player;
    while (!name.empty() && std::isdigit(name.back())) name.pop_back();
    Stereo played(length);
    float away = name == player ? 1 : -1; // a second player is on the other side
    if (name == "keys")
        ElectricPiano(played, notes, player);
    else if (name == "pad")
        Pad(played, notes, player);
    else if (name == "wind")
        Wind(played, notes, player);
    else if (name == "bass")
        Bass(played, notes, player);
    else if (name == "kalimba")
        Kalimba(played, notes, player);
    else if (name == "nylon")
        Nylon(played, notes, player);
    else if (name == "flute")
        Pipe(played, notes, player, 0.22f, 0.1f, -0.12f);
    else if (name == "whistle")
        Pipe(played, notes, player, 0.03f, 0.015f, 0.1f);
    else if (name == "clav")
        Clavinet(played, notes, player);
    else
        throw std::invalid_argument("Nobody plays " + player);
    if (away < 0) std::swap(played.left, played.right);
    return played;
}

void Drum(char thing, const std::vector<Beat>& beats, Stereo& to) {
    for (const Beat& beat : beats) {
        Noise noise(uint32_t(beat.at * 1000) * 31 + uint32_t(thing));
        noise();
        noise();
        double late = double(noise()) * 0.003;
        float v = beat.loudness * (1 + 0.08f * noise());
        auto brush = [&](float pan, Filter low, Filter high, float in, float out, float loudness) {
            Brush(to, beat, late, pan, noise, low, high, in, out, loudness);
        };
        auto ring = [&](std::initializer_list<float> tones, float fall, float pan, float loudness) {
            for (float hertz : tones) {
                Stroke(to, beat, late, fall * 7, pan, [&](size_t n) {
                    return v * loudness * std::exp(-float(n) / (fall * Rate)) *
                           Sine(double(hertz) * double(n) / Rate);
                });
                fall *= 0.7f;
            }
        };
        switch (thing) {
        case 'k': // kick
            Stroke(to, beat, late, 0.9f, 0, [&, turns = 0.0](size_t n) mutable {
                float t = float(n) / Rate;
                turns += double(50 + 65 * std::exp(-t / 0.03f)) / Rate;
                return v * std::exp(-t / 0.13f) * Sine(turns) * std::min(1.0f, float(n) / 30);
            });
            break;
        case 's': // slap on a box
            late += 0.006;
            ring({185}, 0.05f, 0.05f, 0.8f);
            brush(0.05f, Filter::HighPass(900), Filter::LowPass(7500), 0.001f, 0.08f, 0.55f);
            break;
        case 'w': // sweep of a broom
            brush(-0.2f, Filter::BandPass(3300, 0.8f), Filter::HighPass(600), 0.16f, 0.09f, 0.7f);
            break;
        case 'r': // rim
            ring({820, 1730}, 0.022f, -0.3f, 0.6f);
            break;
        case 'h': // hat
            brush(0.3f, Filter::HighPass(6500), Filter::HighPass(5000), 0.001f, 0.04f, 0.5f);
            break;
        case 'z': // shaker
            brush(-0.35f, Filter::BandPass(6800, 0.9f), Filter::HighPass(3000), 0.022f, 0.022f, 0.6f);
            break;
        case 'c': // clap of a few hands
            for (double hand : {0.0, 0.011, 0.021})
                Brush(to, beat, late + hand, hand > 0 ? 0.25f : -0.25f, noise, Filter::BandPass(1500, 0.9f),
                      Filter::HighPass(700), 0.001f, hand > 0.02 ? 0.07f : 0.008f, 0.8f);
            break;
        case 't': // bucket
            ring({196, 331, 517, 842}, 0.07f, -0.25f, 0.5f);
            break;
        case 'u': { // breath that swells to the bar's end
            float seconds = std::max(float(beat.barEnds - beat.at), 0.1f);
            brush(0, Filter::BandPass(4200, 0.6f), Filter::HighPass(1200), seconds, 0.03f, 0.5f);
            break;
        }
        case 'y': // cymbal
            brush(0.1f, Filter::HighPass(4000), Filter::LowPass(11000), 0.002f, 0.75f, 0.35f);
            break;
        default:
            throw std::invalid_argument(std::string("The drummer has no ") + thing);
        }
    }
}

} // namespace music
