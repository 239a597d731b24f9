#include "screens/map/MapCard.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

using Kit = VaelWorkshopKit;

constexpr float CardPad = 18, LineY = 43, LineHeight = 23, LongestLine = 480, LongestOnPhones = 640,
                Beside = 26, Above = 30;
constexpr float NoteY = -56, NoteHeight = 56;
constexpr double NoteSeconds = 2.95, NoteFades = 2.6;

} // namespace

/// Draws the pale waypoint where one could be set, and the ring to aim with a pad.
class MapCard::Stake final : public Graphic {
    COMPONENT(Stake, Graphic);

public:
    void Set(bool newStake, bool newReticle) {
        if (stake == newStake && reticle == newReticle) return;
        stake = newStake;
        reticle = newReticle;
        Redraw();
    }

private:
    void Fill(GraphicMesh& mesh) override {
        Colour pale = Kit::Cream().WithAlpha(0.6f);
        if (stake) {
            Vec2 head = map_symbol::Waypoint(mesh, Vec2(0), 26, 1, pale, Kit::Deep().WithAlpha(0.6f));
            VaelUiDraw::Line(mesh, head - Vec2(4, 0), head + Vec2(4, 0), 2, Kit::Cream());
            VaelUiDraw::Line(mesh, head - Vec2(0, 4), head + Vec2(0, 4), 2, Kit::Cream());
        }
        if (!reticle) return;
        VaelUiDraw::Arc(mesh, Vec2(0), 11, 2, 0, 360, Kit::Cream(), false);
        VaelUiDraw::Disc(mesh, Vec2(0), 3, Kit::Orange());
    }
    bool stake = false, reticle = false;
};

void MapCard::Build(UiParent root) {
    Kit kit;
    // A canvas of its own, because the card follows the pointer.
    auto& canvas = VaelUiKey::Child<engine::Canvas>(root, "Pointing");
    canvas.SetTakesPointer(false);
    layer = canvas.Object().Get<Element>();
    layer->Stretch();
    stake = VaelUiKey::Child<Stake>(canvas, "Faint stake");
    stake->GetElement().SetSize(Vec2(0));

    card = kit.Plate(canvas, "Pointing at", 0, 0, 300, 96, false, false);
    card->SetPlace({.pivot = {0, 1}, .size = {300, 96}});
    cardGroup = card->Object().GetOrAdd<Group>();
    dot = kit.Part<MapSymbol>(*card, "Dot");
    Kit::Place(dot->GetElement(), CardPad, 19, 15, 15);
    title = kit.Head(*card, "", 42, 20, 600, 0, 21);
    line = kit.Text(*card, "", CardPad, LineY, 900, LineHeight, 16, Kit::Soft());
    hint = kit.Text(*card, "", CardPad, 66, 900, 22, 14, Kit::Muted());
    hint->SetWrap(false);
    for (engine::Text* text : {line.Get(), hint.Get()}) text->SetOverflow(Overflow::Show);

    note = kit.Plate(canvas, "Note", 0, 0, 300, NoteHeight, false, false);
    note->SetPlace(
        {.lowAnchor = {0.5f, 1}, .highAnchor = {0.5f, 1}, .position = {0, NoteY}, .size = {300, NoteHeight}});
    noteGroup = note->Object().GetOrAdd<Group>();
    noteDot = kit.Part<MapSymbol>(*note, "Dot");
    noteDot->SetKind(MapSymbol::Kind::Dot);
    Kit::Place(noteDot->GetElement(), 28, (NoteHeight - 10) / 2, 10, 10);
    noteText =
        kit.Text(*note, "", 50, 0, 900, NoteHeight, 19, Kit::Cream(), nullptr, AlignX::Left, AlignY::Midline);
    noteText->SetWrap(false);
    noteText->SetOverflow(Overflow::Show);
    Hide();
}

// The card

void MapCard::Tell(uint64_t newKey, const Subject& subject) {
    if (std::exchange(key, newKey) != newKey) toldAt = Time::Unscaled();
    dot->SetColour(subject.colour);
    title->SetText(subject.title);
    line->SetText(subject.line);
    hint->SetText(subject.hint);
    // Long texts, such as the stories of old landers, take up several lines.
    float longest = Application::Mobile() ? LongestOnPhones : LongestLine; // letters are larger on phones
    float width =
        std::ceil(std::max({title->PreferredWidth() + 24, std::min(line->PreferredWidth() + 1, longest),
                            hint->PreferredWidth()}));
    float height = std::max(LineHeight, line->PreferredHeight(width));
    Kit::Place(line->GetElement(), CardPad, LineY, width, height);
    Kit::Place(hint->GetElement(), CardPad, LineY + height, 900, 22);
    card->SetSize({width + 2 * CardPad, LineY + height + 30});
}

void MapCard::Hide() { key = 0; }

/// The card opens towards the middle of the window and never leaves it.
void MapCard::ShowCard(const std::optional<Vec2>& place) {
    card->Object().SetActive(key != 0 && place);
    if (!key || !place) return;
    Vec2 half = layer->RectSize() / 2.0f;
    float width = card->RectSize().x, height = card->RectSize().y;
    float x = place->x > 0 ? place->x - Beside - width : place->x + Beside;
    x = std::max(std::min(x, half.x - 20 - width), 20 - half.x);
    float y = std::max(std::min(place->y + Above, half.y - 40), 90 + height - half.y);
    card->SetPosition({x, y});
    cardGroup->SetAlpha(Smoothstep(float((Time::Unscaled() - toldAt) / 0.12)));
}

// Notes

void MapCard::Say(Note kind, std::string_view words, std::string_view detail) {
    std::string text(words);
    if (!detail.empty()) text += Format("<color={}><size=85%>   {}</size></color>", Kit::MutedHex, detail);
    noteText->SetText(text);
    noteDot->SetColour(kind == Note::Sending                            ? Kit::Soft()
                       : kind == Note::Removed || kind == Note::Refused ? Kit::Red()
                                                                        : Kit::Orange());
    note->SetWidth(std::ceil(noteText->PreferredWidth()) + 78);
    noteAt = Time::Unscaled();
}

void MapCard::ShowNote() const {
    double t = Time::Unscaled() - noteAt;
    note->Object().SetActive(t <= NoteSeconds);
    if (t > NoteSeconds) return;
    float there = Smoothstep(float(4 * t)),
          leaving = Smoothstep(float((t - NoteFades) / (NoteSeconds - NoteFades)));
    note->SetPosition({0, (1 - there) * 8 + NoteY});
    noteGroup->SetAlpha(there * (1 - leaving));
}

void MapCard::Show(const Aim& aim) {
    ShowCard(aim.card);
    ShowNote();
    stake->Set(aim.stake.has_value(), aim.reticle);
    stake->GetElement().SetPosition(aim.stake.value_or(Vec2(0)));
}
