#include "screens/crew/VaelTalk.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "play/audio/speech/VaelSpeech.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/onboarding/VaelCinematicHud.h"
#include "play/player/LocalPlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/kit/UiKit.h"
#include "ui/theme/VaelUiTheme.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/crew/WorldTalk.h"

#include <cmath>

namespace {

constexpr double Gap = 1; // least seconds between two messages that the player sends
constexpr size_t HistoryKept = 50, HistoryShown = 10, RecentShown = 6, SentKept = 30;
constexpr double Hold = 10, FadeOut = 0.6; // seconds that a message stays, and that it then takes to fade out
// Where the lowest line begins unless a screen or the dust gauge decides it, in canvas units from the lower
// left.
constexpr Vec2 Corner{56, 190};
constexpr float OverGauge = 14, Width = 640, Spacing = 6, OverInput = 12;
constexpr float Size = 20, InputSize = 22, LeastLines = 1.3f;
constexpr Vec2 Margin{12, 6}; // from the lines to the edges of the plate behind them
constexpr float RuleWidth = 2, RuleLeft = 12, LeastRule = 28;
constexpr Colour Amber{1, 0.8f, 0.38f, 1}, Ink{0.93f, 0.95f, 0.98f, 1};

std::string Named(std::string_view name, std::string_view words) {
    return Format("<b><color=#FFCC61>{}</color></b>  {}", name, words);
}

/// The text without characters that the chat's font can't show.
std::string Readable(std::string_view text) {
    std::string readable;
    while (!text.empty()) {
        char32_t character = TakeCharacter(text);
        if (VaelFonts::Text()->FaceFor(character).GlyphOf(character)) AppendCharacter(readable, character);
    }
    return readable;
}

} // namespace

void VaelTalk::Create() {
    if (FindFirst<VaelTalk>()) return;
    SceneObject& object = SceneObject::Create("Talk");
    object.SurviveSceneChanges();
    auto& talk = object.Add<VaelTalk>();
    talk.canvas = UiKit::Canvas(object, "Talk", canvasOrder::Talk);
    talk.canvas->SetTakesPointer(false);
    talk.plate = VaelHudStyle::Pill(talk.canvas, "Plate");
}

void VaelTalk::LateUpdate() {
    ListenToWorld();
    if (!VaelSession::InGame()) {
        CloseInput();
        history.clear();
    }
    ReadKeys();
    ShowLines();
}

// What is said and heard

void VaelTalk::ListenToWorld() {
    auto* walker = LocalPlayer();
    VaelWorld* here = walker ? walker->world.Get() : nullptr;
    if (!here || world == here) return;
    world = here;
    world->talk.Heard.Add(this, &VaelTalk::HearCrewmate);
}

void VaelTalk::HearCrewmate(const CrewSender& from, std::string_view line) {
    const VaelCrewSession* session = VaelCrewSession::Instance();
    SceneObject* body = nullptr;
    if (session) {
        auto crewmate = session->Crewmates().find(from.machine.netId);
        if (crewmate != session->Crewmates().end() && crewmate->second) body = &crewmate->second->Object();
    }
    VaelSpeech::Say(from.machine.netId, line, body);
    Heard(VaelLobby::PlayerName(from.player), line);
}

void VaelTalk::Heard(std::string_view name, std::string_view line) {
    auto* talk = FindFirst<VaelTalk>();
    std::string readable = Readable(line);
    if (!talk || !VaelSession::InGame() || IsBlank(readable)) return;
    talk->history.push_back({Named(name, EscapeTags(readable)), Time::Unscaled()});
    if (talk->history.size() > HistoryKept) talk->history.pop_front();
}

void VaelTalk::Say(std::string_view text) {
    std::string line = WorldTalk::Clean(text);
    auto* talk = FindFirst<VaelTalk>();
    double now = Time::Unscaled();
    if (line.empty() || !talk || now - talk->lastSaid < Gap) return;
    talk->lastSaid = now;
    if (talk->sent.empty() || talk->sent.back() != line) talk->sent.push_back(line);
    if (talk->sent.size() > SentKept) talk->sent.pop_front();

    auto* walker = LocalPlayer();
    VaelSpeech::Say(VaelOnline::NetId(), line, walker ? &walker->Object() : nullptr);
    std::string name = EscapeTags(VaelOnline::PersonaName());
    Heard(name.empty() ? VaelLoc::T("You") : name, line);
    if (walker && walker->world) walker->world->talk.Say(line);
}

// Typing

bool VaelTalk::CanTalk() {
    auto* walker = LocalPlayer();
    return VaelSession::InGame() && !VaelSession::Covered() && !VaelPlayerStats::DisplayHidden() && walker &&
           walker->world && !walker->UIBlocked();
}

// While text is being typed, `VaelInput` has no keyboard, so the keys come from `Input`.
void VaelTalk::ReadKeys() {
    const Keyboard* keys = typing ? &Input::Keyboard() : VaelInput::PlayKeyboard();
    bool enter = keys && (keys->Pressed(Key::Enter) || keys->Pressed(Key::KeypadEnter));
    if (!typing) {
        if (enter && !Screen::PressUsed() && Application::Focused() && CanTalk()) OpenInput();
        return;
    }
    if (!CanTalk() || keys->Pressed(Key::Escape)) return CloseInput();
    if (enter) {
        CloseInput();
        return Say(text);
    }
    if (keys->Pressed(Key::Up)) Recall(-1);
    if (keys->Pressed(Key::Down)) Recall(1);
}

void VaelTalk::OpenInput() {
    typing = true;
    text.clear();
    draft.clear();
    recalled = -1;
    VaelInput::SetTyping(true);
    Input::Typed().Add(this, &VaelTalk::Type);
}

void VaelTalk::CloseInput() {
    if (!typing) return;
    typing = false;
    Input::Typed().Remove(this, &VaelTalk::Type);
    VaelInput::SetTyping(false);
}

void VaelTalk::Type(char32_t character) {
    constexpr char32_t Backspace = 8;
    if (character == Backspace) {
        while (!text.empty() && (uint8_t(text.back()) & 0xc0) == 0x80) text.pop_back();
        if (!text.empty()) text.pop_back();
        return;
    }
    std::string letter;
    AppendCharacter(letter, character);
    std::string longer = text + Readable(letter);
    if (Utf16Length(longer) <= WorldTalk::MaxLength) text = std::move(longer);
}

void VaelTalk::Recall(int step) {
    if (sent.empty() || (recalled < 0 && step > 0)) return;
    if (recalled < 0) {
        draft = text;
        recalled = int(sent.size());
    }
    recalled = std::max(recalled + step, 0);
    if (recalled < int(sent.size())) {
        text = sent[size_t(recalled)];
    } else {
        text = draft;
        recalled = -1;
    }
}

// What is seen

void VaelTalk::Row::Show(std::string_view words) {
    Vec2 window = Canvas::ScreenSize(); // letters are larger in small windows, which changes the height
    if (text->GetText() == words && screen == window) return;
    text->SetText(words);
    height = std::max(text->PreferredHeight(Width), text->Style().size * LeastLines);
    screen = window;
}

float VaelTalk::Row::Stand(Vec2 at) const {
    text->GetElement().SetPlace({.lowAnchor = {0, 0},
                                 .highAnchor = {0, 0},
                                 .pivot = {0, 0},
                                 .position = at,
                                 .size = {Width, height}});
    return at.y + height;
}

VaelTalk::Row VaelTalk::AddRow(const char* name, float size) const {
    Text& text = SceneObject::Create(name, &canvas->Object()).Add<Text>();
    text.SetStyle({.font = VaelFonts::Text(),
                   .size = size,
                   .alignX = AlignX::Left,
                   .alignY = AlignY::Bottom,
                   .wrap = true});
    text.SetOverflow(Overflow::Show);
    text.SetShadow(VaelHudStyle::Shadow);
    text.SetColour(Ink);
    text.SetTakesPointer(false);
    return {&text};
}

size_t VaelTalk::ShownCount() const {
    if (typing) return std::min(history.size(), HistoryShown);
    size_t count = 0;
    double oldest = Time::Unscaled() - Hold - FadeOut;
    while (count < std::min(history.size(), RecentShown) && history[history.size() - 1 - count].at > oldest)
        count++;
    return count;
}

void VaelTalk::ShowLines() {
    bool hidden = !VaelSession::InGame() || VaelSession::Covered() ||
                  (Screen::TalkPlace() ? VaelCinematicHud::Hiding() : VaelPlayerStats::DisplayHidden());
    size_t count = hidden ? 0 : ShownCount();
    canvas->SetShown(count > 0 || (typing && !hidden));
    if (!canvas->Shown()) return;

    Vec2 base = Foot(), at = base;
    if (typing) {
        ShowInput(at);
        at.y = input.Stand(at) + OverInput;
    }
    if (input.text) input.text->Object().SetActive(typing);
    while (rows.size() < count) rows.push_back(AddRow("Said", Size));
    float widest = typing ? Width : 0;
    for (size_t i = 0; i < rows.size(); i++) {
        rows[i].text->Object().SetActive(i < count);
        if (i >= count) continue;
        const Said& said = history[history.size() - 1 - i];
        rows[i].Show(said.words);
        auto left = float(said.at - Time::Unscaled() + Hold + FadeOut);
        rows[i].text->SetAlpha(typing ? 1 : Clamp01(left / float(FadeOut)));
        at.y = rows[i].Stand(at) + Spacing;
        widest = std::max(widest, std::min(rows[i].text->PreferredWidth(), Width));
    }
    plate->GetElement().SetPlace({.lowAnchor = {0, 0},
                                  .highAnchor = {0, 0},
                                  .pivot = {0, 0},
                                  .position = base - Margin,
                                  .size = Vec2(widest, at.y - Spacing - base.y) + 2.0f * Margin});
    float newest = typing ? 1 : rows[0].text->GetColour().a;
    plate->SetAlpha(VaelUiTheme::Current().hudPromptPill.a * newest);
    if (rule) {
        rule->Object().SetActive(typing);
        rule->GetElement().SetPlace({.lowAnchor = {0, 0},
                                     .highAnchor = {0, 0},
                                     .pivot = {0, 0},
                                     .position = base - Vec2(RuleLeft, 0),
                                     .size = {RuleWidth, std::max(at.y - Spacing - base.y, LeastRule)}});
    }
}

void VaelTalk::ShowInput(Vec2 at) {
    if (!input.text) {
        input = AddRow("Line", InputSize);
        rule = SceneObject::Create("Rule", &canvas->Object()).Add<Image>();
        rule->SetColour(Amber.WithAlpha(0.7f));
        rule->SetTakesPointer(false);
    }
    bool caret = std::fmod(2 * Time::Unscaled(), 2.0) < 1.2;
    std::string composed = EscapeTags(Input::Composed());
    std::string words =
        text.empty() && composed.empty()
            ? Format("{}  <alpha=#88>{}", caret ? "|" : " ", VaelLoc::T("Enter to send, Esc to cancel"))
            : Format("{}<color=#FFCC61>{}</color>{}", EscapeTags(text), composed, caret ? "|" : "");
    input.Show(Named(VaelLoc::T("Say"), words));
}

Vec2 VaelTalk::Foot() {
    if (auto place = Screen::TalkPlace()) return canvas->FromScreen(*place);
    if (!gauge && Time::Unscaled() >= nextSearch) {
        nextSearch = Time::Unscaled() + 1;
        auto* walker = LocalPlayer();
        SceneObject* found = walker ? walker->Object().FindDeep("Dust inventory") : nullptr;
        if (found) {
            gauge = found->Get<Element>();
            notice = VaelHudNotice::For(*walker);
        }
    }
    if (!gauge || !gauge->Object().Active()) return Corner;
    auto over = [this](const Element& card, float x) {
        return canvas->FromScreen(card.ToScreen({x, card.Rect().Top()})) + Vec2(0, OverGauge);
    };
    Vec2 foot = over(*gauge, gauge->Rect().x);
    if (!notice || !notice->Showing()) return foot;
    // Moves the chat above a notice that it would overlap. Beside short lines, most notices have room.
    const Element& beside = *notice->Object().Get<Element>();
    Vec2 corner = over(beside, beside.Rect().x);
    float reach = plate->GetElement().Place().size.x;
    return corner.x > foot.x + reach ? foot : Vec2(foot.x, std::max(foot.y, corner.y));
}

std::vector<std::string> VaelTalk::Lines() const {
    std::vector<std::string> shown;
    if (!canvas->Shown()) return shown;
    for (const Row& row : rows) {
        if (row.text->Object().ActiveSelf()) shown.push_back(row.text->GetText());
    }
    return shown;
}
