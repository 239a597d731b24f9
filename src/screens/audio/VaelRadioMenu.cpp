#include "screens/audio/VaelRadioMenu.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/EventSystem.h"
#include "play/audio/radio/RadioWords.h"
#include "play/audio/radio/VaelRadioPlayer.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/audio/RadioTimeline.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/graphics/VaelUiCover.h"
#include "ui/graphics/VaelUiSpectrum.h"
#include "world/VaelWorld.h"
#include "world/audio/WorldRadio.h"

#include <climits>

namespace {

using Op = VaelRadioOp;
using Sign = VaelRadioGlyph::Shape;
using Pad = VaelInput::PadButton;

constexpr float W = 1500, H = 830; // width and height of the radio's window, before `Enlarged`
constexpr float Enlarged = 1.2f;   // scale of the radio's window, so that its letters stay readable
constexpr float LeftX = 28, LeftW = 472, MidX = 520, ColumnW = 518, RightX = 1062, RightW = 410;
constexpr double SeekDelay = 0.3; // seconds after the track knob's last move until the track jumps
constexpr float GrowSeconds = 0.28f, GrowFrom = 0.9f;

} // namespace

const VaelRadioState& VaelRadioMenu::State() const { return WorldOf(*this)->radio.State(); }

VaelRadioState::Moment VaelRadioMenu::Moment() const { return WorldOf(*this)->radio.Now(); }

void VaelRadioMenu::Do(Op op, int a, int b, float value, std::string text) {
    if (WorldOf(*this) && WorldOf(*this)->radio.Command({op, a, b, value, std::move(text)})) Refresh();
}

int VaelRadioMenu::Seed() { return random::Range(1, INT_MAX); }

void VaelRadioMenu::OnOpened() {
    openedAt = Time::Unscaled();
    seekAt = 0;
}

void VaelRadioMenu::OnClosed() {
    if (seekAt > 0 && WorldOf(*this)) Seek();
    VaelUserSettings::Current().Save();
}

// Building the screen

void VaelRadioMenu::Build() {
    RadioKit kit;
    frame = kit.Rect(Stage(), "Radio window", 0, 0, W, H);
    frame->SetPlace({.size = {W, H}, .scale = Vec2(Enlarged)});
    kit.Panel(frame, "Shadow", 6, 14, W, H, {0, 0, 0, 0.38f}, 36);
    kit.Glass(frame, "Card", 0, 0, W, H, 36, true)
        .SetTint({{0.13f, 0.17f, 0.26f, 0.97f}, {0.08f, 0.11f, 0.17f, 0.98f}, {0.86f, 0.91f, 1, 0.32f}});
    VaelHudPanel& tab = kit.Panel(frame, "Tab", 46, -22, 250, 46, VaelMenuKit::Orange(), 23);
    Text& name = kit.Line(tab, 0, 0, 250, 17, RadioKit::Ink, true, AlignX::Centre);
    name.SetText("VAEL RADIO");
    name.SetCharacterSpacing(3);
    name.GetElement().SetHeight(46);

    BuildNowPlaying(kit, *frame);
    queue.Build(*this, kit, kit.Card(frame, "Up next", MidX, 32, ColumnW, 592));
    library.Build(*this, kit, kit.Card(frame, "Library", RightX, 32, RightW, 592));
    BuildHeard(kit, *frame);
    BuildYou(kit, *frame);

    constexpr float KeysY = -31, Cap = 46;
    if (!Application::Mobile()) {
        float back = kit.KeyHint(frame, VaelInput::Back.Label(), 1244, KeysY, Cap, VaelLoc::T("CLOSE"));
        kit.KeyHint(frame, VaelInput::Interact.Label(), back - 8 - Cap, KeysY, Cap, "");
    }
    Element& cross =
        kit.Round(frame, "Close radio", W - 62, -30, 62, Sign::Plus, [this] { Close(); }).sign->GetElement();
    UiKit::Centre(cross);
    cross.SetTurn(45);

    selection = kit.Panel(frame, "Selection", 0, 0, 0, 0, VaelMenuKit::White(), 0);
    selection->SetTakesPointer(false);
    selection->line = 3;
}

void VaelRadioMenu::BuildNowPlaying(RadioKit& kit, Element& window) {
    constexpr float X = 26, Width = 420, CoverHeight = 300;
    VaelScoreboardGlass& card = kit.Card(window, "Now playing", LeftX, 32, LeftW, 770);
    kit.Heading(card, VaelLoc::T("NOW PLAYING"), X, 16, 300);
    BuildTransport(kit, card); // made first, so that keys and gamepads begin at the play button

    Element& picture = kit.Rect(card, "Cover", X, 50, Width, CoverHeight);
    // The cover changes every frame, so it has a canvas of its own.
    picture.Object().GetOrAdd<engine::Canvas>();
    picture.Object().GetOrAdd<ElementClip>().SetRadius(14);
    cover = kit.Rect(picture, "Art", 0, 0, Width, CoverHeight).Object().GetOrAdd<VaelUiCover>();
    kit.Box(picture, "Shade", 0, 214, Width, 86, {0.03f, 0.05f, 0.09f, 0.45f});
    bars = kit.Rect(picture, "Spectrum", 14, 212, 392, 80).Object().GetOrAdd<VaelUiSpectrum>();
    bars->low = {0.35f, 0.85f, 1, 0.9f};
    bars->high = {1, 0.72f, 0.28f, 1};

    title = kit.Line(card, X, 362, Width, 32, VaelMenuKit::White(), true);
    subtitle = kit.Line(card, X, 408, Width, 17, VaelMenuKit::Muted());
    position = kit.Slide(card, "Seek", X, 442, Width, 22, [this](float share) {
        soughtShare = share;
        seekAt = Time::Unscaled() + SeekDelay;
    });
    elapsed = kit.Line(card, X, 476, 120, 15, VaelMenuKit::Muted());
    total = kit.Line(card, X + Width - 120, 476, 120, 15, VaelMenuKit::Muted(), false, AlignX::Right);
    padKeys = kit.Line(card, X, 630, Width, 13, RadioKit::Dim, false, AlignX::Centre);
    kit.Box(card, "Rule", X, 664, Width, 1, VaelMenuKit::Rule());
    kit.Heading(card, VaelLoc::T("LAST CHANGE"), X, 672, 300);
    lastChange = kit.Label(card, "", X, 700, Width, 60, 17, VaelMenuKit::White());
}

void VaelRadioMenu::BuildTransport(RadioKit& kit, UiParent card) {
    play = kit.Round(
        card, "Play or pause", 190, 510, 92, Sign::Play, [this] { Do(Op::Toggle); }, true);
    kit.Round(card, "Shuffle", 50, 528, 56, Sign::Shuffle, [this] { Do(Op::Shuffle, Seed()); });
    kit.Round(card, "Previous", 118, 524, 64, Sign::Previous, [this] { Do(Op::Previous); });
    kit.Round(card, "Next", 290, 524, 64, Sign::Next, [this] { Do(Op::Next); });
    repeat = kit.Round(card, "Repeat", 366, 528, 56, Sign::Repeat,
                       [this] { Do(Op::Repeat, (int(State().repeat) + 1) % 3); });
    auto word = [&](float middle) -> Text& {
        constexpr float Width = 156;
        Text& text =
            kit.Line(card, middle - Width / 2, 592, Width, 11, VaelMenuKit::Muted(), true, AlignX::Centre);
        text.SetCharacterSpacing(2);
        return text;
    };
    word(80).SetText(VaelLoc::T("SHUFFLE"));
    repeatWord = word(392);
}

void VaelRadioMenu::BuildHeard(RadioKit& kit, Element& window) {
    VaelScoreboardGlass& card = kit.Card(window, "Heard", MidX, 640, ColumnW, 162);
    kit.Heading(card, VaelLoc::T("THE CREW HEARS IT"), 26, 10, 460);
    everywhere = Choice(kit, card, VaelLoc::T("EVERYWHERE"), VaelLoc::T("In every helmet, all over the Vael"),
                        Sign::Broadcast, 18, VaelRadioReach::Everywhere);
    collector = Choice(kit, card, VaelLoc::T("COLLECTOR"), VaelLoc::T("From the radio's speakers, inside"),
                       Sign::Speaker, 264, VaelRadioReach::Collector);
}

Button& VaelRadioMenu::Choice(RadioKit& kit, UiParent card, std::string_view label, std::string_view caption,
                              Sign sign, float x, VaelRadioReach reach) {
    constexpr float Width = 236, Height = 110;
    Button& button = kit.Button(card, "", x, 42, Width, Height, [this, reach] { Do(Op::Reach, int(reach)); });
    button.Object().Get<VaelScoreboardGlass>()->SetRadius(20);
    kit.Rect(button, "Sign", 14, 12, 32, 32)
        .Object()
        .GetOrAdd<VaelRadioGlyph>()
        .Set(sign, VaelMenuKit::Orange());
    Text& text = *button.Object().InChildren<Text>();
    text.SetText(label);
    text.SetFont(kit.bold);
    text.GetElement().SetTopLeft(56, 14, Width - 66, 28);
    text.SetAlignment(AlignX::Left, AlignY::Midline);
    kit.Label(button, caption, 14, 48, Width - 24, 56, 15, VaelMenuKit::Muted());
    return button;
}

void VaelRadioMenu::BuildYou(RadioKit& kit, Element& window) {
    VaelScoreboardGlass& card = kit.Card(window, "You", RightX, 640, RightW, 162);
    kit.Heading(card, VaelLoc::T("JUST FOR YOU"), 24, 10, 340);
    kit.Line(card, 24, 42, 260, 15, VaelMenuKit::White()).SetText(VaelLoc::T("Music volume"));
    volumeValue = kit.Line(card, 296, 42, 90, 14, VaelMenuKit::Orange(), true, AlignX::Right);
    volume = kit.Slide(card, "Volume", 24, 70, 362, 18, [this](float value) {
        VaelUserSettings::Current().musicVolume = value;
        ShowYou();
    });
    mute = kit.Round(card, "Mute", 24, 108, 40, Sign::Speaker, [this] {
        VaelUserSettings& settings = VaelUserSettings::Current();
        settings.radioMuted = !settings.radioMuted;
        settings.Save();
        ShowYou();
    });
    muteNote = kit.Label(card, "", 76, 102, 316, 54, 14, VaelMenuKit::Muted());
    muteNote->SetAlignment(AlignX::Left, AlignY::Midline);
}

// Updating what it shows

void VaelRadioMenu::Refresh() {
    if (!WorldOf(*this) || !frame) return;
    const VaelRadioState& radio = State();
    VaelRadioState::Moment moment = Moment();
    ShowTrack(radio, moment);
    ShowControls(radio, moment);
    ShowYou();
    ShowTime();
    library.Show(radio);
    queue.Show(radio, moment.index);
}

void VaelRadioMenu::ShowTrack(const VaelRadioState& radio, const VaelRadioState::Moment& moment) {
    const VaelRadioState::Entry* entry = radio::EntryAt(radio, moment.index);
    const VaelRadioTrack* track = entry ? VaelRadioCatalog::Find(entry->track) : nullptr;
    title->SetText(track ? std::string_view(track->title) : VaelLoc::T("Nothing queued"));
    if (!track)
        subtitle->SetText(VaelLoc::T("Add tracks from the library"));
    else
        subtitle->SetText(entry->by.empty() ? std::string(VaelLoc::T(track->artist))
                                            : radio::AddedBy(entry->by));
    if (track) cover->Show(*track);
    position->SetInteractable(track != nullptr);
    total->SetText(radio::Clock(track ? track->length : 0));
    lastChange->SetText(radio.by.empty()
                            ? std::string(VaelLoc::T("Nobody has touched the dial yet this shift."))
                            : radio::LastChange(radio));
}

void VaelRadioMenu::ShowControls(const VaelRadioState& radio, const VaelRadioState::Moment& moment) {
    play.Show(moment.playing && !moment.ended ? Sign::Pause : Sign::Play, true);
    repeat.Show(radio.repeat == VaelRadioRepeat::One ? Sign::RepeatOne : Sign::Repeat,
                radio.repeat != VaelRadioRepeat::Off);
    repeatWord->SetText(radio.repeat == VaelRadioRepeat::Off   ? VaelLoc::T("REPEAT OFF")
                        : radio.repeat == VaelRadioRepeat::All ? VaelLoc::T("REPEAT ALL")
                                                               : VaelLoc::T("REPEAT ONE"));
    VaelMenuKit::Mark(*everywhere, radio.reach == VaelRadioReach::Everywhere);
    VaelMenuKit::Mark(*collector, radio.reach == VaelRadioReach::Collector);
    padKeys->SetText(VaelInput::PadInHand()
                         ? VaelLoc::F("{0} BACK    {1} PLAY / PAUSE    {2} NEXT", VaelInput::P(Pad::LB),
                                      VaelInput::P(Pad::X), VaelInput::P(Pad::RB))
                         : "");
}

void VaelRadioMenu::ShowYou() {
    const VaelUserSettings& settings = VaelUserSettings::Current();
    volume->SetValueSilently(settings.musicVolume);
    volumeValue->SetText(Format("{}%", RoundToInt(double(settings.musicVolume) * 100)));
    mute.Show(settings.radioMuted ? Sign::Muted : Sign::Speaker, settings.radioMuted);
    muteNote->SetText(settings.radioMuted ? VaelLoc::T("Muted for you: the crew still hears it")
                                          : VaelLoc::T("Mute it just for you"));
}

void VaelRadioMenu::ShowTime() {
    if (seekAt > 0) return; // the player has just moved the knob
    const VaelRadioState& radio = State();
    VaelRadioState::Moment moment = Moment();
    const VaelRadioState::Entry* entry = radio::EntryAt(radio, moment.index);
    elapsed->SetText(radio::Clock(moment.position));
    if (!position->Held())
        position->SetValueSilently(entry ? Clamp01(moment.position / radio::Length(entry->track)) : 0);
}

/// Draws a frame round the control that the gamepad has selected, because the control's brighter colour alone
/// is hard to see on dark buttons.
void VaelRadioMenu::ShowSelection() {
    constexpr float Gap = 5;
    SceneObject* selected = EventSystem::Selected();
    auto* control = selected && selected->IsUnder(frame->Object()) ? selected->Get<Element>() : nullptr;
    selection->Object().SetActive(control && VaelInput::PadInHand());
    if (!control) return;
    engine::Rect area = control->Rect(), window = frame->Rect();
    Vec2 low = control->PointTo(*frame, {area.x, area.y}),
         high = control->PointTo(*frame, {area.Right(), area.Top()}), size = high - low + 2 * Gap;
    bool round = Approximately(size.x, size.y);
    selection->radius = round ? size.y / 2 : std::min(size.y / 2, RadioKit::RowHeight / 2);
    selection->GetElement().SetTopLeft(low.x - Gap - window.x, window.Top() - high.y - Gap, size.x, size.y);
}

void VaelRadioMenu::Animate() {
    if (!frame) return;
    ShowSelection();
    float grown = Clamp01(float(Time::Unscaled() - openedAt) / GrowSeconds) - 1;
    float scale =
        GrowFrom + (1 - GrowFrom) * Clamp01(1 + 2.2f * grown * grown * grown + 1.2f * grown * grown);
    frame->SetScale(Enlarged * scale);
    if (!IsOpen() || !WorldOf(*this)) return;
    if (seekAt > 0 && Time::Unscaled() >= seekAt) Seek();
    ShowTime();
    const VaelRadioPlayer* player = VaelRadioPlayer::Local();
    std::span<const float> spectrum = player ? player->Spectrum() : std::span<const float>();
    bars->Show(spectrum);
    cover->beat = player ? player->Bass() : 0;
    queue.Animate(spectrum);
}

// What the player does

void VaelRadioMenu::Seek() {
    seekAt = 0;
    if (const VaelRadioState::Entry* entry = radio::EntryAt(State(), Moment().index))
        Do(Op::Seek, 0, 0, soughtShare * radio::Length(entry->track));
}

void VaelRadioMenu::ReadKeys() {
    if (VaelInput::Pressed(Pad::LB)) Do(Op::Previous);
    if (VaelInput::Pressed(Pad::RB)) Do(Op::Next);
    if (VaelInput::Pressed(Pad::X)) Do(Op::Toggle);
}
