#include "screens/hud/tricks/VaelTrickBanner.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/text/VaelFonts.h"
#include "ui/menukit/VaelMenuKit.h"

namespace {

constexpr Colour White{0.96f, 0.97f, 1, 1}, Wiped{1, 0.5f, 0.42f, 1}, Orange = Colour::Bytes(251, 177, 57);
constexpr TextShadow Shadow{{0.03f, 0.05f, 0.085f, 0.78f}, {0, -0.3f}, 0.12f, 0.2f};
constexpr float FlyingSeconds = 2.2f, LandedSeconds = 2.6f, FadeSeconds = 0.45f, PopSeconds = 0.16f;
constexpr float MoneyLater = 0.14f, MoneyBelow = 70;

Text& AddLine(Canvas& canvas, const char* name, float below, float size, Colour colour) {
    Element& element = Element::Create(name, &canvas.Object());
    element.SetPlace({.lowAnchor = {0.5f, 0.7f},
                      .highAnchor = {0.5f, 0.7f},
                      .pivot = {0.5f, 0.5f},
                      .position = {0, -below},
                      .size = {1600, 90}});
    Text& text = element.Object().Add<Text>();
    text.SetStyle({.font = VaelFonts::Text(),
                   .size = size,
                   .bold = true,
                   .alignX = AlignX::Centre,
                   .alignY = AlignY::Middle,
                   .wrap = false});
    text.SetColour(colour);
    text.SetShadow(Shadow);
    text.SetTakesPointer(false);
    text.SetAlpha(0);
    return text;
}

} // namespace

void VaelTrickBanner::OnStart() {
    canvas = VaelMenuKit::Canvas(&Object(), "Vehicle trick banner", canvasOrder::TrickBanner);
    words = AddLine(*canvas, "Trick", 0, 64, White);
    money = AddLine(*canvas, "Pay", MoneyBelow, 56, Orange);
    Object().GetOrAdd<VaelTrickEffects>().Announced.Add(this, &VaelTrickBanner::Show);
}

void VaelTrickBanner::Show(const VaelTrickEffects::Banner& banner) {
    words->SetText(banner.words);
    money->SetText(banner.money);
    words->SetColour(banner.wiped ? Wiped : White);
    words->SetSize(banner.landed ? 64.0f : 50.0f);
    since = Time::Unscaled();
    life = banner.landed ? LandedSeconds : FlyingSeconds;
}

/// Makes a line jump out, swing and settle.
void VaelTrickBanner::Pop(Text& line, float age, float fade, float phase) {
    float x = Clamp01(age / PopSeconds) - 1;
    float scale = age < 0 ? 0 : 1 + x * x * (2.9f * x + 1.9f);
    float swing = 4 * std::sin(10 * age + phase) * std::exp(-2 * age);
    line.Object().SetLocalRotation(AxisTurn(Forward, swing));
    line.Object().SetLocalScale(Vec3(scale));
    line.SetAlpha(age < 0 ? 0 : fade);
}

void VaelTrickBanner::LateUpdate() {
    auto age = float(Time::Unscaled() - since);
    bool shown = age < life && Object().Get<VaelWalker>()->SeesDisplay() && !VaelPlayerStats::DisplayHidden();
    canvas->SetShown(shown);
    if (!shown) return;
    float fade = Clamp01((life - age) / FadeSeconds);
    Pop(*words, age, fade, 0);
    Pop(*money, age - MoneyLater, fade, 2);
}
