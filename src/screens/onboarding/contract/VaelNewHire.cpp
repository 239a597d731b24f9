#include "screens/onboarding/contract/VaelNewHire.h"
#include "engine/core/Application.h"
#include "engine/core/Date.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/maths/Scalar.h"
#include "services/crew/VaelOnline.h"
#include "services/input/VaelInput.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelNightSky.h"
#include "world/player/HeldContract.h"
#include "world/save/VaelSaveSlots.h"

using Pad = VaelInput::PadButton;

namespace {

// Seconds. Each of a slide's two lines takes `LineIn` to appear, with `SecondAfter` between them. The slide
// then stays for `ReadLeast` to `ReadMost`, depending on its length. `HurriedOut` replaces `SlideOut` if the
// player wants to go on.
constexpr float FadeIn = 0.5f, FadeOut = 0.3f;
constexpr float LineIn = 0.9f, SecondAfter = 0.5f, SlideOut = 0.7f, HurriedOut = 0.3f, SlideGap = 0.35f;
constexpr float ReadLeast = 2.6f, ReadMost = 5.5f, ReadPerLetter = 0.035f;
constexpr float ToContract = 0.8f, StampFalls = 0.2f, StampStays = 0.9f;
// If the shift isn't loading this many seconds after the contract was stamped, the contract closes. Founding
// a crew may take some of that time.
constexpr double ShiftWithin = 12;

// In canvas units. A line rises by `Rises` while it appears.
constexpr float LineWidth = 1500, LineGap = 12, Rises = 14;

Ref<VaelNewHire>& Instance() {
    static Ref<VaelNewHire> instance;
    return instance;
}

/// Calls `step` in each frame with the share of `seconds` that has passed, and finally with 1.
Routine Over(double seconds, std::function<void(float)> step) {
    for (double from = Time::Unscaled(), now = from; now < from + seconds; now = Time::Unscaled()) {
        step(float((now - from) / seconds));
        co_await NextFrame{};
    }
    step(1);
}

} // namespace

// Called from outside

bool VaelNewHire::SignFirst(int slot, std::function<void()> begin) {
    if (!VaelSession::InMenu() || VaelSaveSlots::Used(slot) || HeldContract::HeldFor(slot)) return false;
    Show(slot, std::move(begin), nullptr);
    return true;
}

void VaelNewHire::Show(int slot, std::function<void()> begin, std::function<void()> cancel) {
    if (Active()) return;
    auto& screen =
        SceneObject::Create("New hire").Add<VaelNewHire>(slot, std::move(begin), std::move(cancel));
    Instance() = screen;
    screen.Open();
}

bool VaelNewHire::Active() { return bool(Instance()); }

void VaelNewHire::Dismiss() {
    if (!Active() || !Instance()->IsOpen()) return;
    Instance()->cancel = nullptr;
    Instance()->Close();
}

void VaelNewHire::Skip(int slot) { HeldContract::Hold(slot, {.signedTicks = UtcTicks()}); }

// Beginning and end

VaelNewHire::VaelNewHire(int slot, std::function<void()> begin, std::function<void()> cancel)
    : slot(slot), begin(std::move(begin)), cancel(std::move(cancel)) {
    closedBy = nullptr;
    shade = 0;
    coversWorld = hidesBanner = true;
    fadeSeconds = FadeIn;
}
VaelNewHire::~VaelNewHire() = default;

void VaelNewHire::OnOpened() {
    slides = ContractWords::Slides();
    ContractText contract = ContractText::Parse(ContractWords::Contract());
    clipboard.emplace(contract, VaelOnline::PersonaName());
    controls.emplace(*clipboard, contract, [this](bool declines) {
        answered = true;
        declined = declines;
    });
    playing = Run(Play());
}

void VaelNewHire::OnClosed() {
    Stop(playing);
    fadeSeconds = FadeOut;
    if (controls) controls->End();
    if (!answered && cancel) cancel();
    if (Running()) Run(EndWhenFaded());
}

Routine VaelNewHire::EndWhenFaded() {
    co_await UnscaledSeconds{FadeOut};
    Object().Destroy();
}

void VaelNewHire::OnDestroyed() {
    controls.reset();
    clipboard.reset();
}

// What is shown, and what keys do

void VaelNewHire::Build() {
    VaelSimpleKit kit;
    kit.navigation = Navigation::None; // arrows and letters turn pages
    if (!Root().Object().Get<VaelNightSky>()) Root().Object().Add<VaelNightSky>(false, false);
    kit.Clickable(Root().Object().Get<VaelNightSky>()->Sky(), [this] { advance = true; });

    auto layer = [&](std::string_view name, Ref<Group>& group) -> Element& {
        Element& all = kit.Rect(Root(), name, 0, 0, 0, 0);
        all.Stretch();
        group = all.Object().GetOrAdd<Group>();
        return all;
    };
    Element& introPlace = layer("Intro", intro);
    for (Words& line : lines) {
        const Colour& colour = &line == &lines[0] ? VaelSimpleKit::Cream() : VaelSimpleKit::Soft();
        line.text = kit.Text(introPlace, "", 0, 0, LineWidth, 120, 34, colour, nullptr, AlignX::Centre);
        line.text->SetOverflow(Overflow::Show);
    }
    std::string key = VaelInput::PadInHand() ? VaelInput::P(Pad::Menu) : std::string();
    skipChip = kit.Chip(
        introPlace, VaelLoc::T("SKIP INTRO  ›"), 0, 0, 46, 17, [this] { skip = true; }, key);
    skipChip->Object().Get<Element>()->SetPlace({.lowAnchor = {1, 1},
                                                 .highAnchor = {1, 1},
                                                 .pivot = {1, 1},
                                                 .position = {-48, -40},
                                                 .size = {skipChip->Width(), 46}});

    Element& paperPlace = layer("Contract", paper);
    view = kit.Image(paperPlace, "Clipboard", nullptr, Colour());
    view->GetElement().Stretch();
    controls->Build(kit, paperPlace);
    backChip = kit.Chip(
        Root(), VaelLoc::T("BACK"), 48, 40, Application::Mobile() ? 64 : 46, 18,
        [this] {
            if (!answered) Close();
        },
        VaelInput::Back.Label());
    backChip->Object().MoveToBack();
    Animate();
}

void VaelNewHire::Animate() {
    if (!clipboard) return;
    if (printing) clipboard->Step();
    backChip->SetEnabled(!answered);
    intro->SetAlpha(introShown);
    intro->Object().SetActive(introShown > 0);
    paper->SetAlpha(paperShown);
    paper->Object().SetActive(clipboard->Opened());
    if (introShown > 0) PlaceWords();
    if (!clipboard->Opened()) return;
    clipboard->ShowOn(*view);
    controls->Place();
}

/// Centres both texts together; each rises a little while it appears.
void VaelNewHire::PlaceWords() {
    float heights[2] = {};
    for (size_t i = 0; i < 2; i++) {
        lines[i].text->SetText(lines[i].words);
        lines[i].text->SetAlpha(lines[i].shown);
        if (!lines[i].words.empty()) heights[i] = lines[i].text->PreferredHeight(LineWidth);
    }
    float gap = heights[1] > 0 ? LineGap : 0, top = (heights[0] + gap + heights[1]) / 2;
    for (size_t i = 0; i < 2; i++) {
        float y = top - (i ? heights[0] + gap : 0) - Rises * (1 - lines[i].shown);
        lines[i].text->GetElement().SetPlace(
            {.pivot = {0.5f, 1}, .position = {0, y}, .size = {LineWidth, std::max(heights[i], 1.0f)}});
    }
}

void VaelNewHire::ReadKeys() {
    if (answered) return;
    if (clipboard->Opened()) return controls->Read();
    const Keyboard* keys = VaelInput::PlayKeyboard();
    auto pressed = [&](Key key) { return keys && keys->Pressed(key); };
    if (pressed(Key::Space) || pressed(Key::Enter) || pressed(Key::KeypadEnter) || VaelInput::Pressed(Pad::A))
        advance = true;
}

/// There is no way back after the answer. The gamepad's menu button never leaves, but skips the slides.
bool VaelNewHire::Back() {
    bool menu = VaelInput::Pressed(Pad::Menu);
    if (menu && !clipboard->Opened()) skip = true;
    return menu || answered;
}

// What happens

Routine VaelNewHire::Play() {
    co_await UnscaledSeconds{FadeIn};
    printing = true; // not earlier: the contract's letters would delay those of this screen
    co_await ShowSlides();
    co_await ShowContract();
    co_await Until{[this] { return answered; }};
    co_await StampIt();
    co_await HandOver();
}

Routine VaelNewHire::ShowSlides() {
    for (const ContractWords::Slide& slide : slides) {
        if (skip) co_return;
        lines[0].words = slide.headline;
        lines[1].words = slide.more;
        advance = false;
        co_await Reveal(0);
        double second = Time::Unscaled() + SecondAfter;
        co_await Until{[this, second] { return Hurried() || Time::Unscaled() >= second; }};
        co_await Reveal(1);

        advance = false;
        auto letters = float(Utf16Length(slide.headline) + Utf16Length(slide.more));
        double read = Time::Unscaled() + Clamp(letters * ReadPerLetter, ReadLeast, ReadMost);
        co_await Until{[this, read] { return Hurried() || Time::Unscaled() >= read; }};
        co_await FadeSlide();
        double gap = Time::Unscaled() + SlideGap;
        if (&slide != &slides.back())
            co_await Until{[this, gap] { return Hurried() || Time::Unscaled() >= gap; }};
    }
}

Routine VaelNewHire::Reveal(int line) {
    float& shown = lines[size_t(line)].shown;
    for (double from = Time::Unscaled(); shown < 1; co_await NextFrame{})
        shown = Hurried() ? 1 : Smoothstep(float(Time::Unscaled() - from) / LineIn);
}

Routine VaelNewHire::FadeSlide() {
    co_await Over(Hurried() ? HurriedOut : SlideOut, [this](float t) {
        for (Words& line : lines) line.shown = std::min(line.shown, 1 - Smoothstep(t));
    });
    advance = false;
}

Routine VaelNewHire::ShowContract() {
    co_await Until{[this] { return clipboard->pages.Printed(); }};
    clipboard->Open();
    co_await Over(ToContract, [this](float t) {
        introShown = 1 - Clamp01(2.5f * ToContract * t);
        paperShown = Clamp01(2 * ToContract * t);
    });
}

Routine VaelNewHire::StampIt() {
    controls->End();
    std::string word(declined ? VaelLoc::T("DECLINE\nNOTED") : VaelLoc::T("HIRED"));
    co_await Over(StampFalls,
                  [this, word](float t) { clipboard->pages.Stamp(word, 1.9f - 0.9f * t * t, t); });
    VaelContractClipboard::PlaySound(&VaelAudioLibrary::stamp, 0.7f);
    co_await UnscaledSeconds{StampStays};
}

/// If the shift begins, the loading screen covers the contract, which disappears together with the menu.
/// Otherwise the contract closes here, and the menu is back.
Routine VaelNewHire::HandOver() {
    HeldContract::Hold(
        slot,
        {.signedTicks = UtcTicks(), .declined = declined, .signature = clipboard->pages.Ink().Encode()});
    if (begin) begin();
    double patience = Time::Unscaled() + ShiftWithin;
    co_await Until{[patience] { return VaelSession::Loading() || Time::Unscaled() >= patience; }};
    co_await Until{[] { return !VaelSession::Loading(); }};
    Close();
}
