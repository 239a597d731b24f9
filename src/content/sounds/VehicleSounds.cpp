#include "content/sounds/VehicleSounds.h"
#include "content/sounds/GameSounds.h"
#include "content/sounds/Sound.h"
#include "engine/resources/Resources.h"
#include "services/audio/VaelAudioLibrary.h"

#include <cmath>

// Motors are electric: a low hum that drivers feel in the seat, the whine of gears above it, and the rumble
// of wheels that comes up through the frame.

namespace {

struct Motor {
    float hum, whine, rumble; ///< hertz for the first two; loudness for `rumble`
    int seed;
};

Sound Hum(const Motor& motor) {
    constexpr float Seconds = 4, Overlap = 0.5f;
    constexpr int Sways = 5;
    Sound hum;
    hum.Mix(Sound::Noise(Seconds + Overlap, motor.seed).LowPass(260).HighPass(50), 0, motor.rumble);
    hum.Mix(Sound::Noise(Seconds + Overlap, motor.seed + 1).BandPass(motor.whine * 2.2f, 1.2f).LowPass(2600),
            0, motor.rumble * 0.3f);
    hum.Loop(Overlap);
    auto tone = [&](float hertz, float sway, float loudness) {
        hum.Mix(Sound::Drone(Seconds, hertz, sway, Sways), 0, loudness);
    };
    // How loud the hum's base tone is, and each overtone above it. Small speakers play no bass: on them, only
    // the overtones show how deep the hum is.
    constexpr float Overtones[] = {0.36f, 0.36f, 0.28f, 0.2f, 0.17f, 0.13f, 0.09f, 0.08f, 0.05f, 0.05f};
    for (int i = 0; i < 10; i++)
        tone(motor.hum * float(i + 1) * (1 + 0.002f * float(i % 3)), 0.3f + 0.1f * float(i), Overtones[i]);
    tone(motor.whine, 2.5f, 0.08f);
    tone(motor.whine * 1.5f, 3, 0.035f);
    return hum.Mean(0.1f);
}

Sound RideOnIdle() { return Hum({66, 410, 0.25f, 900}); }
Sound RideOnDrive() { return Hum({90, 640, 0.7f, 902}); }
Sound LunarIdle() { return Hum({56, 330, 0.3f, 904}); }
Sound LunarDrive() { return Hum({75, 520, 0.85f, 906}); }
Sound MegaIdle() { return Hum({47, 250, 0.4f, 908}); }
Sound MegaDrive() { return Hum({62, 400, 1.1f, 910}); }

// A hatch falls open, and dust slides out.
Sound Dump() {
    Sound dump =
        Sound::Struck(118, {{1, 1, 0.5f}, {2.71f, 0.6f, 0.3f}, {5.2f, 0.3f, 0.16f}, {8.4f, 0.12f, 0.08f}});
    dump.Mix(Sound::Noise(1.5f, 920).LowPass(900).HighPass(80).Shape(
                 {{0, 0}, {0.25f, 1}, {0.8f, 0.6f}, {1.5f, 0}}),
             0.12f, 0.8f);
    dump.Mix(Sound::Grains(1.4f, 1800, 300, 1900, 921).LowPass(2200).Shape({{0, 0}, {0.2f, 1}, {1.4f, 0}}),
             0.15f, 0.3f);
    return dump.Peak(0.8f);
}

Sound Note(float hertz, float seconds) {
    return Sound::Struck(hertz,
                         {{1, 1, seconds}, {2.003f, 0.3f, seconds * 0.6f}, {4.1f, 0.12f, seconds * 0.25f}});
}

Sound TrickDing() { return Note(523.25f, 0.7f).Peak(0.6f); }

Sound TrickLanded() {
    Sound landed;
    constexpr float Notes[] = {523.25f, 659.26f, 783.99f, 1046.5f};
    for (int i = 0; i < 4; i++) landed.Mix(Note(Notes[i], 0.9f + 0.2f * float(i)), 0.075f * float(i), 0.7f);
    return landed.Peak(0.55f);
}

// A tone that falls and wobbles, with a thud at its end.
Sound TrickWipeout() {
    Sound wipeout = Sound::Tone(0.9f, [](float t) {
                        return 330 - 210 * t + 14 * std::sin(38 * t);
                    }).Shape({{0, 0}, {0.03f, 0.6f}, {0.75f, 0.5f}, {0.9f, 0}});
    wipeout.Mix(Sound::Struck(74, {{1, 1, 0.5f}, {2.3f, 0.5f, 0.2f}}), 0.85f, 1);
    return wipeout.Peak(0.7f);
}

using Clip = std::shared_ptr<AudioClip>;
struct Entry {
    const char* name;
    Sound (*make)();
    Clip& (*place)(VaelAudioLibrary& library);
};
std::string PathOf(const char* name) { return std::string("Vael/Audio/") + name; }

const Entry Entries[] = {
    {"RideOnIdle", RideOnIdle, [](VaelAudioLibrary& to) -> Clip& { return to.rideOnMotor.idle; }},
    {"RideOnDrive", RideOnDrive, [](VaelAudioLibrary& to) -> Clip& { return to.rideOnMotor.drive; }},
    {"LunarIdle", LunarIdle, [](VaelAudioLibrary& to) -> Clip& { return to.lunarSweeperMotor.idle; }},
    {"LunarDrive", LunarDrive, [](VaelAudioLibrary& to) -> Clip& { return to.lunarSweeperMotor.drive; }},
    {"MegaIdle", MegaIdle, [](VaelAudioLibrary& to) -> Clip& { return to.megaRoverMotor.idle; }},
    {"MegaDrive", MegaDrive, [](VaelAudioLibrary& to) -> Clip& { return to.megaRoverMotor.drive; }},
    {"VehicleDump", Dump, [](VaelAudioLibrary& to) -> Clip& { return to.vehicleDump; }},
    {"TrickDing", TrickDing, [](VaelAudioLibrary& to) -> Clip& { return to.trickDing; }},
    {"TrickLanded", TrickLanded, [](VaelAudioLibrary& to) -> Clip& { return to.trickLanded; }},
    {"TrickWipeout", TrickWipeout, [](VaelAudioLibrary& to) -> Clip& { return to.trickWipeout; }},
};

} // namespace

void RegisterVehicleSounds() {
    for (const Entry& entry : Entries)
        RegisterClip(PathOf(entry.name), "sounds", [&entry] { return entry.make().Wav(); });
}

void AddVehicleSounds(VaelAudioLibrary& library) {
    for (const Entry& entry : Entries) entry.place(library) = Resources::Load<AudioClip>(PathOf(entry.name));
}
