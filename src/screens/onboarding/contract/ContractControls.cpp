#include "screens/onboarding/contract/ContractControls.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/input/Cursor.h"
#include "engine/input/Mouse.h"
#include "engine/maths/Scalar.h"
#include "services/input/VaelInput.h"
#include "services/input/VaelTouchPointer.h"
#include "services/text/VaelLoc.h"

using Pad = VaelInput::PadButton;

namespace {

constexpr float SignatureInk = 120; // the least length of a signature, in units of the page
constexpr float PadSpeed = 520; // the pen's speed with a fully pushed stick, in units of the page per second
constexpr double WheelSeconds = 0.18;

// In canvas units. `HintAbove` is the gap between the buttons and the hint above them. In narrow windows,
// `Foot` is the space below the buttons.
constexpr float ChipHeight = 64, ChipGap = 14, Foot = 40, HintAbove = 18, SideGap = 56, SideWidth = 420;
constexpr float NarrowAspect = 1.45f; // in narrower windows, the controls are under the clipboard
// In wider ones, they are `SideGap` to the right of this point on the board's edge (in metres).
const Vec3 BesideBoard(0.12f, 0, -0.098f);

bool ByPad() { return VaelInput::PadInHand() && !VaelTouchPointer::Touching(); }

} // namespace

ContractControls::ContractControls(VaelContractClipboard& clipboard, const ContractText& contract,
                                   std::function<void(bool)> answer)
    : clipboard(clipboard), labels{std::string(VaelLoc::T("SIGN & BEGIN SHIFT")),
                                   std::string(VaelLoc::T("DECLINE & BEGIN SHIFT"))},
      answer(std::move(answer)) {
    if (contract.buttons.size() >= 2) std::copy_n(contract.buttons.begin(), 2, labels);
    engine::Rect area = clipboard.pages.SignArea();
    padPen = {area.x + 60, area.y + area.height / 2};
}

bool ContractControls::Signed() const { return clipboard.pages.Ink().InkLength() >= SignatureInk; }

void ContractControls::Answer(bool declined) {
    if (Signed()) answer(declined);
}

// What is shown

void ContractControls::Build(VaelSimpleKit& kit, Element& on) {
    window = on;
    bool pad = ByPad();
    auto key = [&](Pad button) { return pad ? VaelInput::P(button) : std::string(); };
    chips = kit.Rect(on, "Choices", 0, 0, 0, 0);
    auto chip = [&](std::string_view label, Pad button, std::function<void()> click, bool primary = false) {
        SimpleChip& made =
            kit.Chip(chips, label, 0, 0, ChipHeight, 20, std::move(click), key(button), primary);
        made.width = 0;
        made.Layout();
        return &made;
    };
    sign = chip(
        labels[0], Pad::A, [this] { Answer(false); }, true);
    decline = chip(labels[1], Pad::Y, [this] { Answer(true); });
    clear = chip(VaelLoc::T("Clear"), Pad::X, [this] {
        if (!clipboard.pages.Ink().locked) clipboard.pages.Ink().Clear();
    });
    sign->width = decline->width = std::max(sign->Width(), decline->Width());
    sign->Layout();
    decline->Layout();
    hint = kit.Text(on, "", 0, 0, SideWidth, 32, 19, VaelSimpleKit::Cream());
    howToSign =
        pad ? VaelLoc::F("Hold {0} and move the left stick to sign on the line above.", VaelInput::P(Pad::RT))
            : std::string(Application::Mobile() ? VaelLoc::T("Sign with your finger on the line above.")
                                                : VaelLoc::T("Sign on the line above to begin your shift."));
    // Phones show this hint instead of the keys.
    if (Application::Mobile()) howToTurn = VaelLoc::T("Swipe to turn the page.");

    keys = kit.Rect(on, "Turning", 0, 0, 10, 32);
    std::vector<std::string> names{"A", "D"};
    if (pad) names = {VaelInput::P(Pad::LB), VaelInput::P(Pad::RB)};
    kit.KeyRow(keys, 0, 16, {{names, VaelLoc::T("Turn the page")}});
    keysWidth = 0;
    for (Text* label : keys->Object().AllInChildren<Text>()) {
        Element& place = label->GetElement();
        keysWidth = std::max(keysWidth, place.PointTo(*keys, {place.Rect().Right(), 0}).x - keys->Rect().x);
    }
}

/// Places the controls beside the clipboard, or below it in narrow windows. "Clear" has its place even while
/// it is hidden, so nothing jumps.
void ContractControls::Place() {
    Vec2 size = window->RectSize();
    bool beside = size.x >= NarrowAspect * std::max(size.y, 1.0f);
    clipboard.roomAtFoot = !beside;
    sign->SetEnabled(Signed() && !clipboard.pages.Ink().locked);
    decline->SetEnabled(Signed() && !clipboard.pages.Ink().locked);
    clear->Object().SetActive(clipboard.pages.Ink().InkLength() > 0 && !clipboard.pages.Ink().locked);
    keys->Object().SetActive(!clipboard.OnLastPage());

    auto put = [](Element& element, Vec2 anchor, Vec2 position, Vec2 extent) {
        element.SetPlace({.lowAnchor = anchor,
                          .highAnchor = anchor,
                          .pivot = {0, 0},
                          .position = position,
                          .size = extent});
    };
    auto stand = [](SimpleChip& chip, float x, float y) {
        chip.Object().Get<Element>()->SetTopLeft(x, y, chip.Width(), ChipHeight);
    };
    float widths = sign->Width() + ChipGap + decline->Width();
    if (beside) {
        Vec2 at = (clipboard.Seen(BesideBoard) - 0.5f) * size + Vec2(SideGap, 0);
        float height = 3 * ChipHeight + 2 * ChipGap;
        put(*chips, Vec2(0.5f), at, {SideWidth, height});
        for (int i = 0; SimpleChip * chip : {sign.Get(), decline.Get(), clear.Get()})
            stand(*chip, 0, float(i++) * (ChipHeight + ChipGap));
        at.y += height + HintAbove;
        put(hint->GetElement(), Vec2(0.5f), at,
            {SideWidth, std::max(32.0f, hint->PreferredHeight(SideWidth))});
        put(*keys, Vec2(0.5f), at, {keysWidth, 32});
        hint->SetAlignment(AlignX::Left, AlignY::Bottom);
        return;
    }
    put(*chips, {0.5f, 0}, {-widths / 2, Foot}, {widths, ChipHeight});
    stand(*sign, 0, 0);
    stand(*decline, sign->Width() + ChipGap, 0);
    stand(*clear, widths + ChipGap, 0);
    float above = Foot + ChipHeight + HintAbove;
    put(hint->GetElement(), {0.5f, 0}, {-700, above}, {1400, 32});
    put(*keys, {0.5f, 0}, {-keysWidth / 2, above}, {keysWidth, 32});
    hint->SetAlignment(AlignX::Centre, AlignY::Bottom);
}

void ContractControls::End() {
    clipboard.pages.Ink().locked = true;
    hint->SetText("");
    LayDownPen();
}

void ContractControls::ShowCursor(bool on) {
    if (cursorHidden != on) return;
    cursorHidden = !on;
    Cursor::Set({.visible = on});
}

// What the player does

ContractControls::Pointer ContractControls::ReadPointer() const {
    Pointer pointer;
    if (VaelTouchPointer::Touching()) {
        pointer = {.pixel = VaelTouchPointer::Position(),
                   .touches = true,
                   .pressed = VaelTouchPointer::Down(),
                   .held = VaelTouchPointer::Held()};
    } else if (const Mouse* mouse = VaelInput::PlayMouse(); mouse && !ByPad()) {
        pointer = {.pixel = mouse->position,
                   .way = mouse->way,
                   .pressed = mouse->left.Pressed(),
                   .held = mouse->left.Held()};
    } else {
        return pointer;
    }
    for (SimpleChip* chip : {sign.Get(), decline.Get(), clear.Get()}) {
        bool here =
            chip->Object().Active() && chip->Object().Get<Element>()->ContainsScreenPoint(pointer.pixel);
        pointer.overChip |= here;
    }
    if (!pointer.overChip && !clipboard.Turning()) pointer.page = clipboard.PagePoint(pointer.pixel);
    return pointer;
}

bool ContractControls::InField(Vec2 page, bool finger) const {
    engine::Rect area = clipboard.pages.SignArea();
    if (finger) area = {area.x - 40, area.y - area.height, area.width + 80, 3 * area.height};
    return area.Contains(page);
}

void ContractControls::Read() {
    Pointer pointer = ReadPointer();
    if (VaelTouchPointer::Down())
        fingerSigns = clipboard.OnLastPage() && pointer.page && InField(*pointer.page, true);
    if (int way = ReadTurn(pointer)) {
        clipboard.Turn(way);
        LayDownPen();
    }
    if (!clipboard.OnLastPage() || clipboard.Turning())
        LayDownPen();
    else if (ByPad())
        WriteByPad();
    else
        Write(pointer);
    PlayPen();

    std::string_view tells = clipboard.OnLastPage() ? howToSign : howToTurn;
    hint->SetText(clipboard.OnLastPage() && Signed() ? "" : tells);
}

/// Returns 1 for the next page, −1 for the previous one, 0 for neither.
int ContractControls::ReadTurn(const Pointer& pointer) {
    bool last = clipboard.OnLastPage();
    if (VaelTouchPointer::Up() && !pointer.overChip && !fingerSigns && !clipboard.Turning()) {
        if (int way = VaelTouchPointer::Swipe()) return way;
        if (VaelTouchPointer::Tap() && pointer.page && !last) return 1;
    }
    if (int way = int(VaelInput::Pressed(Pad::RB)) - int(VaelInput::Pressed(Pad::LB))) return way;
    if (const Keyboard* board = VaelInput::PlayKeyboard()) {
        auto any = [&](auto... key) { return (board->Pressed(key) || ...); };
        if (any(Key::D, Key::Right, Key::PageDown)) return 1;
        if (any(Key::A, Key::Left, Key::PageUp)) return -1;
        if (!last && any(Key::Space, Key::Enter, Key::KeypadEnter)) return 1;
    }
    const Mouse* mouse = VaelInput::PlayMouse();
    if (!mouse || pointer.overChip || pointer.touches) return 0;
    if (mouse->notches != 0 && Time::Unscaled() >= nextWheel) {
        nextWheel = Time::Unscaled() + WheelSeconds;
        return mouse->notches < 0 ? 1 : -1;
    }
    return pointer.page && !last && pointer.pressed ? 1 : 0;
}

void ContractControls::Write(const Pointer& pointer) {
    constexpr float Margin = 4;
    if (!pointer.page) return LayDownPen();
    engine::Rect area = clipboard.pages.SignArea();
    bool inside = InField(*pointer.page, pointer.touches), draws = drawing;
    if (pointer.pressed) drawing = inside;
    if (!pointer.held) drawing = false;
    Vec2 low(area.x + Margin, area.y + Margin), high(area.Right() - Margin, area.Top() - Margin);
    bool down = inside && drawing;
    Vec2 at(0);
    auto pen = [&](Vec2 page) {
        at = glm::clamp(page, low, high);
        clipboard.pages.Ink().Pen({at.x - area.x, area.y - at.y}, down);
    };
    for (Vec2 pixel : pointer.way) {
        auto passed = clipboard.PagePoint(pixel);
        if (draws && down && passed) pen(*passed);
    }
    pen(*pointer.page);
    clipboard.PenAt(at, down);
    ShowCursor(!inside);
}

void ContractControls::WriteByPad() {
    constexpr float Margin = 8;
    ShowCursor(true);
    engine::Rect area = clipboard.pages.SignArea();
    Vec2 stick = VaelInput::LeftStick();
    padPen += Vec2(stick.x, -stick.y) * Length(stick) * PadSpeed * Time::UnscaledDelta();
    padPen = glm::clamp(padPen, Vec2(area.x + Margin, area.y + Margin),
                        Vec2(area.Right() - Margin, area.Top() - Margin));
    bool down = VaelInput::Held(Pad::RT);
    clipboard.pages.Ink().Pen({padPen.x - area.x, area.y - padPen.y}, down);
    clipboard.PenAt(padPen, down);
    if (VaelInput::Pressed(Pad::X)) return clipboard.pages.Ink().Clear();
    if (VaelInput::Pressed(Pad::A)) return Answer(false);
    if (VaelInput::Pressed(Pad::Y)) Answer(true);
}

void ContractControls::LayDownPen() {
    drawing = false;
    clipboard.pages.Ink().Pen(Vec2(0), false);
    clipboard.PenHome();
    ShowCursor(true);
}

/// Plays a scratching sound while the player writes.
void ContractControls::PlayPen() {
    constexpr float Scratch = 24; // after so much more ink, in units of the page, the sound plays again
    float ink = clipboard.pages.Ink().InkLength();
    if (ink < scratched) scratched = ink;
    if (ink < scratched + Scratch || Time::Unscaled() < nextScratch) return;
    scratched = ink;
    nextScratch = Time::Unscaled() + 0.45; // a little shorter than the sound
    VaelContractClipboard::PlaySound(&VaelAudioLibrary::pen, 0.4f);
}
