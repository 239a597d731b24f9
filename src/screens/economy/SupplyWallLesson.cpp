#include "screens/economy/SupplyWallLesson.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Group.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"

#include <cmath>

namespace {

using Kit = VaelWorkshopKit;

// Seconds from the start of a demonstration until the pointer has arrived, pressed, dragged, released, left
// and faded, and until the next demonstration starts.
constexpr float Reached = 0.55f, Held = 0.8f, Carried = 2.2f, Dropped = 2.45f, Left = 3, Faded = 3.4f,
                Cycle = 3.6f;
// Sizes in units of the stage. Holes are the parts of the screen that the dark veil leaves free.
constexpr float HoleMargin = 12, HoleRadius = 22, SlotRadius = 63.2f, RingWidth = 4, TextSize = 32;
constexpr Colour Veil{0.02f, 0.025f, 0.035f, 0.72f};

/// Distance from a point to the edge of a hole; negative inside.
float Outside(const VaelTutorialVeil::Hole& hole, Vec2 point) {
    Vec2 q = glm::abs(point - hole.centre) - hole.half + hole.radius;
    return std::min(std::max(q.x, q.y), 0.0f) + Length(glm::max(q, 0.0f)) - hole.radius;
}

void Put(Graphic& graphic, Vec2 place, Vec2 size) {
    graphic.GetElement().SetPosition(place);
    graphic.GetElement().SetSize(size);
}

void PutRing(VaelTutorialRing& ring, Vec2 place, Vec2 size, float radius, float width, const Colour& colour) {
    Put(ring, place, size);
    ring.Set(radius, width);
    ring.SetColour(colour);
}

} // namespace

void SupplyWallLesson::Build(Kit& kit, engine::Canvas& over, const Element& frame) {
    stage = frame;
    root = kit.Rect(over, "First shift lesson", 0, 0, 0, 0);
    root->SetPivot(Vec2(0.5f));
    root->Stretch();
    group = root->Object().GetOrAdd<Group>();
    group->SetTakesPointer(false);
    group->SetInteractable(false);
    auto add = [&]<class T>(Ref<T>& part, const char* name) {
        part = kit.Part<T>(*root, name);
        part->GetElement().SetPlace({});
        part->SetTakesPointer(false);
    };
    add(veil, "Veil");
    veil->GetElement().Stretch();
    veil->SetColour(Veil);
    add(cardRing, "Tool ring");
    add(slotRing, "Slot ring");
    add(waiting, "Tool waiting in the slot");
    add(arrow, "Arrow");
    add(ripple, "Press ripple");
    add(carried, "Tool carried");
    add(cursor, "Pointer");
    arrow->SetColour(Kit::Orange());
    cursor->GetElement().SetPivot({0, 1});
    waiting->SetKeepAspect(true);
    carried->SetKeepAspect(true);
    line = kit.Rect(*root, "Line", 0, 0, 0, 0);
    line->SetPlace({.size = Vec2(0)});
    root->Object().MoveToBack();
    builtFor = -1;
    group->SetAlpha(alpha);
}

void SupplyWallLesson::BuildLine() {
    constexpr float Height = 60, CapHeight = 56, Gap = 16;
    builtFor = VaelInput::DeviceVersion();
    bool touch = Application::Mobile(), pad = VaelInput::PadInHand();
    Kit kit;
    engine::Text& text =
        kit.Text(*line,
                 VaelLoc::T(pad ? "Put the toothbrush on your belt"
                                : VaelLoc::N("Drag the toothbrush onto your belt")),
                 0, 0, 100, Height, TextSize, Colour(), kit.head, AlignX::Right, AlignY::Middle);
    text.SetWrap(false);
    float width = text.PreferredWidth() + 4;
    text.GetElement().SetPlace({.pivot = {1, 0.5f}, .size = {width, Height}});
    Element& cap = kit.Keycap(*line,
                              pad ? VaelInput::P(VaelInput::PadButton::A)
                                  : std::string(touch ? VaelLoc::T("DRAG") : VaelLoc::T("LMB")),
                              0, 0, CapHeight);
    cap.SetPlace({.pivot = {1, 0.5f}, .position = {-width - Gap, 0}, .size = cap.Place().size});
}

void SupplyWallLesson::Animate(const Places* places) {
    if (!root) return;
    float step = Time::UnscaledDelta();
    alpha = Clamp01(places ? alpha + 3 * step : alpha - 5 * step);
    group->SetAlpha(alpha);
    root->Object().SetActive(alpha > 0);
    if (alpha <= 0) started = -1;
    if (alpha <= 0 || !places) return;
    if (started < 0) started = Time::Unscaled();
    Show(*places, float(Time::Unscaled() - started));
}

void SupplyWallLesson::Show(const Places& places, float seconds) {
    auto middle = [&](const Element& place) { return place.PointTo(*root, place.Rect().Centre()); };
    auto size = [&](const Element& place) {
        engine::Rect rect = place.Rect();
        return glm::abs(place.PointTo(*root, {rect.x + rect.width, rect.y + rect.height}) -
                        place.PointTo(*root, {rect.x, rect.y}));
    };
    unit = stage->PointTo(*root, {1, 0}).x - stage->PointTo(*root, {0, 0}).x;
    Vec2 from = middle(*places.icon), to = middle(*places.slot);
    float pulse = 0.5f + 0.5f * std::sin(2 * Pi * seconds / 1.2f);

    Vec2 half = size(*places.card) / 2.0f + HoleMargin * unit;
    std::vector<VaelTutorialVeil::Hole> holes{{middle(*places.card), half, HoleRadius * unit},
                                              {to, Vec2(SlotRadius * unit), SlotRadius * unit}};
    veil->SetHoles(holes, 10 * unit);
    Colour ring = Kit::Orange().WithAlpha(0.75f + 0.25f * pulse);
    PutRing(*cardRing, holes[0].centre, half * 2.0f, HoleRadius * unit, RingWidth * unit, ring);
    PutRing(*slotRing, to, Vec2(2 * SlotRadius * unit), SlotRadius * unit, RingWidth * unit, ring);
    ShowPath(from, to, holes, seconds);

    float slotSize = size(*places.slotIcon).x;
    for (engine::Image* picture : {waiting.Get(), carried.Get()}) {
        picture->SetSprite(places.tool);
        picture->GetElement().SetTurn(places.turn);
    }
    Put(*waiting, to, Vec2(slotSize));
    waiting->SetAlpha(0.22f + 0.12f * pulse);
    ShowHand(from, places.icon->Rect().width * unit, slotSize, std::fmod(seconds, Cycle));

    if (builtFor != VaelInput::DeviceVersion()) BuildLine();
    line->SetScale(unit);
    line->SetPosition(to - Vec2(100 * unit, 0));
}

Vec2 SupplyWallLesson::Path(float share) const {
    float left = 1 - share;
    return left * left * left * path[0] + 3 * left * left * share * path[1] +
           3 * left * share * share * path[2] + share * share * share * path[3];
}

void SupplyWallLesson::ShowPath(Vec2 from, Vec2 to, const std::vector<VaelTutorialVeil::Hole>& holes,
                                float seconds) {
    constexpr int Steps = 64;
    float drop = std::abs(from.y - to.y);
    path[0] = from;
    path[1] = from - Vec2(0, 0.6f * drop);
    path[2] = to + Vec2(0, 0.75f * drop);
    path[3] = to;
    // The arrow is the part of the path between the holes.
    float first = 0, last = 1;
    for (int i = 0; i <= Steps; i++) {
        float share = float(i) / Steps;
        if (Outside(holes[0], Path(share)) < 10 * unit) first = share;
        if (last == 1 && Outside(holes[1], Path(share)) < 10 * unit) last = share;
    }
    arrow->points.clear();
    for (int i = 0; i <= Steps; i++) arrow->points.push_back(Path(Lerp(first, last, float(i) / Steps)));
    arrow->width = 14 * unit;
    arrow->outline = 4 * unit;
    arrow->headWidth = 46 * unit;
    arrow->headLength = 40 * unit;
    arrow->dash = 30 * unit;
    arrow->gap = 16 * unit;
    arrow->march = 70 * seconds * unit;
    arrow->Redraw();
}

void SupplyWallLesson::ShowHand(Vec2 from, float iconSize, float slotSize, float time) {
    float way = Smoothstep(Held, Carried, time), press = Clamp01((time - Reached) * 4),
          release = Clamp01((time - Carried) * 4);
    float seen = time < Left ? Clamp01(time / (Reached / 2)) : 1 - Clamp01((time - Left) / (Faded - Left));

    float size = (1 + 0.08f * press * (1 - way)) * Lerp(iconSize, slotSize, way * way);
    Put(*carried, Path(way), Vec2(size));
    carried->SetAlpha(time >= Reached && time < Faded ? 0.95f * seen : 0);

    Vec2 tip = Path(way);
    if (time < Reached) {
        float coming = 1 - time / Reached;
        tip = from + Vec2(110, -90) * (unit * coming * coming);
    } else if (time > Dropped) {
        tip += Vec2(40, -30) * (unit * Clamp01((time - Dropped) / (Left - Dropped)));
    }
    // Players without a mouse see no pointer: the ripple shows where to press.
    float shown = VaelInput::PadInHand() || Application::Mobile() ? 0 : seen;
    Put(*cursor, tip, Vec2(12, 20) * (2.6f * unit));
    cursor->GetElement().SetScale(1 - 0.15f * (press - release));
    cursor->SetUnit(2.6f * unit);
    cursor->SetColour(Colour(1, 1, 1, shown));

    bool dropped = time >= Carried;
    float grown = Clamp01((time - (dropped ? Carried : Reached)) * 2),
          across = (dropped ? 112 : 90) * unit * (0.7f + 0.6f * grown);
    PutRing(*ripple, dropped ? path[3] : from, Vec2(across), across, RingWidth * unit,
            Colour(1, 1, 1, time < Reached ? 0 : 0.85f * (1 - grown)));
}
