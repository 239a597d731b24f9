#include "screens/menus/CrewCodeScreen.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"

namespace {
constexpr float BandTop = 330, BandBottom = 750, ChipsY = 640;
}

CrewCodeScreen::CrewCodeScreen() {
    shade = 0.8f;
    closesBeside = false;
}

std::string CrewCodeScreen::CleanCode(std::string_view text) {
    std::string code;
    for (char letter : ToUpper(text)) {
        bool fits = (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9');
        if (fits && int(code.size()) < Length) code += letter;
    }
    return code;
}

std::string CrewCodeScreen::FindCode(std::string_view text) {
    for (std::string_view colon : {":", "："}) { // the second in Japanese and Chinese
        if (size_t at = text.rfind(colon); at != text.npos) text.remove_prefix(at + colon.size());
    }
    return CleanCode(text);
}

void CrewCodeScreen::OnOpened() {
    code = FindCode(Platform::Clipboard());
    if (int(code.size()) < Length) code.clear();
    typing = Input::Typed().Add([this](char32_t character) { Type(character); });
    VaelInput::SetTyping(true);
    FrontScreen::OnOpened();
}

void CrewCodeScreen::OnClosed() { StopTyping(); }

void CrewCodeScreen::StopTyping() {
    if (!typing) return;
    Input::Typed().Remove(std::exchange(typing, {}));
    VaelInput::SetTyping(false);
}

void CrewCodeScreen::Build() {
    VaelSimpleKit kit;
    Element& stage = Stage();
    kit.Band(stage, BandTop, BandBottom);
    Text& title = kit.Text(stage, VaelLoc::T("ENTER YOUR FRIEND'S CREW CODE"), 260, 384, 1400, 40, 24,
                           VaelSimpleKit::Soft(), kit.bold, AlignX::Centre);
    title.SetCharacterSpacing(6);
    field = kit.Text(stage, "", 260, 450, 1400, 140, 96, VaelSimpleKit::Cream(), kit.bold, AlignX::Centre,
                     AlignY::Midline);
    field->SetCharacterSpacing(10);
    SimpleChip& cancel = kit.Chip(
        stage, VaelLoc::T("CANCEL"), 0, ChipsY, 60, 24, [this] { Close(); }, VaelInput::Back.Label());
    SimpleChip& paste = kit.Chip(stage, VaelLoc::T("PASTE"), 0, ChipsY, 60, 24, [this] { Paste(); });
    join = kit.Chip(
        stage, VaelLoc::T("JOIN"), 0, ChipsY, 60, 24, [this] { Join(); },
        VaelInput::Pick(VaelLoc::T("ENTER"), ""), true);
    float width = VaelSimpleKit::Line({&cancel, &paste, join}, 0, 20) - 20;
    VaelSimpleKit::Line({&cancel, &paste, join}, (UiKit::FrameW - width) / 2, 20);
    ShowCode();
}

void CrewCodeScreen::ShowCode() {
    std::string shown;
    for (int i = 0; i < Length; i++) {
        if (i > 0) shown += ' ';
        shown += i < int(code.size()) ? code[size_t(i)] : '_';
    }
    field->SetText(shown);
    bool whole = int(code.size()) == Length;
    join->SetEnabled(whole);
    if (whole && Topmost() == this) join->button->Select(); // so that a pad's A joins
}

// While a text is typed, no other keys are read for the player.
void CrewCodeScreen::Animate() {
    FrontScreen::Animate();
    if (!IsOpen() || Topmost() != this || PressUsed()) return;
    const Keyboard& keys = Input::Keyboard();
    if (keys.Pressed(Key::Escape) || VaelInput::Pressed(VaelInput::PadButton::B)) return Close();
    if (keys.Pressed(Key::Enter) || keys.Pressed(Key::KeypadEnter)) return Join();
    if (keys.CtrlHeld() && keys.Pressed(Key::V)) Paste();
}

void CrewCodeScreen::Type(char32_t character) {
    constexpr char32_t Backspace = 8;
    if (character == Backspace && !code.empty()) code.pop_back();
    if (character >= ' ' && character < 128 && !Input::Keyboard().CtrlHeld())
        code = CleanCode(code + char(character));
    ShowCode();
}

void CrewCodeScreen::Paste() {
    code = FindCode(Platform::Clipboard());
    ShowCode();
}

void CrewCodeScreen::Join() {
    if (int(code.size()) < Length) return;
    Close();
    VaelLobby::Join(code);
}
