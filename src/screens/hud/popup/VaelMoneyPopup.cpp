#include "screens/hud/popup/VaelMoneyPopup.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "services/text/VaelFonts.h"
#include "ui/menukit/VaelMenuKit.h"

namespace {

constexpr float Life = 1.7f, Rise = 0.8f;                             // seconds, metres
constexpr float LeastDrift = 0.06f, MostDrift = 0.16f;                // metres
constexpr float PopShare = 0.14f, FadeFrom = 0.66f;                   // shares of `Life`
constexpr float FullSizeAt = 3.2f, Smallest = 0.55f, Largest = 1.15f; // metres from the eye; scales
constexpr float LineHeight = 72, LineWidth = 260;                     // units at full size
constexpr float Crowded = 0.5f; // seconds; older popups don't push new ones down
constexpr int LastLine = 4;
constexpr float WobbleDegrees = 7, WobbleRate = 11;

constexpr Colour Orange = Colour::Bytes(251, 177, 57), Dust{0.86f, 0.9f, 0.97f, 1};
constexpr TextShadow SlateShadow{{0.03f, 0.05f, 0.085f, 0.78f}, {0, -0.3f}, 0.12f, 0.2f};

Canvas& SharedCanvas() {
    static Ref<Canvas> canvas;
    if (!canvas) canvas = VaelMenuKit::Canvas(nullptr, "Money popups", canvasOrder::MoneyPopups);
    return *canvas;
}

/// Rises from 0 to 1 with `t`, overshooting 1 before it settles.
float OutBack(float t) {
    float s = t - 1;
    return 1 + 2.9f * s * s * s + 1.9f * s * s;
}

} // namespace

VaelMoneyPopup& VaelMoneyPopup::Spawn(DVec3 position, Vec3 up, std::string_view words, bool money) {
    Element& element = Element::Create("Money popup", &SharedCanvas().Object());
    element.SetSize({420, 90});
    auto& popup = element.Object().Add<VaelMoneyPopup>();
    popup.origin = position;
    popup.up = Normalize(up);
    popup.born = Time::Now();
    popup.phase = random::Range(0.0f, 2 * Pi);
    popup.drift = Normalize(Cross(popup.up, random::OnUnitSphere())) * random::Range(LeastDrift, MostDrift);

    Text& text = element.Object().Add<Text>();
    popup.text = text;
    text.SetStyle({.font = VaelFonts::Text(),
                   .size = money ? 58.0f : 44.0f,
                   .bold = true,
                   .alignX = AlignX::Centre,
                   .alignY = AlignY::Middle,
                   .wrap = false});
    text.SetText(words);
    text.SetColour(money ? Orange : Dust);
    text.SetShadow(SlateShadow);
    text.SetTakesPointer(false);
    popup.Place();
    popup.FindLine();
    return popup;
}

void VaelMoneyPopup::FindLine() {
    Vec2 here = text->GetElement().Place().position;
    float size = Size();
    for (VaelMoneyPopup* other : SharedCanvas().Object().AllInChildren<VaelMoneyPopup>()) {
        if (other == this || Time::Now() - other->born > Crowded) continue;
        Vec2 apart = other->text->GetElement().Place().position - here;
        // Compares with where the other popup would be if it hadn't been moved down.
        apart.y += float(other->line) * LineHeight * other->Size();
        if (std::abs(apart.x) < LineWidth * size && std::abs(apart.y) < 3 * LineHeight * size)
            line = std::max(line, std::min(other->line + 1, LastLine));
    }
    Place();
}

float VaelMoneyPopup::Size() const { return Clamp(FullSizeAt / std::max(distance, 0.1f), Smallest, Largest); }

void VaelMoneyPopup::Place() {
    auto age = float(Time::Now() - born);
    float t = age / Life;
    if (t >= 1) return Object().Destroy();

    const Camera* camera = VaelPlayerStats::DisplayHidden() ? nullptr : Camera::Main();
    float way = 1 - std::pow(1 - t, 2.2f);
    Vec3 seen = camera ? camera->WorldToScreen(origin + DVec3(up * (way * Rise) + drift * way)) : Vec3(0);
    if (seen.z <= 0) return text->SetAlpha(0);

    Element& element = text->GetElement();
    distance = seen.z;
    float size = Size();
    Element::Placement place = element.Place();
    const Element& canvas = *element.Parent();
    place.position = canvas.FromScreen(Vec2(seen)) - canvas.Rect().Centre();
    float highest = canvas.FromScreen({0, VaelServiceCompass::Foot()}).y - canvas.Rect().Centre().y;
    place.position.y = std::min(place.position.y, highest - LineHeight / 2 * size);
    place.position.y -= float(line) * LineHeight * size;
    place.scale = Vec2(size * (t < PopShare ? OutBack(t / PopShare) : 1));
    place.turn = (1 - t) * WobbleDegrees * std::sin(phase + age * WobbleRate);
    element.SetPlace(place);
    text->SetAlpha(1 - Clamp01((t - FadeFrom) / (1 - FadeFrom)));
}
