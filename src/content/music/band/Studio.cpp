#include "content/music/band/Studio.h"
#include "content/music/band/Band.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace music {
namespace {

// How each musician is mixed. The loudness of each part is measured and then set, so that a change to an
// instrument doesn't upset the mix.
struct Place {
    std::string_view player;
    float calm, lively;     // decibels relative to −20 LUFS, in calm and in lively tracks
    float lowest;           // hertz; anything lower is removed
    float room, echo, duck; // shares sent to the reverb and the echo; share that a kick removes
};
constexpr Place Places[] = {
    {"keys", -4, -5, 90, 0.16f, 0, 0.2f},
    {"pad", -9, -9, 110, 0.25f, 0, 0.3f},
    {"wind", -12, -12, 110, 0.3f, 0, 0},
    {"bass", -3, -2, 30, 0, 0, 0.3f},
    {"kalimba", -2, -4, 180, 0.28f, 0.15f, 0},
    {"flute", -2, -2, 180, 0.3f, 0.15f, 0},
    {"whistle", -1.5f, -1.5f, 180, 0.3f, 0.15f, 0},
    {"nylon", -5, -4, 100, 0.22f, 0.08f, 0},
    {"clav", -7, -7, 120, 0.16f, 0, 0},
};
// The parts' decibels are relative to `Base`, in LUFS. `SecondPlayer` is added for a second musician with the
// same instrument.
constexpr float Base = -20, SecondPlayer = -6;
// Decibels relative to `Base`
constexpr float CalmKick = -6, LivelyKick = -4, CalmDrums = -9, LivelyDrums = -6.5f;
// Shares sent to the reverb
constexpr float DrumsInRoom = 0.35f, KickInRoom = 0.05f;
// Loudness of the finished track in LUFS; its highest peak, as a share of full scale
constexpr float Master = -13, Limit = 0.89f;

// Returns how strongly the kick drum makes the other instruments quieter, 0 to 1 for each sample.
std::vector<float> Press(const std::vector<Beat>& kicks, int length) {
    std::vector<float> press(size_t(length), 0.0f);
    float fall = Fall(0.11f), in = 1 - Fall(0.003f), wanted = 0, now = 0;
    size_t next = 0;
    for (size_t i = 0; i < press.size(); i++) {
        while (next < kicks.size() && size_t(kicks[next].at * Rate) <= i)
            wanted = std::max(wanted, kicks[next++].loudness);
        wanted *= fall;
        now += (wanted - now) * in;
        press[i] = now;
    }
    return press;
}

struct Delay {
    std::vector<float> samples;
    size_t at = 0;
    explicit Delay(size_t length) : samples(length) {}
    float Read() const { return samples[at]; }
    void Write(float value) {
        samples[at] = value;
        at = at + 1 == samples.size() ? 0 : at + 1;
    }
};

// Returns the reverb of a hall, as loud as the sound that is sent into it.
Stereo Room(const Stereo& sent) {
    constexpr float Seconds = 2.3f; // until the reverb has fallen to a thousandth
    constexpr std::array<size_t, 8> Lengths{1103, 1289, 1433, 1601, 1787, 1949, 2131, 2311};
    std::vector<Delay> lines, diffusers;
    std::array<float, 8> keep;
    for (size_t i = 0; i < 8; i++) {
        lines.emplace_back(Lengths[i]);
        keep[i] = std::pow(0.001f, float(Lengths[i]) / (Seconds * Rate));
    }
    for (size_t length : {142, 107, 379, 277}) diffusers.emplace_back(length);
    Delay before(Rate / 50);
    Filter low = Filter::HighPass(220), high = Filter::LowPass(6000);
    std::array<float, 8> dull{};

    Stereo room(sent.Length());
    double loudIn = 0, loudOut = 0;
    for (size_t i = 0; i < sent.left.size(); i++) {
        float in = (sent.left[i] + sent.right[i]) / 2, wave = before.Read();
        before.Write(high(low(in)));
        for (Delay& diffuser : diffusers) {
            float held = diffuser.Read(), fed = wave - 0.6f * held;
            diffuser.Write(fed);
            wave = held + 0.6f * fed;
        }
        std::array<float, 8> ends;
        float sum = 0;
        for (size_t line = 0; line < 8; line++) {
            dull[line] += (lines[line].Read() - dull[line]) * 0.7f;
            ends[line] = dull[line] * keep[line];
            sum += ends[line];
        }
        for (size_t line = 0; line < 8; line++) lines[line].Write(wave + ends[line] - sum / 4);
        room.left[i] = ends[0] - ends[2] + ends[4] - ends[6];
        room.right[i] = ends[1] - ends[3] + ends[5] - ends[7];
        loudIn += double(sent.left[i] * sent.left[i] + sent.right[i] * sent.right[i]);
        loudOut += double(room.left[i] * room.left[i] + room.right[i] * room.right[i]);
    }
    room.Scale(float(std::sqrt(loudIn / (loudOut + 1e-9))));
    return room;
}

// Adds echoes that alternate between left and right, each `seconds` after the one before.
void Echo(const Stereo& sent, float seconds, Stereo& to) {
    Delay left(size_t(seconds * Rate)), right(size_t(seconds * Rate));
    Filter dull = Filter::LowPass(3200), thin = Filter::HighPass(300);
    for (size_t i = 0; i < sent.left.size(); i++) {
        float first = left.Read(), second = right.Read();
        left.Write(thin(dull((sent.left[i] + sent.right[i]) / 2)) + second * 0.4f);
        right.Write(first);
        to.left[i] += first;
        to.right[i] += second * 0.8f;
    }
}

// Turns loud moments down: reacts quickly, recovers slowly.
void Compress(Stereo& mix) {
    constexpr float Threshold = 0.178f; // −15 dB
    float in = 1 - Fall(0.02f), out = 1 - Fall(0.25f), level = 0;
    for (size_t i = 0; i < mix.left.size(); i++) {
        float loud = std::max(std::abs(mix.left[i]), std::abs(mix.right[i]));
        level += (loud - level) * (loud > level ? in : out);
        float gain = level > Threshold ? std::sqrt(Threshold / level) : 1; // a ratio of 2:1
        mix.left[i] *= gain;
        mix.right[i] *= gain;
    }
}

void Widen(Stereo& mix) {
    Filter low = Filter::HighPass(160);
    for (size_t i = 0; i < mix.left.size(); i++) {
        float middle = (mix.left[i] + mix.right[i]) / 2, side = 1.7f * low((mix.left[i] - mix.right[i]) / 2);
        mix.left[i] = middle + side;
        mix.right[i] = middle - side;
    }
}

// Turns the mix down just before a loud moment, so that no peak exceeds the limit.
void LimitPeaks(Stereo& mix) {
    constexpr size_t Ahead = Rate / 250;
    std::vector<float> gains(mix.left.size() + Ahead, 1);
    for (size_t i = 0; i < mix.left.size(); i++) {
        float loud = std::max(std::abs(mix.left[i]), std::abs(mix.right[i]));
        if (loud > Limit) gains[i] = Limit / loud;
    }
    float gain = 1, back = 1 - Fall(0.12f);
    for (size_t i = 0; i < mix.left.size(); i++) {
        float wanted = 1;
        for (size_t ahead = 0; ahead <= Ahead; ahead++) {
            // The nearer a peak is, the more it counts.
            float share = 1 - float(ahead) / Ahead, peak = gains[i + ahead];
            if (peak < 1) wanted = std::min(wanted, 1 + (peak - 1) * share);
        }
        gain = std::min(wanted, gain + (1 - gain) * back);
        mix.left[i] = std::clamp(mix.left[i] * gain, -Limit, Limit);
        mix.right[i] = std::clamp(mix.right[i] * gain, -Limit, Limit);
    }
}

void Finish(Stereo& mix) {
    mix.Run(Filter::HighPass(28));
    mix.Run(Filter::Bell(580, 0.8f, -4));
    mix.Run(Filter::Bell(1800, 0.6f, 4));
    mix.Run(Filter::HighShelf(6500, -3));
    // Frequencies near half the sampling rate would cause false tones when the game resamples the track to a
    // higher rate.
    mix.Run(Filter::LowPass(12000));
    Widen(mix);
    mix.Scale(FromDecibels(-16 - Loudness(mix)));
    Compress(mix);
    float rest = std::tanh(0.06f);
    for (auto* side : {&mix.left, &mix.right})
        for (float& sample : *side) sample = std::tanh(1.5f * sample + 0.06f) - rest;
    mix.Scale(FromDecibels(Master - Loudness(mix)));
    LimitPeaks(mix);
    for (size_t n = 0; n < Rate; n++) { // the last second fades
        size_t at = mix.left.size() - 1 - n;
        float open = float(n) / Rate;
        mix.left[at] *= open;
        mix.right[at] *= open;
    }
}

} // namespace

Stereo Record(const Track& track) {
    Performance notes = Read(track);
    int length = Length(track);
    Stereo mix(length), room(length), echo(length);
    auto loudness = [](const Stereo& part, float wanted) { return FromDecibels(wanted - Loudness(part)); };

    std::vector<float> press = Press(notes.drums['k'], length);
    Stereo kick(length), drums(length);
    for (auto& [thing, beats] : notes.drums) Drum(thing, beats, thing == 'k' ? kick : drums);
    float loud = loudness(kick, Base + (track.lively ? LivelyKick : CalmKick));
    mix.Add(kick, loud);
    room.Add(kick, loud * KickInRoom);
    loud = loudness(drums, Base + (track.lively ? LivelyDrums : CalmDrums));
    mix.Add(drums, loud);
    room.Add(drums, loud * DrumsInRoom);

    for (auto& [player, played] : notes.players) {
        std::stable_sort(played.begin(), played.end(), [](auto& a, auto& b) { return a.at < b.at; });
        const Place* place =
            std::find_if(std::begin(Places), std::end(Places),
                         [&player = player](auto& one) { return player.starts_with(one.player); });
        if (place == std::end(Places)) throw std::invalid_argument("Nobody plays " + player);
        Stereo part = Play(player, played, length);
        part.Run(Filter::HighPass(place->lowest));
        float wanted = Base + (track.lively ? place->lively : place->calm);
        if (player != place->player) wanted += SecondPlayer;
        part.Scale(loudness(part, wanted));
        for (size_t i = 0; place->duck > 0 && i < press.size(); i++) {
            part.left[i] *= 1 - place->duck * press[i];
            part.right[i] *= 1 - place->duck * press[i];
        }
        mix.Add(part, 1);
        room.Add(part, place->room);
        echo.Add(part, place->echo);
    }
    // The echoes are ¾ of a beat apart.
    Echo(echo, 45 / track.tempo, mix);
    mix.Add(Room(room), 1);
    Finish(mix);
    return mix;
}

} // namespace music
