#include "screens/hud/suit/VaelSuitHud.h"
#include "engine/core/Time.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/key/VaelUiKey.h"
#include "world/VaelWorld.h"

#include <cmath>

namespace {

constexpr float LightSize = 12, LightStep = 20, BesideWord = 16, WordSize = 14;
constexpr float PulseRate = 40, Pulse = 0.25f;
constexpr Colour Lit{0.55f, 0.93f, 1, 1}, Refilling{0.62f, 0.7f, 0.8f, 0.28f}, Boots{1, 0.74f, 0.3f, 1};

} // namespace

void VaelSuitHud::Build(VaelWalker& player) {
    walker = player;
    for (size_t i = 0; i < lights.size(); i++) {
        lights[i] = VaelUiKey::Child<VaelHudPanel>(Object(), "Boost " + std::to_string(i + 1));
        lights[i]->radius = LightSize / 2;
        lights[i]->SetTakesPointer(false);
    }
    label = VaelUiKey::Child<Text>(Object(), "Gravity boots");
    label->GetElement().SetSize({240, 24});
    label->SetStyle({.font = VaelFonts::Bold(),
                     .size = WordSize,
                     .characterSpacing = 3,
                     .alignX = AlignX::Centre,
                     .alignY = AlignY::Midline,
                     .wrap = false});
    label->SetColour(Boots);
    label->SetShadow(VaelHudStyle::Shadow);
    label->SetTakesPointer(false);
    label->SetText(VaelLoc::T("EARTH GRAVITY"));
    Arrange(0, false);
}

/// The text is in the middle, with the lights to its left; without the text, the lights are in the middle.
void VaelSuitHud::Arrange(int boosts, bool boots) {
    shownBoosts = boosts;
    shownBoots = boots;
    label->Object().SetActive(boots);
    float width = float(boosts - 1) * LightStep + LightSize;
    float middle = boots ? -(width + label->PreferredWidth()) / 2 - BesideWord : 0;
    for (int i = 0; i < MostBoosts; i++) {
        VaelHudPanel& light = *lights[size_t(i)];
        light.Object().SetActive(i < boosts);
        light.GetElement().SetPlace({.position = {middle + (LightSize - width) / 2 + float(i) * LightStep, 0},
                                     .size = Vec2(LightSize)});
    }
}

void VaelSuitHud::LateUpdate() {
    if (!walker || !walker->world) return;
    int boosts = std::min(walker->JetpackBoosts(), MostBoosts);
    if (boosts != shownBoosts || walker->GravityBootsOn() != shownBoots)
        Arrange(boosts, walker->GravityBootsOn());
    float glow = walker->Thrusting() ? 1 - Pulse + Pulse * float(std::sin(PulseRate * Time::Now())) : 1;
    Colour lit{glow * Lit.r, glow * Lit.g, glow * Lit.b, 1};
    for (int i = 0; i < boosts; i++) lights[size_t(i)]->SetColour(i < walker->BoostsLeft() ? lit : Refilling);
}
