#include "screens/map/MapMarks.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/map/VaelLandmarks.h"
#include "screens/map/MapSymbols.h"
#include "screens/map/MapView.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelUiDraw.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/map/WorldLandmarks.h"

#include <algorithm>

namespace {

using Kit = VaelWorkshopKit;
using Kind = MapMark::Kind;

constexpr float StakeHeight = 26, FarStake = 15.6f, HeadAt = 36, FlagSize = 17;
constexpr float PickRadius = 20, FlagPick = 13;
constexpr float MountainRim = 1.04f; // the rim's radius with room for mountains, in radii of the moon
constexpr float BesideRim = 8, CompassOff = 20, LetterOff = 16;
// Space that panels and keys need at the window's edges, in units of the frame.
constexpr float PanelsEnd = 494, KeysEnd = 110;
constexpr float LabelAt = 14, LabelHeight = 18, LabelWidth = 260;
constexpr float DropSeconds = 0.35f;
constexpr TextShadow Shadow{{0, 0, 0, 0.85f}, {0, -0.2f}, 0.8f, 0.6f}; // for letters on bright ground
constexpr Colour Shade{0, 0, 0, 0.6f};

Colour Faded(const Colour& colour, float alpha) { return colour.WithAlpha(colour.a * alpha); }

bool Overlap(const engine::Rect& a, const engine::Rect& b) {
    return a.Right() > b.x && b.Right() > a.x && a.Top() > b.y && b.Top() > a.y;
}

} // namespace

/// Draws the symbols of all marks into one mesh, which is rebuilt every frame.
class MapMarks::Layer final : public Graphic {
    COMPONENT(Layer, Graphic);

public:
    const MapMarks* marks = nullptr;
    std::optional<Vec2> north;
    float rim = 0;

private:
    void Fill(GraphicMesh& mesh) override {
        if (!marks) return;
        for (const Flag& flag : marks->flags) {
            bool site = VaelLandmarks::All()[size_t(flag.landmark)].IsSite();
            (site ? map_symbol::Site : map_symbol::Flag)(mesh, flag.at, FlagSize,
                                                         Kit::Cream().WithAlpha(0.95f));
        }
        DrawTicks(mesh);
        for (const Mark& mark : marks->marks) Draw(mesh, mark);
    }

    void DrawTicks(GraphicMesh& mesh) const {
        if (!north) return;
        Vec2 way = *north;
        for (int i = 0; i < 4; i++, way = {way.y, -way.x}) {
            float out = std::min(rim + CompassOff, marks->EdgeLimit(way));
            Colour colour{1, 1, 1, 0.8f};
            VaelUiDraw::Bar(mesh, way * (out - 5), way * (out + 5), 2, colour, colour);
        }
    }

    static void Draw(GraphicMesh& mesh, const Mark& mark) {
        float size = mark.far ? 0.85f : 1;
        auto faded = [&](const Colour& colour) { return Faded(colour, mark.alpha); };
        switch (mark.what.kind) {
        case Kind::Station: {
            Colour colour = mark.found ? Kit::Orange() : Kit::Soft();
            float width = mark.lit ? 22.0f : 16.0f;
            VaelUiDraw::Disc(mesh, mark.at, width, faded({0, 0, 0, 0.85f}), {0, 0, 0, 0});
            map_symbol::Station(mesh, mark.at, width, faded(colour));
            break;
        }
        case Kind::Vehicle:
            VaelUiDraw::Disc(mesh, mark.at, 17 * size, faded({0, 0, 0, 0.65f}), {0, 0, 0, 0});
            map_symbol::Vehicle(mesh, mark.at, 19 * size, mark.turn, faded(Kit::Cream()));
            break;
        case Kind::Crewmate: {
            float width = (mark.you ? 20.0f : 16.0f) * size;
            if (mark.you && !mark.far) {
                float phase = float(FloorMod(Time::Unscaled() * 0.6, 1.0));
                VaelUiDraw::Arc(mesh, mark.at, 9 + 15 * phase, 2, 0, 360,
                                faded(Kit::Cream().WithAlpha((1 - phase) * 0.6f)), false);
            }
            map_symbol::Chevron(mesh, mark.at, width + 7, mark.turn, faded(Shade));
            map_symbol::Chevron(mesh, mark.at, width, mark.turn,
                                faded(mark.you ? Kit::Cream() : Kit::Soft()));
            break;
        }
        case Kind::Waypoint: {
            Colour face = mark.lit ? Kit::Orange() : Kit::Deep().WithAlpha(0.92f);
            map_symbol::Waypoint(mesh, mark.at, mark.far ? FarStake : StakeHeight, mark.grown,
                                 faded(mark.lit ? Kit::Orange() : Kit::Cream()), faded(face));
            break;
        }
        }
    }
};

// Building the marks

void MapMarks::Build(UiParent root, float scale) {
    frameScale = scale;
    // The marks change every frame, so they have a canvas of their own.
    auto& canvas = VaelUiKey::Child<engine::Canvas>(root, "Markers");
    canvas.SetTakesPointer(false);
    layer = canvas.Object().Get<Element>();
    layer->Stretch();
    drawing = VaelUiKey::Child<Layer>(canvas, "Signs");
    drawing->GetElement().SetPlace({.size = Vec2(0)});
    drawing->marks = this;
    Kit kit;
    constexpr const char* Letters[] = {VaelLoc::N("N"), VaelLoc::N("E"), VaelLoc::N("S"), VaelLoc::N("W")};
    for (size_t i = 0; i < winds.size(); i++) {
        winds[i] = VaelUiKey::Child<Text>(canvas, Letters[i]);
        winds[i]->SetStyle(
            {.font = kit.head, .size = 17, .alignX = AlignX::Centre, .alignY = AlignY::Midline});
        winds[i]->SetText(VaelLoc::T(Letters[i]));
        winds[i]->SetShadow(Shadow);
        winds[i]->GetElement().SetSize({30, 32});
    }
    namesOld = true;
}

// Placing the marks

/// How far from the middle a mark in the direction of `at` may be without being covered by panels.
float MapMarks::EdgeLimit(Vec2 at) const {
    Vec2 way = Dot(at, at) > 1e-6f ? glm::abs(Normalize(at)) : Vec2(0, 1);
    Vec2 half = glm::max(layer->RectSize() / 2.0f - Vec2(PanelsEnd, KeysEnd) * frameScale, Vec2(80));
    return std::min(way.x > 1e-4f ? half.x / way.x : 1e9f, way.y > 1e-4f ? half.y / way.y : 1e9f);
}

float MapMarks::Rim(const MapView& view) const {
    return view.Radius() * MountainRim * layer->RectSize().y / 2;
}

void MapMarks::Show(VaelWorld& of, const MapView& view, const MapMark& player, const Hints& hints) {
    world = of;
    std::swap(last, marks);
    marks.clear();
    ListMarks(of, listed);
    int number = 0;
    for (const MapMark& what : listed) {
        Place(view, what, hints);
        if (what.kind != Kind::Waypoint) continue;
        number++;
        if (!marks.empty() && marks.back().what.Same(what)) marks.back().number = number;
    }
    Place(view, player, hints, true);
    NameMarks();
    PlaceFlags(of, view);
    namesOld = false;
    pointer = hints.pointer ? ToUnits(*hints.pointer) : Vec2(1e6f);
    const Mark* at = hints.pointer ? At(*hints.pointer) : nullptr;
    pointed = at ? int(at - marks.data()) : -1;
    if (at && at->what.kind == Kind::Waypoint) marks[size_t(pointed)].lit = true;
    ShowCompass(view);
    ShowLabels();
    drawing->Redraw();
}

/// Names are only looked up again when the marks have changed, or after some time.
void MapMarks::NameMarks() {
    for (size_t i = 0; i < marks.size(); i++) {
        Mark& mark = marks[i];
        if (!namesOld && i < last.size() && last[i].what.Same(mark.what) && last[i].you == mark.you) {
            mark.name = std::move(last[i].name);
            mark.label = std::move(last[i].label);
            continue;
        }
        mark.name = mark.you ? std::string(VaelLoc::T("You")) : NameOf(*world, mark.what);
        mark.label = mark.what.kind == Kind::Station ? ToUpper(mark.name, VaelLoc::Culture()) : mark.name;
    }
}

void MapMarks::Place(const MapView& view, MapMark what, const Hints& hints, bool you) {
    // Marks appear one after another, `Stagger` seconds apart. The first one begins `Appears` seconds after
    // the moon.
    constexpr float Stagger = 0.03f, Appears = 0.3f;
    Mark mark{.what = what, .you = you};
    std::optional<Vec2> seen = view.ScreenOf(mark.Direction());
    bool isStation = what.kind == Kind::Station;
    std::optional<Vec2> pixel = seen || isStation ? seen : view.Projected(mark.Direction());
    if (!pixel) return;
    Vec2 place = layer->FromScreen(*pixel);
    float limit = EdgeLimit(place);
    mark.at = place;
    if (!seen) {
        Vec2 way = Dot(place, place) > 1e-4f ? Normalize(place) : Vec2(0, 1);
        mark.at = way * std::min(Rim(view) + BesideRim, limit);
        mark.far = true;
    } else if (Length(place) > limit && !isStation) {
        mark.at = Normalize(place) * limit;
        mark.far = true;
    }
    if (what.ahead != Vec3(0) && seen) mark.turn = view.TurnOf(mark.Direction(), what.ahead);
    if (isStation) {
        mark.found = world->stations.IsFound(int(what.id));
        mark.lit = int(what.id) == hints.armed;
    }
    if (what.kind == Kind::Waypoint) {
        mark.lit = int32_t(what.id) == hints.selected || int32_t(what.id) == hints.pointedRow;
        if (int32_t(what.id) == hints.dropped) mark.grown = Smoothstep(hints.droppedFor / DropSeconds);
    }
    mark.alpha =
        (mark.far ? 0.55f : 1) * Smoothstep((hints.age - Appears - Stagger * float(marks.size())) / 0.3f);
    marks.push_back(std::move(mark));
}

void MapMarks::PlaceFlags(const VaelWorld& of, const MapView& view) {
    if (namesOld) {
        raised.clear();
        for (const VaelLandmark& landmark : VaelLandmarks::All())
            if (of.landmarks.IsThere(landmark.index) && of.landmarks.IsRaised(landmark.index))
                raised.push_back(landmark.index);
    }
    flags.clear();
    for (int landmark : raised) {
        if (std::optional<Vec2> pixel = view.ScreenOf(of.landmarks.Direction(landmark)))
            flags.push_back({landmark, layer->FromScreen(*pixel)});
    }
}

// What is under the pointer

const MapMarks::Mark* MapMarks::At(Vec2 pixel) const {
    Vec2 there = ToUnits(pixel);
    float nearest = PickRadius;
    const Mark* found = nullptr;
    bool keeps = Time::Unscaled() < keptUntil && Distance(there, keptAt) < PickRadius;
    for (const Mark& mark : marks) {
        if (keeps && mark.what.Same(kept)) return &mark;
        float away = Distance(there, mark.at);
        if (mark.what.kind == Kind::Waypoint) {
            Vec2 head = mark.at + Vec2(0, mark.far ? FarStake + 10 : HeadAt);
            away = std::min(away, Distance(there, head) - 4);
        }
        if (away < nearest) {
            nearest = away;
            found = &mark;
        }
    }
    return found;
}

void MapMarks::Keep(const Mark& mark, Vec2 pixel, double seconds) {
    kept = mark.what;
    keptAt = ToUnits(pixel);
    keptUntil = Time::Unscaled() + seconds;
}

int MapMarks::PointedLandmark() const {
    float nearest = FlagPick;
    int found = -1;
    for (const Flag& flag : flags) {
        float away = Distance(pointer, flag.at + Vec2(0, FlagSize * 0.45f));
        if (away < nearest) {
            nearest = away;
            found = flag.landmark;
        }
    }
    return found;
}

// Labels

void MapMarks::ShowCompass(const MapView& view) {
    if (std::optional<Vec2> north = view.North()) drawing->north = north;
    drawing->rim = Rim(view);
    if (!drawing->north) return;
    Vec2 way = *drawing->north;
    for (size_t i = 0; i < winds.size(); i++, way = {way.y, -way.x})
        winds[i]->GetElement().SetPosition(way *
                                           (std::min(drawing->rim + CompassOff, EdgeLimit(way)) + LetterOff));
}

void MapMarks::AddLabel() {
    VaelWorkshopKit kit;
    auto add = [&](const char* name, const TextStyle& style) {
        Text& text = *VaelUiKey::Make<Text>(name, layer).Get<Text>();
        text.SetStyle(style);
        text.SetShadow(Shadow);
        return Ref<Text>(text);
    };
    Label& label = labels.emplace_back();
    label.name = add("Name", {.font = kit.text, .size = 14, .alignY = AlignY::Midline, .wrap = false});
    label.name->GetElement().SetPlace({.pivot = {0, 0.5f}, .size = {LabelWidth, 24}});
    label.number =
        add("Number", {.font = kit.head, .size = 13, .alignX = AlignX::Centre, .alignY = AlignY::Midline});
    label.number->GetElement().SetSize({30, 26});
}

void MapMarks::ShowNumber(const Mark& mark, Text& number) {
    bool shown = mark.what.kind == Kind::Waypoint;
    number.SetEnabled(shown);
    if (!shown) return;
    number.SetNumber("{0}", mark.number);
    number.SetColour((mark.lit ? Colour() : Kit::Cream()).WithAlpha(mark.alpha * mark.grown));
    number.GetElement().SetPosition(mark.at +
                                    Vec2(0, (mark.far ? FarStake : StakeHeight) * mark.grown + 10.5f));
}

/// Shows labels in order of priority. One that would cover another label, a letter of the compass, a waypoint
/// or the player is left out, except for the player's own.
void MapMarks::ShowLabels() {
    while (labels.size() < marks.size()) AddLabel();
    for (size_t i = marks.size(); i < labels.size(); i++) {
        labels[i].name->SetEnabled(false);
        labels[i].number->SetEnabled(false);
    }
    taken.clear();
    for (const Ref<Text>& wind : winds) {
        Vec2 place = wind->GetElement().Place().position;
        taken.push_back({place.x - 8, place.y - 9, 16, 18});
    }
    for (size_t i = 0; i < marks.size(); i++) {
        const Mark& mark = marks[i];
        if (mark.you) taken.push_back({mark.at.x - 11, mark.at.y - 11, 22, 22});
        if (mark.what.kind == Kind::Waypoint) taken.push_back({mark.at.x - 12, mark.at.y, 24, 48});
        ShowNumber(mark, *labels[i].number);
        labels[i].name->SetEnabled(false);
    }
    for (int weight = 0; weight < 4; weight++) {
        for (size_t i = 0; i < marks.size(); i++) {
            bool covered = int(i) == pointed && marks[i].at.x <= 0; // by the card, which shows the name
            if (WeightOf(marks[i]) == weight && !marks[i].far && !covered)
                ShowName(marks[i], *labels[i].name);
        }
    }
}

int MapMarks::WeightOf(const Mark& mark) {
    if (mark.you) return 0;
    switch (mark.what.kind) {
    case Kind::Crewmate:
        return 1;
    case Kind::Station:
        return 2;
    case Kind::Vehicle:
        return 3;
    case Kind::Waypoint:
        return 4; // never shown: a waypoint has a number instead of a name
    }
    return 4;
}

void MapMarks::ShowName(const Mark& mark, Text& name) {
    bool small = mark.what.kind == Kind::Station || mark.what.kind == Kind::Vehicle;
    name.SetSize(small ? 14 : 16);
    name.SetCharacterSpacing(small ? 1.5f : 0);
    name.SetText(mark.label);
    engine::Rect box{mark.at.x + LabelAt, mark.at.y - LabelHeight / 2, name.PreferredWidth(), LabelHeight};
    if (!mark.you && std::ranges::any_of(taken, [&](auto& other) { return Overlap(box, other); })) return;
    taken.push_back(box);
    Colour colour = mark.you                                        ? Kit::Cream()
                    : mark.lit                                      ? Kit::Orange()
                    : mark.what.kind == Kind::Station && mark.found ? Kit::Cream()
                                                                    : Kit::Soft();
    name.SetColour(colour.WithAlpha(mark.alpha));
    name.GetElement().SetPosition(mark.at + Vec2(LabelAt, 0));
    name.SetEnabled(true);
}
