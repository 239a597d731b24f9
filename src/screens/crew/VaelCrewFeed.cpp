#include "screens/crew/VaelCrewFeed.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/stats/VaelPlayerStats.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "services/crew/VaelLobby.h"
#include "services/input/VaelInput.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/kit/UiKit.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr size_t MostLines = 4;
constexpr double Hold = 6, FadeIn = 0.25, FadeOut = 0.6; // seconds
// Canvas units. `Pitch` is the height of a line, `Slide` how far a new line moves in from the left.
constexpr float Pitch = 30, Left = 120, Top = 300, Slide = 16;
constexpr float Margin = 12; // canvas units from the longest line to the plate's sides
constexpr float Rate = 12;

} // namespace

void VaelCrewFeed::Create() {
    if (FindFirst<VaelCrewFeed>()) return;
    SceneObject& object = SceneObject::Create("Crew feed");
    object.SurviveSceneChanges();
    auto& feed = object.Add<VaelCrewFeed>();
    feed.canvas = UiKit::Canvas(object, "Canvas", canvasOrder::CrewFeed);
    feed.canvas->SetTakesPointer(false);
    feed.plate = VaelHudStyle::Pill(feed.canvas, "Plate");
}

void VaelCrewFeed::OnCreated() { VaelLobby::Changed().Add(this, &VaelCrewFeed::LobbyChanged); }

void VaelCrewFeed::LobbyChanged() {
    // Crewmates who were already there aren't news.
    bool news = lobby == VaelLobby::Code() && VaelSession::InGame() && !VaelSession::Loading();
    lobby = VaelLobby::Code();
    std::set<uint64_t> now;
    for (const VaelLobby::Member& member : VaelLobby::Members()) {
        if (member.local) continue;
        now.insert(member.id);
        if (!news || members.contains(member.id)) continue;
        joining.insert(member.id);
        Post(member.id, VaelLoc::N("{0} is joining…"));
    }
    for (uint64_t before : members) {
        if (now.contains(before)) continue;
        joining.erase(before);
        if (news) Post(before, VaelLoc::N("{0} left"));
    }
    members = std::move(now);
}

void VaelCrewFeed::NoteArrivals() {
    const VaelCrewSession* session = VaelCrewSession::Instance();
    if (!session || joining.empty()) return;
    for (auto& [id, crewmate] : session->Crewmates()) {
        if (crewmate && crewmate->OnCrewVael() && joining.erase(id)) Post(id, VaelLoc::N("{0} joined"));
    }
}

void VaelCrewFeed::Post(uint64_t crewmate, const char* english) {
    if (lines.size() == MostLines) {
        if (lines[0].text) lines[0].text->Object().Destroy();
        lines.erase(lines.begin());
    }
    Text& text = SceneObject::Create("Crew feed line", &canvas->Object()).Add<Text>();
    text.SetFont(VaelFonts::Text());
    text.SetShadow(VaelHudStyle::Shadow);
    text.SetSize(20);
    text.SetColour({0.93f, 0.95f, 0.98f, 1});
    text.SetAlignment(AlignX::Left, AlignY::Midline);
    text.SetWrap(false);
    text.SetOverflow(Overflow::Show);
    text.SetText(
        VaelLoc::F(english, Format("<b><color=#FFCC61>{}</color></b>", VaelLobby::PlayerName(crewmate))));
    text.Object().GetOrAdd<Group>().SetAlpha(0);
    lines.push_back({text, Time::Unscaled(), -Top - Pitch * float(lines.size())});
}

void VaelCrewFeed::LateUpdate() {
    NoteArrivals();
    double now = Time::Unscaled();
    if (VaelInput::Typing()) { // the chat may need the space of these lines
        for (Line& line : lines) line.since += Time::UnscaledDelta();
        return canvas->SetShown(false);
    }
    std::erase_if(lines, [&](Line& line) {
        if (line.text && now - line.since < Hold + FadeOut) return false;
        if (line.text) line.text->Object().Destroy();
        return true;
    });
    bool hidden = VaelSession::Covered() || VaelPlayerStats::DisplayHidden();
    canvas->SetShown(!lines.empty() && VaelSession::InGame() && !hidden);
    float widest = 0, seen = 0;
    for (size_t i = 0; i < lines.size(); i++) {
        Line& line = lines[i];
        auto age = float(now - line.since);
        line.y += Ease(Rate, Time::UnscaledDelta()) * (-Top - Pitch * float(i) - line.y);
        float in = Smoothstep(Clamp01(age / float(FadeIn)));
        line.text->GetElement().SetTopLeft(Left - Slide * (1 - in), -line.y, 900, Pitch);
        float alpha = in * Clamp01((float(Hold + FadeOut) - age) / float(FadeOut));
        line.text->Object().Get<Group>()->SetAlpha(alpha);
        widest = std::max(widest, line.text->PreferredWidth());
        seen = std::max(seen, alpha);
    }
    plate->GetElement().SetTopLeft(Left - Margin, Top, widest + 2 * Margin, Pitch * float(lines.size()));
    plate->SetAlpha(VaelUiTheme::Current().hudPromptPill.a * seen);
}

std::vector<std::string> VaelCrewFeed::Lines() const {
    std::vector<std::string> shown;
    for (const Line& line : lines) shown.push_back(line.text ? line.text->GetText() : "");
    return shown;
}
