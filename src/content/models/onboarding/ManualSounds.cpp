#include "content/models/onboarding/Onboarding.h"
#include "content/sounds/GameSounds.h"
#include "content/sounds/Sound.h"

namespace {

// A new player turns ten pages in the first minute, so pages are softer than the covers.
constexpr float PagePeak = 0.35f;

/// Paper that is lifted, swings over and settles.
Sound PageTurn(int number) {
    int seed = 3000 + number * 10;
    float seconds = 0.46f + 0.05f * float(number);
    Sound turn = Sound::Noise(seconds, seed)
                     .BandPass(2300 + 260 * float(number), 0.5f)
                     .LowPass(6500)
                     .Shape({{0, 0}, {0.05f, 0.5f}, {0.16f, 0.25f}, {seconds - 0.14f, 0.9f}, {seconds, 0}});
    turn.Mix(Sound::Grains(seconds, 420, 1800, 6800, seed + 1)
                 .Shape({{0, 0.2f}, {seconds - 0.12f, 1}, {seconds, 0}}),
             0, 0.5f);
    turn.Mix(Sound::Noise(0.09f, seed + 2).LowPass(900).Shape({{0, 0}, {0.012f, 1}, {0.09f, 0}}),
             seconds - 0.09f, 0.7f);
    return turn.Peak(0.6f);
}

Sound Riffle() {
    Sound riffle;
    for (int i = 0; i < 6; i++) riffle.Mix(PageTurn(i % 3), 0.055f * float(i), 0.5f);
    return riffle.Peak(PagePeak);
}

/// The cover falls: on the table when the manual opens, on the pages when it closes.
Sound Cover(bool opens) {
    Sound cover = PageTurn(opens ? 1 : 2);
    cover.Mix(Sound::Struck(opens ? 150 : 118, {{1, 1, 0.12f}, {2.4f, 0.5f, 0.06f}, {4.9f, 0.2f, 0.03f}}),
              opens ? 0.05f : 0.3f, 0.9f);
    return cover.Peak(0.65f);
}

} // namespace

void RegisterManualSounds() {
    auto add = [](const std::string& name, Sound (*make)()) {
        RegisterClip("Vael/HowToPlay/Audio/" + name, "models/onboarding sounds",
                     [=] { return make().Wav(); });
    };
    add("page_turn_1", [] { return PageTurn(0).Peak(PagePeak); });
    add("page_turn_2", [] { return PageTurn(1).Peak(PagePeak); });
    add("page_turn_3", [] { return PageTurn(2).Peak(PagePeak); });
    add("riffle", Riffle);
    add("book_open", [] { return Cover(true); });
    add("book_close", [] { return Cover(false); });
}
