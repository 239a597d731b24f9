#include "screens/menus/CrewCodeScreen.h"
#include "engine/core/Application.h"
#include "engine/core/Unicode.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/platform/Platform.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"

namespace {
constexpr float BandTop = 330, BandBottom = 750, ChipsY = 640, LettersY = 740, LettersBottom = 1030;
constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
constexpr char32_t Backspace = 8;
} // namespace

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
    for (std::string_view colon : {":", "："}) { // the second one is used in Japanese and Chinese
        if (size_t at = text.rfind(colon); at != text.npos) text.remove_prefix(at + colon.size());
    }
    return CleanCode(text);
}

void CrewCodeScreen::OnOpened() {
    std::string text = Platform::Clipboard(), copied = FindCode(text);
    // Offers only a text that ends with the code. Of any other, such as a password, whoever sees the screen
    // would read the first letters.
    offered = int(copied.size()) == Length && ToUpper(Trim(text)).ends_with(copied);
    SetCode(offered ? copied : "");
    typing = Input::Typed().Add([this](char32_t character) { Type(character); });
    Input::SetTypingCode(!Application::Mobile()); // a phone's keyboard sends text, not keys
    VaelInput::SetTyping(true);
    FrontScreen::OnOpened();
}

void CrewCodeScreen::OnClosed() { StopTyping(); }

void CrewCodeScreen::StopTyping() {
    if (!typing) return;
    Input::Typed().Remove(std::exchange(typing, {}));
    Input::SetTypingCode(false);
    VaelInput::SetTyping(false);
}

void CrewCodeScreen::Build() {
    VaelSimpleKit kit;
    Element& stage = Stage();
    kit.Band(stage, BandTop, Application::Mobile() ? LettersBottom : BandBottom);
    Text& title = kit.Text(stage, VaelLoc::T("ENTER YOUR FRIEND'S CREW CODE"), 260, 384, 1400, 40, 24,
                           VaelSimpleKit::Soft(), kit.bold, AlignX::Centre);
    title.SetCharacterSpacing(6);
    field = kit.Text(stage, "", 260, 450, 1400, 140, 96, VaelSimpleKit::Cream(), kit.bold, AlignX::Centre,
                     AlignY::Midline);
    field->SetCharacterSpacing(10);
    // A pad's arrows choose the letters; the chips show what its other buttons do.
    using Pad = VaelInput::PadButton;
    bool pad = VaelInput::PadInHand();
    kit.Clickable(field->GetElement(), pad ? [this] { GoOn(); } : std::function<void()>());
    auto& moved = field->Object().Get<ElementEvents>()->Moved;
    moved.Clear();
    moved.Add([this](MoveDirection way) { Turn(way); });
    kit.KeyRow(stage, VaelSimpleKit::Inset, ChipsY + 30,
               pad ? UsualHints() : std::vector<VaelSimpleKit::Hint>());

    kit.navigation = pad ? Navigation::None : Navigation::Automatic;
    SimpleChip& cancel = kit.Chip(
        stage, VaelLoc::T("CANCEL"), 0, ChipsY, 60, 24, [this] { Close(); }, VaelInput::Back.Label());
    SimpleChip& paste = kit.Chip(
        stage, VaelLoc::T("PASTE"), 0, ChipsY, 60, 24, [this] { Paste(); },
        pad ? VaelInput::P(Pad::X) : std::string());
    join = kit.Chip(
        stage, VaelLoc::T("JOIN"), 0, ChipsY, 60, 24, [this] { Join(); },
        VaelInput::Pick(VaelLoc::T("ENTER"), VaelInput::P(Pad::A)), true);
    float width = VaelSimpleKit::Line({&cancel, &paste, join}, 0, 20) - 20;
    VaelSimpleKit::Line({&cancel, &paste, join}, (UiKit::FrameW - width) / 2, 20);
    if (Application::Mobile()) AddLetters(kit);
    ShowCode();
}

/// Adds letters for fingers, at the foot of the screen, where a keyboard that the system shows covers them.
void CrewCodeScreen::AddLetters(VaelSimpleKit& kit) {
    constexpr int InRow = 13;
    constexpr float Width = 104, Height = 60, StepX = 120, StepY = 96,
                    Left = (UiKit::FrameW - StepX * InRow + StepX - Width) / 2;
    kit.navigation = Navigation::None; // otherwise, Enter would press the last letter again
    for (int i = 0; i <= int(Letters.size()); i++) {
        bool last = i == int(Letters.size());
        char32_t typed = last ? Backspace : char32_t(Letters[size_t(i)]);
        SimpleChip& key =
            kit.Chip(Stage(), last ? "←" : Letters.substr(size_t(i), 1), Left + StepX * float(i % InRow),
                     LettersY + StepY * float(i / InRow), Height, 28, [this, typed] { Type(typed); });
        key.width = Width;
        key.Layout();
    }
}

void CrewCodeScreen::SetCode(std::string text) {
    code = std::move(text);
    cursor = std::min(int(code.size()), Length - 1);
    if (field) ShowCode();
}

void CrewCodeScreen::ShowCode() {
    bool pad = VaelInput::PadInHand();
    std::string shown;
    for (int i = 0; i < Length; i++) {
        if (i > 0) shown += ' ';
        if (pad) shown += i == cursor ? "<alpha=#FF>" : "<alpha=#60>";
        shown += i < int(code.size()) ? code[size_t(i)] : '_';
    }
    field->SetText(shown);
    bool whole = int(code.size()) == Length;
    join->SetEnabled(whole);
    // Selects JOIN, so that a player who has typed the code and then picks up a pad joins with its A button.
    if (whole && !pad && Topmost() == this) join->button->Select();
}

// Reads the keyboard directly, because `VaelInput` ignores it while text is being typed.
void CrewCodeScreen::Animate() {
    FrontScreen::Animate();
    if (!IsOpen() || Topmost() != this || PressUsed()) return;
    const Keyboard& keys = Input::Keyboard();
    if (keys.Pressed(Key::Escape) || VaelInput::Pressed(VaelInput::PadButton::B)) return Close();
    if (keys.Pressed(Key::Enter) || keys.Pressed(Key::KeypadEnter)) return Join();
    if ((keys.CtrlHeld() && keys.Pressed(Key::V)) || VaelInput::Pressed(VaelInput::PadButton::X)) Paste();
}

void CrewCodeScreen::Type(char32_t character) {
    std::string letter; // stays empty for a space, which presses the selected chip instead
    if (character < 128 && !Input::Keyboard().CtrlHeld()) letter = CleanCode(std::string(1, char(character)));
    if (letter.empty() && character != Backspace) return;
    std::string text = std::exchange(offered, false) && !letter.empty() ? "" : code;
    if (letter.empty() && !text.empty()) text.pop_back();
    SetCode(CleanCode(text + letter));
}

/// Up and down change the letter at the cursor, left and right move the cursor.
void CrewCodeScreen::Turn(MoveDirection way) {
    if (!VaelInput::PadInHand()) return; // a keyboard's arrows select the chips
    offered = false;
    bool ahead = way == MoveDirection::Up || way == MoveDirection::Right;
    if (way == MoveDirection::Left || way == MoveDirection::Right) {
        cursor = Clamp(cursor + (ahead ? 1 : -1), 0, std::min(int(code.size()), Length - 1));
    } else {
        if (cursor == int(code.size())) code += ahead ? Letters.back() : Letters.front();
        char& letter = code[size_t(cursor)];
        letter = Letters[(Letters.find(letter) + (ahead ? 1 : Letters.size() - 1)) % Letters.size()];
    }
    UiKit::Sounds()(VaelSound::UiHover, 0.35f);
    ShowCode();
}

void CrewCodeScreen::GoOn() {
    if (cursor + 1 == Length) return Join();
    Turn(MoveDirection::Right);
}

void CrewCodeScreen::Paste() {
    if (std::string copied = FindCode(Platform::Clipboard()); !copied.empty()) SetCode(copied);
}

void CrewCodeScreen::Join() {
    if (int(code.size()) < Length) return;
    Close();
    VaelLobby::Join(code);
}
