#include "content/sounds/GameSounds.h"
#include "content/music/Music.h"
#include "content/sounds/HallSounds.h"
#include "content/sounds/MachineSounds.h"
#include "content/sounds/Sound.h"
#include "content/sounds/VehicleSounds.h"
#include "engine/resources/Resources.h"
#include "services/audio/VaelAudioLibrary.h"

// There is no air outside: everything comes through the boots, the gloves and the suit. So the sounds of the
// ground are soft and low, with little above 5,000 hertz; those of the interface sound in the helmet, clear
// and close.

namespace {

// A boot in dust: its weight, the crunch under the heel, then under the toes.
Sound Step(int seed, float weight) {
    Sound step = Sound::Tone(0.2f, [](float t) {
                     return 82 - 150 * t;
                 }).Shape({{0, 0}, {0.012f, 0.3f * weight}, {0.2f, 0}});
    step.Mix(Sound::Grains(0.2f, 2600, 350, 2300, seed)
                 .LowPass(2400)
                 .Shape({{0, 0}, {0.02f, 1}, {0.07f, 0.45f}, {0.2f, 0}}),
             0.004f, 0.3f * weight);
    step.Mix(Sound::Grains(0.16f, 2100, 600, 3200, seed + 1)
                 .LowPass(3000)
                 .Shape({{0, 0}, {0.05f, 0.8f}, {0.16f, 0}}),
             0.13f, 0.17f);
    step.Mix(Sound::Noise(0.3f, seed + 2)
                 .LowPass(620)
                 .HighPass(90)
                 .Shape({{0, 0}, {0.03f, 1}, {0.12f, 0.35f}, {0.3f, 0}}),
             0, 0.9f * weight);
    return step;
}

Sound Walking() {
    // Seconds from one step in the clip to the next. Whenever the player's boot comes down, `VaelPlayerAudio`
    // skips to the start of one of these steps. The slowest stride takes 1.7 s; if the clip reached its next
    // step before that, each footfall would be heard twice.
    constexpr float Pace = 2;
    constexpr int Steps = VaelAudioLibrary::WalkingSteps;
    Sound walk(Pace * Steps);
    for (int i = 0; i < Steps; i++) {
        walk.Mix(Step(100 + i * 10, i % 2 ? 0.88f : 1), Pace * float(i));
        // The suit's cloth rubs while the leg swings.
        walk.Mix(Sound::Noise(0.3f, 500 + i)
                     .BandPass(1900, 0.8f)
                     .LowPass(3800)
                     .Shape({{0, 0}, {0.13f, 1}, {0.3f, 0}}),
                 Pace * float(i) + 0.16f, 0.08f);
    }
    return walk.Peak(0.7f);
}

// What players hear of their own suit: air that flows past their ears, the pump behind their back, slow
// breaths.
Sound Suit() {
    constexpr float Breath = 4.6f, Overlap = 1;
    constexpr int Breaths = 4;
    constexpr float Seconds = Breath * Breaths + Overlap;
    Sound suit = Sound::Noise(Seconds, 30).LowPass(700).HighPass(120);
    for (float& sample : suit.samples) sample *= 0.3f;
    for (int i = 0; i < Breaths; i++) {
        float start = Overlap + Breath * float(i), depth = 0.9f + 0.1f * float(i * 3 % 4) / 3;
        suit.Mix(Sound::Noise(1.5f, 31 + i)
                     .BandPass(1050, 0.8f)
                     .LowPass(2600)
                     .Shape({{0, 0}, {0.8f, 1}, {1.5f, 0}}),
                 start, 0.42f * depth);
        suit.Mix(Sound::Noise(1.9f, 36 + i)
                     .BandPass(560, 0.7f)
                     .LowPass(1700)
                     .Shape({{0, 0}, {0.45f, 1}, {1.9f, 0}}),
                 start + 1.6f, 0.5f * depth);
    }
    suit.Loop(Overlap);
    suit.Mix(Sound::Drone(Breath * Breaths, 98), 0, 0.03f);
    suit.Mix(Sound::Drone(Breath * Breaths, 147.5f), 0, 0.014f);
    return suit.Peak(0.5f);
}

Sound Jump() {
    Sound jump = Step(40, 1.1f);
    jump.Mix(Sound::Noise(0.4f, 41).BandPass(700, 0.6f).LowPass(2500).Shape({{0, 0}, {0.09f, 1}, {0.4f, 0}}),
             0.03f, 0.5f); // dust flies away
    jump.Mix(Sound::Noise(0.3f, 42).BandPass(1500, 0.9f).Shape({{0, 0}, {0.08f, 1}, {0.3f, 0}}), 0.05f,
             0.14f);
    return jump.Peak(0.6f);
}

Sound Land() {
    Sound land = Sound::Tone(0.42f, [](float t) {
                     return 88 - 90 * t;
                 }).Shape({{0, 0}, {0.01f, 0.5f}, {0.1f, 0.28f}, {0.42f, 0}});
    land.Mix(Step(60, 1.2f), 0, 0.8f).Mix(Step(70, 1), 0.045f, 0.65f);
    land.Mix(Sound::Noise(0.5f, 61).BandPass(480, 0.5f).LowPass(1900).Shape({{0, 0}, {0.04f, 1}, {0.5f, 0}}),
             0.01f, 0.6f);
    land.Mix(Sound::Grains(0.5f, 500, 900, 3000, 62).LowPass(3200).Shape({{0, 0.6f}, {0.5f, 0}}), 0.1f,
             0.1f); // dust rains back
    return land.Peak(0.85f);
}

// One stroke of bristles through dust. It swells and fades, because strokes overlap.
Sound Stroke(int number) {
    float seconds = 0.6f + 0.045f * float(number * 3 % 8), bright = 1 + 0.09f * float(number * 5 % 8 - 4);
    auto swell = [&](Sound layer) {
        return layer.Shape({{0, 0}, {0.2f, 1}, {seconds - 0.24f, 0.9f}, {seconds, 0}});
    };
    int seed = 1000 + number * 10;
    Sound stroke(seconds);
    stroke.Mix(swell(Sound::Noise(seconds, seed).BandPass(900 * bright, 0.5f).LowPass(3000)), 0, 0.9f);
    stroke.Mix(Sound::Noise(seconds, seed + 1)
                   .BandPass(2700 * bright, 1.1f)
                   .LowPass(4400)
                   .Shape({{0, 0}, {seconds * 0.45f, 1}, {seconds, 0}}),
               0, 0.2f);
    stroke.Mix(swell(Sound::Grains(seconds, 2200, 700, 4200, seed + 2).LowPass(4500)), 0, 0.13f);
    stroke.Mix(swell(Sound::Noise(seconds, seed + 3).LowPass(260).HighPass(70)), 0,
               0.55f);          // a low rumble from pushing the handle
    return stroke.Mean(0.075f); // quiet, because it is heard for hours
}

Sound Bell(float hertz, float seconds) {
    return Sound::Struck(hertz, {{1, 1, seconds},
                                 {2.002f, 0.22f, seconds * 0.6f},
                                 {3.93f, 0.16f, seconds * 0.22f},
                                 {9.4f, 0.03f, 0.06f}});
}

// For a section that is clean: four rising notes with a glint.
Sound RegionCleaned() {
    Sound chime;
    constexpr float Notes[] = {392.0f, 493.88f, 587.33f, 783.99f};
    for (int i = 0; i < 4; i++)
        chime.Mix(Bell(Notes[i], 1.5f + 0.25f * float(i)), 0.085f * float(i), 0.5f + 0.1f * float(i));
    chime.Mix(Sound::Grains(0.9f, 60, 3000, 6500, 7).Shape({{0, 0}, {0.25f, 1}, {0.9f, 0}}), 0.25f, 0.05f);
    chime.Mix(Sound::Tone(1.6f, [](float) { return 196.0f; }).Shape({{0, 0}, {0.12f, 1}, {1.6f, 0}}), 0,
              0.22f);
    return chime.Peak(0.7f);
}

Sound Coin(float hertz) {
    return Sound::Struck(
        hertz, {{1, 0.8f, 0.35f}, {1.47f, 0.5f, 0.25f}, {2.09f, 0.35f, 0.16f}, {2.76f, 0.2f, 0.09f}});
}

// Money changes hands: two coins and a drawer.
Sound Purchase() {
    Sound money = Coin(1480);
    money.Mix(Coin(1975.5f), 0.085f, 0.9f);
    money.Mix(Bell(987.77f, 0.7f), 0.1f, 0.5f);
    money.Mix(Sound::Struck(170, {{1, 1, 0.12f}, {2.3f, 0.4f, 0.05f}}), 0, 0.5f);
    return money.Peak(0.42f);
}

Sound Tick(float hertz, float seconds) {
    Sound tick = Sound::Struck(hertz, {{1, 1, seconds}, {2.7f, 0.35f, seconds * 0.4f}});
    return tick.Mix(Sound::Noise(0.008f, 5).BandPass(3500, 0.7f).Shape({{0, 1}, {0.008f, 0}}), 0, 0.5f);
}

Sound UiHover() { return Tick(1250, 0.045f).Peak(0.8f); }
Sound UiClick() { return Tick(560, 0.08f).Mix(Tick(840, 0.06f), 0.028f, 0.6f).Peak(0.7f); }
Sound UiError() {
    auto note = [](float hertz) {
        return Sound::Struck(hertz, {{1, 1, 0.24f}, {2, 0.5f, 0.16f}, {3, 0.35f, 0.11f}, {5, 0.12f, 0.05f}});
    };
    return note(277.18f).Mix(note(220), 0.12f, 1).Peak(0.85f);
}

// A structure comes off its bolts, and vanishes with a rising breath.
Sound StructureOut() {
    Sound out = Sound::Struck(128, {{1, 1, 0.2f}, {2.7f, 0.5f, 0.1f}, {5.2f, 0.25f, 0.05f}});
    out.Mix(Tick(430, 0.07f), 0.05f, 0.5f);
    out.Mix(Sound::Noise(0.6f, 85).BandPass(900, 0.6f).LowPass(3600).Shape({{0, 0}, {0.12f, 1}, {0.6f, 0}}),
            0.06f, 0.6f);
    out.Mix(Sound::Tone(0.5f, [](float t) { return 180 + 420 * t; }).Shape({{0, 0}, {0.1f, 1}, {0.5f, 0}}),
            0.08f, 0.2f);
    return out.Peak(0.6f);
}

// Cloth, then the tool clicks into the glove.
Sound ToolSwap() {
    Sound swap =
        Sound::Noise(0.2f, 80).BandPass(1700, 0.7f).LowPass(4000).Shape({{0, 0}, {0.07f, 1}, {0.2f, 0}});
    swap.Mix(Sound::Struck(310, {{1, 1, 0.09f}, {2.43f, 0.6f, 0.05f}, {4.1f, 0.3f, 0.03f}}), 0.12f, 0.6f);
    return swap.Mix(Tick(900, 0.03f), 0.155f, 0.3f).Peak(0.6f);
}

Sound JetpackBurst() {
    Sound burst = Sound::Noise(0.9f, 90).LowPass(480).HighPass(45).Shape(
        {{0, 0}, {0.04f, 1}, {0.35f, 0.7f}, {0.9f, 0}});
    burst.Mix(Sound::Noise(0.9f, 91)
                  .BandPass(1400, 0.5f)
                  .LowPass(4500)
                  .Shape({{0, 0}, {0.03f, 1}, {0.2f, 0.5f}, {0.9f, 0}}),
              0, 0.35f);
    burst.Mix(Sound::Tone(0.3f, [](float t) { return 95 - 120 * t; }).Shape({{0, 0}, {0.01f, 1}, {0.3f, 0}}),
              0, 0.5f);
    return burst.Peak(0.6f);
}

// Magnets wind up and grip, or let go.
Sound GravityBoots(bool on) {
    Sound hum = Sound::Tone(0.5f, [on](float t) {
                    return on ? 110 + 260 * t : 230 - 240 * t;
                }).Shape({{0, 0}, {0.08f, 0.5f}, {0.4f, 0.4f}, {0.5f, 0}});
    hum.Mix(Sound::Tone(0.5f, [on](float t) {
                return on ? 221 + 520 * t : 461 - 480 * t;
            }).Shape({{0, 0}, {0.1f, 0.2f}, {0.5f, 0}}));
    Sound clunk = Sound::Struck(95, {{1, 1, 0.22f}, {2.6f, 0.5f, 0.1f}, {5.3f, 0.25f, 0.05f}});
    return hum.Mix(clunk, on ? 0.4f : 0.0f, 0.9f).Peak(0.45f);
}

using Clip = std::shared_ptr<AudioClip>;
struct Entry {
    const char* name;
    Sound (*make)();
    Clip VaelAudioLibrary::*field;
};
const Entry Entries[] = {
    {"Suit", Suit, &VaelAudioLibrary::suit},
    {"Walking", Walking, &VaelAudioLibrary::walking},
    {"Jump", Jump, &VaelAudioLibrary::jump},
    {"Land", Land, &VaelAudioLibrary::land},
    {"ToolSwap", ToolSwap, &VaelAudioLibrary::toolSwap},
    {"RegionCleaned", RegionCleaned, &VaelAudioLibrary::regionCleaned},
    {"Purchase", Purchase, &VaelAudioLibrary::purchase},
    {"UiHover", UiHover, &VaelAudioLibrary::uiHover},
    {"UiClick", UiClick, &VaelAudioLibrary::uiClick},
    {"UiError", UiError, &VaelAudioLibrary::uiError},
    {"DepotOut", StructureOut, &VaelAudioLibrary::structureOut},
    {"JetpackBurst", JetpackBurst, &VaelAudioLibrary::jetpackBurst},
    {"GravityBootsOn", [] { return GravityBoots(true); }, &VaelAudioLibrary::gravityBootsOn},
    {"GravityBootsOff", [] { return GravityBoots(false); }, &VaelAudioLibrary::gravityBootsOff},
    {"Motor", sounds::Motor, &VaelAudioLibrary::motor},
    {"RobotHum", sounds::RobotHum, &VaelAudioLibrary::robotHum},
    {"RobotDock", sounds::RobotDock, &VaelAudioLibrary::robotDock},
    {"LaunchShot", sounds::LaunchShot, &VaelAudioLibrary::launchShot},
    {"ChessPlace", sounds::ChessPlace, &VaelAudioLibrary::chessPlace},
    {"ChessCapture", sounds::ChessCapture, &VaelAudioLibrary::chessCapture},
    {"ChessCheck", sounds::ChessCheck, &VaelAudioLibrary::chessCheck},
    {"HockeyHit", sounds::HockeyHit, &VaelAudioLibrary::hockeyHit},
    {"HockeyWall", sounds::HockeyWall, &VaelAudioLibrary::hockeyWall},
    {"HockeyGoal", sounds::HockeyGoal, &VaelAudioLibrary::hockeyGoal},
    {"Paper", sounds::Paper, &VaelAudioLibrary::paper},
    {"Pen", sounds::Pen, &VaelAudioLibrary::pen},
    {"Stamp", sounds::Stamp, &VaelAudioLibrary::stamp},
};
constexpr int Strokes = 8;

std::string PathOf(const std::string& name) { return "Vael/Audio/" + name; }

} // namespace

void RegisterClip(const std::string& path, const std::string& sources, Bakery::Maker make) {
    Bakery::Register(path, sources, std::move(make));
    Resources::Register<AudioClip>(
        path, [path] { return AudioClip::FromWav(path.substr(path.rfind('/') + 1), Bakery::Load(path)); });
}

void RegisterSounds() {
    for (const Entry& entry : Entries)
        RegisterClip(PathOf(entry.name), "sounds", [&entry] { return entry.make().Wav(); });
    for (int i = 0; i < Strokes; i++)
        RegisterClip(PathOf("Stroke" + std::to_string(i)), "sounds", [i] { return Stroke(i).Wav(); });
    RegisterVehicleSounds();
    Resources::Register<VaelAudioLibrary>(VaelAudioLibrary::ResourcePath, [] {
        auto library = std::make_shared<VaelAudioLibrary>();
        for (const Entry& entry : Entries)
            (*library).*entry.field = Resources::Load<AudioClip>(PathOf(entry.name));
        for (int i = 0; i < Strokes; i++)
            library->sweeps.push_back(Resources::Load<AudioClip>(PathOf("Stroke" + std::to_string(i))));
        library->brushing = library->sweeps.front();
        AddVehicleSounds(*library);
        AddMusic(*library);
        return library;
    });
}
