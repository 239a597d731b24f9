#include "screens/menus/StartScreen.h"
#include "engine/core/Application.h"
#include "engine/core/Date.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/crew/VaelOnline.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "ui/theme/VaelUiTheme.h"
#include "world/economy/WorldMoney.h"
#include "world/save/VaelSaveSlots.h"

#include <algorithm>

namespace {

constexpr const char *PrivacyKey = "Halvane.StartPrivacy",
                     *PrivacyChosenKey = "Halvane.StartPrivacy_Explicit";
constexpr double DoubleClick = 0.6; // seconds within which the second click must follow
constexpr float FirstSlot = 160, SlotStep = 82, SlotHeight = 72;
constexpr float ButtonsY = 642, RightEnd = 1150;
constexpr float Taller = 40; // makes each slot taller, for fingers

using Privacy = VaelLobby::Privacy;
// The choices under WHO CAN JOIN, from left to right.
constexpr std::array Choices{Privacy::CodeOnly, Privacy::Closed, Privacy::Public};

int PlaceOf(Privacy privacy) { return int(std::ranges::find(Choices, privacy) - Choices.begin()); }

std::string Money(double dollars) { return WorldMoney::FormatMoney(Decimal(dollars)); }

} // namespace

// The text for a slot

std::string StartScreen::PlayTime(double seconds) {
    int64_t minutes = int64_t(seconds / 60);
    if (minutes < 1) return std::string(VaelLoc::T("under a minute"));
    if (minutes < 60) return VaelLoc::F("{0} min", minutes);
    return VaelLoc::F("{0} h {1} min", minutes / 60, minutes % 60);
}

std::string StartScreen::LastPlayed(int64_t ticks) {
    const engine::Culture& culture = VaelLoc::Culture();
    LocalTime then = ToLocalTime(ticks), now = ToLocalTime(UtcTicks());
    std::string day = then.dayNumber == now.dayNumber       ? std::string(VaelLoc::T("Today"))
                      : then.dayNumber == now.dayNumber - 1 ? std::string(VaelLoc::T("Yesterday"))
                      : VaelLoc::IsEnglish()                ? DayText(then)
                                                            : DayText(then, culture);
    return VaelLoc::F("{0}, {1}", day, ClockText(then, culture));
}

std::string StartScreen::Regions(int count) {
    if (count == 1) return std::string(VaelLoc::T("1 region cleaned"));
    return VaelLoc::F("{0} regions cleaned", VaelLoc::Number(count, "#,0"));
}

std::string StartScreen::SlotLine(int slot) {
    std::string line = VaelLoc::F("Slot {0}", slot);
    if (!VaelSaveSlots::Used(slot)) return line + "  ·  " + std::string(VaelLoc::T("Empty: a fresh Vael"));
    if (auto summary = VaelSaveSlots::Read(slot))
        line += "  ·  " + Money(summary->dollars) + "  ·  " + LastPlayed(summary->lastPlayedTicks);
    return line;
}

// Opening, closing and what is shown

void StartScreen::OnOpened() {
    starting = false;
    chosen = VaelSaveSlots::Active();
    int stored = std::clamp(Preferences::GetInt(PrivacyKey, int(Privacy::Closed)), 0, 2);
    privacy = Preferences::Has(PrivacyChosenKey) ? Privacy(stored) : Privacy::Closed;
    FrontScreen::OnOpened();
}

void StartScreen::OnClosed() {
    if (std::exchange(starting, false)) VaelLobby::Leave();
    FrontScreen::OnClosed();
}

void StartScreen::Build() {
    VaelSimpleKit kit;
    AddBand(kit, VaelLoc::T("START GAME"));
    const float taller = Application::Mobile() ? Taller : 0, height = SlotHeight + taller,
                lower = taller * VaelSaveSlots::Count;
    for (int slot = 1; slot <= VaelSaveSlots::Count; slot++) {
        Slot& view = slots[size_t(slot - 1)];
        bool isNew = !view.row;
        view.row = kit.Row(
            Frame(), VaelLoc::F("SLOT {0}", slot), FirstSlot + (SlotStep + taller) * float(slot - 1), height,
            edge, [this, slot] { Click(slot); }, 30);
        if (isNew)
            view.row->Object().Get<ElementEvents>()->Submitted.Add([this, slot] {
                Choose(slot);
                Play();
            });
        auto text = [&](float x, float width, float size, AlignX align) -> Text& {
            Text& label = kit.Text(view.row, "", x, 0, width, height, size, VaelSimpleKit::Faint(), nullptr,
                                   align, AlignY::Midline);
            label.SetWrap(false);
            return label;
        };
        view.row->title->GetElement().SetWidth(180);
        view.detail = text(254, 596, 20, AlignX::Left);
        view.row->right = text(850, 300, 18, AlignX::Right);
    }
    kit.Line(Frame(), VaelSimpleKit::Inset, 584 + lower, 1086, 2, VaelUiTheme::Current().simpleChipRim);
    kit.Caption(Frame(), VaelLoc::T("WHO CAN JOIN"), VaelSimpleKit::Inset, 604 + lower, 600);
    whoJoins = kit.Segments(Frame(), {VaelLoc::T("CODE ONLY"), VaelLoc::T("CLOSED"), VaelLoc::T("PUBLIC")},
                            VaelSimpleKit::Inset, ButtonsY + lower, 60, 19,
                            [this](int place) { ChoosePrivacy(Choices[size_t(place)]); });
    note = kit.Text(Frame(), "", VaelSimpleKit::Inset, 714 + lower, 1086, 28, 18, VaelSimpleKit::Faint());
    remove = kit.Chip(Frame(), VaelLoc::T("DELETE"), 0, ButtonsY + lower, 60, 20, [this] {
        lastClick = Time::Unscaled();
        RequestDelete();
    });
    play = kit.Chip(
        Frame(), VaelLoc::T("PLAY"), 0, ButtonsY + lower, 60, 28, [this] { Play(); }, {}, true);
    play->width = 220;
    play->Layout();

    using P = VaelInput::PadButton;
    auto keys = [](std::vector<std::string> keyboard, std::vector<P> buttons) {
        if (!VaelInput::UsingGamepad()) return keyboard;
        std::vector<std::string> names;
        for (P button : buttons) names.push_back(VaelInput::P(button));
        return names;
    };
    deleteHint = AddFoot(kit, {{keys({"UP", "DOWN"}, {P::Up, P::Down}), VaelLoc::T("Choose")},
                               {keys({"Q", "E"}, {P::LB, P::RB}), VaelLoc::T("Who can join")},
                               {keys({std::string(VaelLoc::T("ENTER"))}, {P::A}), VaelLoc::T("Play")},
                               {keys({std::string(VaelLoc::T("DEL"))}, {P::X}), VaelLoc::T("Delete")}});
    ShowSlots();
    BeginAt(*slots[size_t(chosen - 1)].row->button);
}

void StartScreen::ShowSlots() {
    for (int slot = 1; slot <= VaelSaveSlots::Count; slot++) {
        Slot& view = slots[size_t(slot - 1)];
        auto summary = VaelSaveSlots::Read(slot);
        bool used = view.used = VaelSaveSlots::Used(slot);
        view.detail->SetText(!used      ? VaelLoc::T("Empty: a fresh Vael")
                             : !summary ? VaelLoc::T("Saved game")
                                        : Money(summary->dollars) + "   ·   " + Regions(summary->regions) +
                                              "   ·   " + PlayTime(summary->playSeconds));
        view.row->right->SetText(used && summary ? LastPlayed(summary->lastPlayedTicks) : "");
    }
    Refresh();
}

void StartScreen::Refresh() {
    if (starting) FinishStart();
    bool online = VaelOnline::Initialized(),
         refused = online && privacy != Privacy::Closed && !starting && VaelLobby::StatusIsError();
    whoJoins->SetEnabled(online && !starting);
    whoJoins->chosen = PlaceOf(privacy);
    note->SetText(!online                      ? VaelLoc::T("Offline: you will play solo.")
                  : privacy == Privacy::Closed ? VaelLoc::T("Single player: solo shift without online lobby.")
                  : refused                    ? VaelLobby::Status()
                  : privacy == Privacy::Public ? VaelLoc::T("Public shift: anyone can find and join.")
                                               : VaelLoc::T("Friends can join using your crew code."));
    note->SetColour(refused ? VaelSimpleKit::Red() : VaelSimpleKit::Faint());
    play->SetLabel(starting ? VaelLoc::T("STARTING...") : VaelLoc::T("PLAY"));
    play->SetEnabled(!starting);
    bool used = slots[size_t(chosen - 1)].used;
    remove->Object().SetActive(used);
    if (deleteHint) deleteHint->Object().SetActive(used);
    remove->SetEnabled(!starting);
    VaelSimpleKit::Line({remove, play}, RightEnd - play->Width() - 14 - remove->Width());
    if (!remove->Object().ActiveSelf()) VaelSimpleKit::Line({play}, RightEnd - play->Width());
}

void StartScreen::Animate() {
    FrontScreen::Animate();
    for (int slot = 1; slot <= VaelSaveSlots::Count; slot++) {
        const Slot& view = slots[size_t(slot - 1)];
        if (view.row->Selected() && !starting) Choose(slot);
    }
    for (int slot = 1; slot <= VaelSaveSlots::Count; slot++) {
        const Slot& view = slots[size_t(slot - 1)];
        view.row->chosen = slot == chosen;
        view.detail->SetColour(slot == chosen ? VaelSimpleKit::Cream() : VaelSimpleKit::Faint());
    }
}

// What the player does

void StartScreen::Choose(int slot) {
    if (slot == chosen) return;
    chosen = slot;
    Refresh();
}

/// Keys and pad choose by moving, and play by pressing. With the mouse, one click chooses and a double click
/// plays.
void StartScreen::Click(int slot) {
    if (starting) return;
    // The second half of a double click on START GAME hits the slot that has opened under the pointer.
    if (JustOpened()) return slots[size_t(VaelSaveSlots::Active() - 1)].row->button->Select();
    bool again = lastClicked == slot && Time::Unscaled() < lastClick + DoubleClick;
    lastClicked = slot;
    lastClick = Time::Unscaled();
    if (slot == chosen && again) return Play();
    Choose(slot);
}

void StartScreen::ReadKeys() {
    using P = VaelInput::PadButton;
    const Keyboard* keys = VaelInput::PlayKeyboard();
    auto pressed = [&](Key key, P button) {
        return (keys && keys->Pressed(key)) || VaelInput::Pressed(button);
    };
    if (pressed(Key::Delete, P::X) || pressed(Key::Backspace, P::None)) RequestDelete();
    if (pressed(Key::Q, P::LB)) StepPrivacy(-1);
    if (pressed(Key::E, P::RB)) StepPrivacy(1);
}

void StartScreen::ChoosePrivacy(Privacy choice) {
    privacy = choice;
    Preferences::SetInt(PrivacyKey, int(choice));
    Preferences::SetInt(PrivacyChosenKey, 1);
    Preferences::Save();
    Refresh();
}

void StartScreen::StepPrivacy(int step) {
    if (!VaelOnline::Initialized() || starting) return;
    UiKit::Sounds()(VaelSound::UiHover, 0.35f);
    ChoosePrivacy(Choices[size_t(PlaceOf(privacy) + step + 3) % 3]);
}

bool StartScreen::MayDelete() const { return !starting && slots[size_t(chosen - 1)].used; }

void StartScreen::RequestDelete() {
    if (!MayDelete()) return;
    Object().GetOrAdd<VaelSimpleDialog>().Show(
        {.question = VaelLoc::F("Delete slot {0}?", chosen),
         .meaning = std::string(VaelLoc::T("This Vael and all of its progress will be gone for good.")),
         .accept = std::string(VaelLoc::T("DELETE")),
         .cancel = std::string(VaelLoc::T("KEEP")),
         .yes = [this, slot = chosen] {
             // This answer covers the PLAY button. Whoever missed that and clicks again mustn't lose a world.
             if (Time::Unscaled() < lastClick + DoubleClick) {
                 lastClick = Time::Unscaled(); // so that its second half doesn't answer either
                 return Object().GetOrAdd<VaelSimpleDialog>().Stay();
             }
             try {
                 VaelSaveSlots::Delete(slot);
             } catch (const std::exception& error) {
                 LogError("Could not delete save slot {}: {}", slot, error.what());
                 Object().GetOrAdd<VaelSimpleDialog>().Show(
                     {.question = VaelLoc::F("Slot {0} can't be deleted", slot),
                      .meaning = std::string(VaelLoc::T("Another game may be playing it.")),
                      .cancel = std::string(VaelLoc::T("OK"))});
             }
             ShowSlots();
         }});
}

void StartScreen::Play() {
    if (starting || VaelSession::Loading()) return;
    VaelLobby::Leave(); // the player may still be waiting to join a friend's crew
    if (VaelNewHire::SignFirst(chosen, [this] { Play(); })) return;
    VaelSaveSlots::SetActive(chosen);
    VaelLobby::ForgetError();
    if (!VaelOnline::Initialized() || privacy == Privacy::Closed) return VaelSession::StartShift();
    starting = true;
    VaelLobby::Create(privacy, VaelLobby::MaxCrew);
    Refresh();
}

/// Starts the shift as soon as the crew exists; if founding it failed, the player plays alone.
void StartScreen::FinishStart() {
    if (VaelLobby::InLobby() && VaelLobby::IsHost()) {
        starting = false;
        VaelLobby::StartShift();
    } else if (!VaelLobby::Busy() && VaelLobby::StatusIsError()) {
        starting = false;
        VaelSession::StartShift();
    } else if (!VaelLobby::Busy()) { // the lobby was busy when this screen first asked for a crew
        VaelLobby::Create(privacy, VaelLobby::MaxCrew);
    }
}
