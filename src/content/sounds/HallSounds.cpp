#include "content/sounds/HallSounds.h"

// In the hall there is air: things sound close, dry and bright.

namespace {

// A piece of wood with felt under its foot.
Sound Wood(float hertz, float seconds, int seed) {
    Sound knock =
        Sound::Struck(hertz, {{1, 1, seconds}, {2.57f, 0.45f, seconds * 0.5f}, {4.6f, 0.2f, seconds * 0.3f}});
    return knock.Mix(Sound::Noise(0.02f, seed).BandPass(1900, 0.7f).Shape({{0, 1}, {0.02f, 0}}), 0, 0.4f);
}

Sound Chime(float hertz, float seconds) {
    return Sound::Struck(hertz,
                         {{1, 1, seconds}, {2.002f, 0.25f, seconds * 0.6f}, {3.95f, 0.1f, seconds * 0.2f}});
}

} // namespace

Sound sounds::ChessPlace() {
    return Wood(430, 0.11f, 990).Mix(Wood(190, 0.08f, 991), 0.004f, 0.5f).Peak(0.5f);
}

// The capturing piece knocks over the other one, then takes its place.
Sound sounds::ChessCapture() {
    return Wood(720, 0.08f, 992)
        .Mix(Wood(610, 0.08f, 993), 0.055f, 0.7f)
        .Mix(ChessPlace(), 0.15f, 1.6f)
        .Peak(0.6f);
}

Sound sounds::ChessCheck() {
    Sound check = ChessPlace();
    check.Mix(Chime(587.33f, 0.6f), 0.07f, 0.3f);
    return check.Mix(Chime(698.46f, 0.9f), 0.17f, 0.3f).Peak(0.55f);
}

Sound sounds::HockeyHit() {
    Sound hit = Sound::Struck(960, {{1, 1, 0.05f}, {1.83f, 0.6f, 0.035f}, {3.4f, 0.25f, 0.02f}});
    hit.Mix(Sound::Noise(0.012f, 994).BandPass(3300, 0.6f).Shape({{0, 1}, {0.012f, 0}}), 0, 0.7f);
    return hit.Mix(Sound::Struck(240, {{1, 1, 0.05f}}), 0, 0.5f).Peak(0.6f);
}

Sound sounds::HockeyWall() {
    Sound wall = Sound::Struck(410, {{1, 1, 0.07f}, {2.3f, 0.5f, 0.04f}, {4.9f, 0.2f, 0.02f}});
    return wall.Mix(Sound::Noise(0.01f, 995).BandPass(2200, 0.6f).Shape({{0, 1}, {0.01f, 0}}), 0, 0.4f)
        .Peak(0.45f);
}

// The puck drops into the goal and rolls, and three notes cheer.
Sound sounds::HockeyGoal() {
    Sound goal = Wood(170, 0.2f, 996);
    goal.Mix(Sound::Noise(0.5f, 997).BandPass(600, 0.8f).Shape({{0, 0}, {0.1f, 1}, {0.5f, 0}}), 0.05f, 0.35f);
    constexpr float Notes[] = {523.25f, 659.26f, 783.99f};
    for (int i = 0; i < 3; i++)
        goal.Mix(Chime(Notes[i], 0.5f + 0.25f * float(i)), 0.16f + 0.1f * float(i), 0.45f);
    return goal.Peak(0.65f);
}

// A sheet bends, slides over the next one, and settles.
Sound sounds::Paper() {
    Sound paper =
        Sound::Noise(0.32f, 998).BandPass(2900, 0.5f).Shape({{0, 0}, {0.08f, 1}, {0.2f, 0.4f}, {0.32f, 0}});
    paper.Mix(Sound::Grains(0.3f, 420, 1800, 6200, 999).Shape({{0, 0}, {0.06f, 1}, {0.3f, 0}}), 0, 0.5f);
    return paper
        .Mix(Sound::Noise(0.07f, 1000).BandPass(900, 0.7f).Shape({{0, 0}, {0.01f, 1}, {0.07f, 0}}), 0.27f,
             0.4f)
        .Peak(0.35f);
}

// Four strokes of a felt pen, each a little different.
Sound sounds::Pen() {
    Sound pen;
    constexpr float Starts[] = {0, 0.12f, 0.21f, 0.36f}, Lengths[] = {0.1f, 0.08f, 0.13f, 0.17f};
    for (int i = 0; i < 4; i++) {
        Sound stroke = Sound::Noise(Lengths[i], 1001 + i).BandPass(3400 + 400 * float(i % 3), 1.3f);
        pen.Mix(stroke.Shape({{0, 0}, {Lengths[i] * 0.3f, 1}, {Lengths[i], 0}}), Starts[i], i % 2 ? 0.7f : 1);
    }
    return pen.Peak(0.25f);
}

Sound sounds::Stamp() {
    Sound stamp = Wood(150, 0.14f, 1005);
    stamp.Mix(Sound::Noise(0.09f, 1006).LowPass(1300).Shape({{0, 0}, {0.006f, 1}, {0.09f, 0}}), 0, 0.8f);
    // The stamp springs back.
    return stamp.Mix(Sound::Struck(340, {{1, 1, 0.06f}, {2.7f, 0.4f, 0.03f}}), 0.11f, 0.25f).Peak(0.55f);
}
