#include "screens/audio/RadioQueue.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollView.h"
#include "play/audio/radio/RadioWords.h"
#include "rules/audio/RadioTimeline.h"
#include "screens/audio/VaelRadioMenu.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/VaelUiSpectrum.h"

#include <algorithm>

namespace {

using Op = VaelRadioOp;
using Sign = VaelRadioGlyph::Shape;

constexpr float Width = 494, Height = 496;

} // namespace

void RadioQueue::Build(VaelRadioMenu& owner, RadioKit& kit, UiParent card) {
    menu = &owner;
    kit.Heading(card, VaelLoc::T("UP NEXT"), 26, 16, 200);
    summary = kit.Line(card, 26, 42, 214, 14, VaelMenuKit::Muted());
    kit.Pill(card, VaelLoc::T("SHUFFLE"), 244, 24, 126, 36,
             [this] { menu->Do(Op::Shuffle, VaelRadioMenu::Seed()); });
    kit.Pill(card, VaelLoc::T("CLEAR"), 380, 24, 112, 36, [this] { menu->Do(Op::Clear); });
    scroll = kit.List(card, "Queue", 12, 80, Width, Height);
    for (int i = 0; i < Rows; i++) MakeRow(kit, rows[size_t(i)], i);
}

void RadioQueue::MakeRow(RadioKit& kit, Row& row, int number) {
    VaelHudPanel& back = kit.Panel(scroll->Content(), "Track", 0, RadioKit::RowPitch * float(number),
                                   Width - 10, RadioKit::RowHeight, {1, 1, 1, 0.05f}, 14);
    row.back = back;
    row.place = back.GetElement();
    // The row's clickable part ends before its buttons. If it lay under them, the arrow keys couldn't move
    // from it to them.
    VaelHudPanel& body = kit.Panel(back, "Body", 0, 0, 350, RadioKit::RowHeight, {0, 0, 0, 0}, 14);
    row.buttons[0] = kit.Press(body, [this, &row] { menu->Do(Op::Jump, row.uid); });
    row.buttons[0]->SetTarget(&back);
    row.number = kit.Line(back, 6, 0, 44, 17, VaelMenuKit::Muted(), true, AlignX::Centre);
    row.number->GetElement().SetHeight(RadioKit::RowHeight);
    Element& place = kit.Rect(back, "Playing", 14, 14, 26, 28);
    // The bars change every frame, so they have a canvas of their own.
    place.Object().GetOrAdd<engine::Canvas>();
    row.bars = kit.Rect(place, "Bars", 0, 0, 26, 28).Object().GetOrAdd<VaelUiSpectrum>();
    row.bars->gap = 0.3f;
    row.bars->low = row.bars->high = VaelMenuKit::Orange();
    row.bars->cap = {0, 0, 0, 0};
    row.bars->SetTakesPointer(false);
    row.title = kit.Line(back, 54, 3, 234, 17, VaelMenuKit::White(), true);
    row.detail = kit.Line(back, 54, 28, 234, 12, VaelMenuKit::Muted());
    row.length = kit.Line(back, 288, 0, 58, 14, VaelMenuKit::Muted(), false, AlignX::Right);
    row.length->GetElement().SetHeight(RadioKit::RowHeight);
    constexpr float Size = 34, Y = 11;
    row.buttons[1] =
        kit.Round(back, "Up", 356, Y, Size, Sign::Up, [this, &row] { Move(row.uid, -1); }).button;
    row.buttons[2] =
        kit.Round(back, "Down", 396, Y, Size, Sign::Down, [this, &row] { Move(row.uid, 1); }).button;
    row.buttons[3] =
        kit.Round(back, "Remove", 436, Y, Size, Sign::Bin, [this, &row] { menu->Do(Op::Remove, row.uid); })
            .button;
}

void RadioQueue::Move(int32_t uid, int by) {
    int index = radio::IndexOf(menu->State(), uid);
    if (index >= 0) menu->Do(Op::Move, uid, index + by);
}

void RadioQueue::Show(const VaelRadioState& radio, int playing) {
    float seconds = 0;
    for (const auto& entry : radio.queue) seconds += radio::Length(entry.track);
    std::string time = radio::Clock(seconds);
    summary->SetText(radio.queue.size() == 1 ? VaelLoc::F("{0} track · {1}", 1, time)
                                             : VaelLoc::F("{0} tracks · {1}", radio.queue.size(), time));
    int count = int(radio.queue.size());
    scroll->Content()->SetHeight(RadioKit::RowPitch * float(count));
    first = std::clamp(int(scroll->Position() / RadioKit::RowPitch) - 1, 0, std::max(count - Rows, 0));

    // The selection follows its track to another row, as long as the track has one.
    int32_t selected = 0;
    size_t button = 0;
    for (const Row& row : rows) {
        for (size_t i = 0; i < row.buttons.size(); i++)
            if (EventSystem::Selected() == &row.buttons[i]->Object()) {
                selected = row.uid;
                button = i;
            }
    }
    for (int index = first; index < first + Rows; index++)
        ShowRow(rows[size_t(index % Rows)], radio, index, playing);
    if (selected) FollowSelection(radio, selected, button);
}

void RadioQueue::ShowRow(Row& row, const VaelRadioState& radio, int index, int playing) {
    bool exists = index < int(radio.queue.size());
    row.back->Object().SetActive(exists);
    row.uid = 0;
    if (!exists) return;
    const VaelRadioState::Entry& entry = radio.queue[size_t(index)];
    const VaelRadioTrack* track = VaelRadioCatalog::Find(entry.track);
    bool plays = index == playing;
    row.uid = entry.uid;
    row.place->SetPosition({0, -RadioKit::RowPitch * float(index)});
    row.back->SetColour(plays ? Colour{1, 0.69f, 0.22f, 0.16f} : Colour{1, 1, 1, 0.05f});
    row.number->SetText(std::to_string(index + 1));
    row.number->Object().SetActive(!plays);
    row.bars->Object().SetActive(plays);
    row.title->SetText(track ? track->title : entry.track);
    row.title->SetColour(plays ? VaelMenuKit::Orange() : VaelMenuKit::White());
    row.detail->SetText(entry.by.empty() ? "Vael Radio" : radio::AddedBy(entry.by));
    row.length->SetText(radio::Clock(radio::Length(entry.track)));
}

void RadioQueue::FollowSelection(const VaelRadioState& radio, int32_t uid, size_t button) {
    int index = radio::IndexOf(radio, uid);
    if (index < first || index >= first + Rows) return;
    Button& wanted = *rows[size_t(index % Rows)].buttons[button];
    if (EventSystem::Selected() != &wanted.Object()) wanted.Select();
}

void RadioQueue::Animate(std::span<const float> spectrum) {
    int wanted = int(scroll->Position() / RadioKit::RowPitch) - 1;
    int count = int(menu->State().queue.size());
    if (std::clamp(wanted, 0, std::max(count - Rows, 0)) != first) Show(menu->State(), menu->Moment().index);
    std::array<float, 4> levels{};
    if (spectrum.size() >= 24) levels = {spectrum[2], spectrum[9], spectrum[16], spectrum[23]};
    for (const Row& row : rows)
        if (row.bars->Running()) row.bars->Show(levels);
}
