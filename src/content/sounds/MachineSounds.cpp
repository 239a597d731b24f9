#include "content/sounds/MachineSounds.h"

#include <cmath>

// Machines and robots are heard for hours, so their hums are soft, without a piercing whine.

// A machine at work. `VaelProductionView` plays it at about half its pitch.
Sound sounds::Motor() {
    constexpr float Seconds = 4, Overlap = 0.5f;
    Sound motor;
    motor.Mix(Sound::Noise(Seconds + Overlap, 940).LowPass(560).HighPass(90), 0, 0.45f);
    motor.Mix(Sound::Noise(Seconds + Overlap, 941).BandPass(1500, 1.2f).LowPass(4000), 0, 0.09f);
    // A drum inside turns: dust slides down its wall.
    constexpr int Turns = 6;
    for (int turn = 0; turn < Turns; turn++) {
        Sound slide = Sound::Grains(0.4f, 1500, 650, 2800, 950 + turn).LowPass(3100);
        motor.Mix(slide.Shape({{0, 0}, {0.17f, 1}, {0.4f, 0}}), 0.1f + float(turn) * Seconds / Turns, 0.12f);
    }
    motor.Loop(Overlap);
    constexpr float Hum = 122;
    struct {
        float pitch, loudness, sway;
    } constexpr Tones[] = {{1, 0.46f, 0.8f}, {2.01f, 0.36f, 1.3f}, {3, 0.24f, 1},       {4.02f, 0.16f, 2},
                           {5, 0.1f, 2},     {6.03f, 0.1f, 2.4f},  {9.02f, 0.05f, 2.4f}};
    for (const auto& [pitch, loudness, sway] : Tones)
        motor.Mix(Sound::Drone(Seconds, Hum * pitch, sway, 6), 0, loudness);
    return motor.Mean(0.18f);
}

// A small motor, brushes that run over dust, and a wheel that is slightly out of round.
Sound sounds::RobotHum() {
    constexpr float Seconds = 4, Overlap = 0.4f;
    Sound hum;
    hum.Mix(Sound::Noise(Seconds + Overlap, 960).BandPass(1150, 0.8f).LowPass(2800), 0, 0.16f);
    hum.Mix(Sound::Grains(Seconds + Overlap, 700, 500, 2400, 961).LowPass(2600), 0, 0.05f);
    hum.Loop(Overlap);
    constexpr int Sways = 7;
    hum.Mix(Sound::Drone(Seconds, 148, 1.2f, Sways), 0, 0.28f);
    hum.Mix(Sound::Drone(Seconds, 297, 2, Sways), 0, 0.14f);
    hum.Mix(Sound::Drone(Seconds, 594, 4, Sways), 0, 0.04f);
    return hum.Mean(0.17f);
}

// The robot rolls in, a latch falls, and two notes say that it has docked.
Sound sounds::RobotDock() {
    Sound dock = Sound::Noise(0.4f, 970).LowPass(500).HighPass(80).Shape({{0, 0}, {0.2f, 0.7f}, {0.4f, 0}});
    dock.Mix(Sound::Struck(205, {{1, 1, 0.16f}, {2.6f, 0.5f, 0.08f}, {5.1f, 0.2f, 0.04f}}), 0.26f, 0.8f);
    dock.Mix(Sound::Struck(523.25f, {{1, 1, 0.3f}, {2, 0.2f, 0.15f}}), 0.42f, 0.22f);
    dock.Mix(Sound::Struck(659.26f, {{1, 1, 0.45f}, {2, 0.2f, 0.2f}}), 0.54f, 0.22f);
    return dock.Peak(0.5f);
}

// The big sweeper fires a capsule. This is felt more than heard: the ground carries the blow, then dust rains
// back.
Sound sounds::LaunchShot() {
    Sound shot = Sound::Tone(0.9f, [](float t) {
                     return 46 + 90 * std::exp(-t / 0.08f);
                 }).Shape({{0, 0}, {0.012f, 0.7f}, {0.25f, 0.35f}, {0.9f, 0}});
    shot.Mix(Sound::Noise(1.1f, 980).LowPass(900).HighPass(90).Shape(
                 {{0, 0}, {0.02f, 1}, {0.3f, 0.3f}, {1.1f, 0}}),
             0, 2);
    shot.Mix(Sound::Tone(0.5f, [](float t) { return 240 + 900 * t; }).Shape({{0, 0}, {0.05f, 1}, {0.5f, 0}}),
             0.02f, 0.09f); // the launcher rings as the capsule leaves it
    shot.Mix(Sound::Grains(1, 420, 800, 2600, 981).LowPass(2800).Shape({{0, 0}, {0.2f, 1}, {1, 0}}), 0.35f,
             0.08f);
    return shot.Peak(0.6f);
}
