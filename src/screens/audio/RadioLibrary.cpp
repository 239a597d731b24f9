#include "screens/audio/RadioLibrary.h"
#include "engine/core/Log.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/ScrollView.h"
#include "play/audio/radio/RadioWords.h"
#include "rules/audio/RadioTimeline.h"
#include "screens/audio/VaelRadioMenu.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/VaelUiCover.h"

namespace {

using Op = VaelRadioOp;
using Sign = VaelRadioGlyph::Shape;

constexpr float X = 24, Width = 362;
constexpr float ListY = 96, ListHeight = 206, MixesY = 314, FirstSlot = 370, SlotPitch = 54, SlotHeight = 50;

} // namespace

void RadioLibrary::Build(VaelRadioMenu& owner, RadioKit& kit, UiParent card) {
    menu = &owner;
    auto tracks = VaelRadioCatalog::Tracks();
    kit.Heading(card, VaelLoc::T("LIBRARY"), X, 16, 200);
    kit.Line(card, X + 200, 16, Width - 200, 14, VaelMenuKit::Muted(), false, AlignX::Right)
        .SetText(VaelLoc::F("{0} tracks", tracks.size()));
    auto mood = [&](std::string_view label, float x, VaelRadioMood wanted) {
        return Ref(kit.Pill(card, label, x, 50, (Width - 10) / 2, 36,
                            [this, wanted] { menu->Do(Op::Playlist, int(wanted), VaelRadioMenu::Seed()); }));
    };
    chill = mood(VaelLoc::T("CHILL"), X, VaelRadioMood::Chill);
    upbeat = mood(VaelLoc::T("NOT CHILL"), X + (Width + 10) / 2, VaelRadioMood::Upbeat);

    Element& list = *kit.List(card, "Tracks", 12, ListY, 386, ListHeight).Content();
    list.SetHeight(RadioKit::RowPitch * float(tracks.size()));
    for (size_t i = 0; i < tracks.size(); i++) MakeRow(kit, list, tracks[i], int(i));

    kit.Box(card, "Rule", X, MixesY - 6, Width, 1, VaelMenuKit::Rule());
    kit.Heading(card, VaelLoc::T("CREW MIXES"), X, MixesY, Width);
    kit.Line(card, X, MixesY + 26, Width, 13, VaelMenuKit::Muted())
        .SetText(VaelLoc::T("Save the queue, load it again any shift"));
    for (int i = 0; i < VaelRadioState::MaxMixes; i++) MakeSlot(kit, card, i);
}

void RadioLibrary::MakeRow(RadioKit& kit, Element& list, const VaelRadioTrack& track, int number) {
    VaelHudPanel& row = kit.Panel(list, track.title, 0, RadioKit::RowPitch * float(number), 376,
                                  RadioKit::RowHeight, {1, 1, 1, 0.05f}, 14);
    Element& picture = kit.Rect(row, "Cover", 8, 6, 44, 44);
    // The cover changes every frame, so it has a canvas of its own.
    picture.Object().GetOrAdd<engine::Canvas>();
    picture.Object().GetOrAdd<ElementClip>().SetRadius(8);
    auto& cover = kit.Rect(picture, "Art", 0, 0, 44, 44).Object().GetOrAdd<VaelUiCover>();
    cover.Show(track);
    cover.SetTakesPointer(false);
    kit.Line(row, 62, 3, 214, 16, VaelMenuKit::White(), true).SetText(track.title);
    bool calm = track.mood == VaelRadioMood::Chill;
    kit.Line(row, 62, 28, 214, 12, VaelMenuKit::Muted())
        .SetText(Format("{}  ·  {}", radio::Clock(track.length),
                        calm ? VaelLoc::T("chill") : VaelLoc::T("not chill")));
    constexpr float Size = 36, Y = 10;
    kit.Round(row, "Play next", 288, Y, Size, Sign::PlayNext,
              [this, id = track.id] { menu->Do(Op::AddNext, 0, 0, 0, id); });
    kit.Round(row, "Add", 330, Y, Size, Sign::Plus,
              [this, id = track.id] { menu->Do(Op::Add, 0, 0, 0, id); });
}

void RadioLibrary::MakeSlot(RadioKit& kit, UiParent card, int number) {
    float y = FirstSlot + SlotPitch * float(number);
    VaelHudPanel& back = kit.Panel(card, "Mix", 16, y, 378, SlotHeight, {1, 1, 1, 0.04f}, 12);
    Slot& slot = slots[size_t(number)];
    slot.name = kit.Line(back, 12, 0, 188, 15, VaelMenuKit::White(), true);
    slot.detail = kit.Line(back, 12, 24, 188, 11, VaelMenuKit::Muted());
    slot.load =
        kit.Pill(back, VaelLoc::T("LOAD"), 204, 8, 80, 34, [this, number] { menu->Do(Op::LoadMix, number); });
    kit.Pill(back, VaelLoc::T("SAVE"), 290, 8, 80, 34,
             [this, number] { menu->Do(Op::SaveMix, number, 0, 0, radio::MixName()); });
}

void RadioLibrary::Show(const VaelRadioState& radio) {
    std::optional<VaelRadioMood> mood = radio::Mood(radio);
    RadioKit::Light(*chill, mood == VaelRadioMood::Chill);
    RadioKit::Light(*upbeat, mood == VaelRadioMood::Upbeat);
    upbeat->SetInteractable(VaelRadioCatalog::Count(VaelRadioMood::Upbeat) > 0);
    for (size_t i = 0; i < slots.size(); i++) {
        const auto& mix = radio.mixes[i];
        const Slot& slot = slots[i];
        bool filled = mix && !mix->tracks.empty();
        slot.load->SetInteractable(filled);
        slot.name->SetColour(filled ? VaelMenuKit::White() : RadioKit::Dim);
        if (!filled) {
            slot.name->SetText(VaelLoc::F("Empty slot {0}", i + 1));
            slot.detail->SetText(VaelLoc::T("Save the queue here"));
            continue;
        }
        slot.name->SetText(radio::MixTitle(mix->name, int(i)));
        float seconds = 0;
        for (const std::string& track : mix->tracks) seconds += radio::Length(track);
        slot.detail->SetText(VaelLoc::F("{0} tracks · {1}", mix->tracks.size(), radio::Clock(seconds)));
    }
}
