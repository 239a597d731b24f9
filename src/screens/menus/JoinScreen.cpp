#include "screens/menus/JoinScreen.h"
#include "engine/core/Application.h"
#include "screens/menus/CrewCodeScreen.h"
#include "screens/menus/CrewScreen.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"

namespace {
constexpr float ButtonsY = 150, FirstRow = 244, RowStep = 70, RowHeight = 62, RightEnd = 1150;

bool MayJoin(const VaelLobby::Listing& crew) { return crew.compatible && crew.members < crew.capacity; }
} // namespace

void JoinScreen::OnOpened() {
    VaelLobby::Search();
    FrontScreen::OnOpened();
}

void JoinScreen::OnClosed() { VaelLobby::ForgetError(); }

void JoinScreen::Build() {
    VaelSimpleKit kit;
    AddBand(kit, VaelLoc::T("JOIN GAME"));
    SimpleChip& code = kit.Chip(
        Frame(), VaelLoc::T("JOIN BY CODE"), VaelSimpleKit::Inset, ButtonsY, 64, 22,
        [this] { Object().GetOrAdd<CrewCodeScreen>().Open(); }, {}, true);
    SimpleChip& again =
        kit.Chip(Frame(), VaelLoc::T("REFRESH"), 0, ButtonsY, 64, 22, [] { VaelLobby::Search(); });
    float x = VaelSimpleKit::Line({&code, &again}, VaelSimpleKit::Inset, 20) + 10;
    status =
        kit.Text(Frame(), "", 0, 0, 0, 0, 20, VaelSimpleKit::Faint(), nullptr, AlignX::Left, AlignY::Midline);
    // Placed again in each build, because the chips are as wide as their words.
    VaelSimpleKit::Place(status->GetElement(), x, ButtonsY, RightEnd - x, 64);
    empty = kit.Text(Frame(), "", VaelSimpleKit::Inset, FirstRow + 16, 1000, 140,
                     Application::Mobile() ? 36 : 26, VaelSimpleKit::Faint());
    for (int i = 0; i < Rows; i++) {
        View& view = views[size_t(i)];
        view.row = kit.Row(
            Frame(), "", FirstRow + RowStep * float(i), RowHeight, edge, [this, i] { Join(i); }, 26);
        Element& title = view.row->title->GetElement();
        title.SetPosition({214, title.Place().position.y});
        title.SetWidth(620);
        view.tag = kit.Text(view.row, "", VaelSimpleKit::Inset, 0, 140, RowHeight, 14,
                            VaelSimpleKit::Orange(), kit.bold, AlignX::Left, AlignY::Midline);
        view.tag->SetCharacterSpacing(10);
        view.row->right = kit.Text(view.row, "", RightEnd - 300, 0, 300, RowHeight, 20,
                                   VaelSimpleKit::Faint(), nullptr, AlignX::Right, AlignY::Midline);
    }
    AddFoot(kit);
    Refresh();
    BeginAt(*code.button);
}

void JoinScreen::Refresh() {
    if (VaelLobby::InLobby()) { // the player has joined a crew
        Close();
        return Object().GetOrAdd<CrewScreen>().Open();
    }
    auto listings = VaelLobby::Listings();
    for (int i = 0; i < Rows; i++) {
        const View& view = views[size_t(i)];
        view.row->Object().SetActive(i < int(listings.size()));
        if (i >= int(listings.size())) continue;
        const VaelLobby::Listing& crew = listings[size_t(i)];
        std::string right = std::to_string(crew.members) + " / " + std::to_string(crew.capacity);
        if (!crew.compatible) right += "   ·   v" + (crew.version.empty() ? "?" : crew.version);
        view.row->SetEnabled(MayJoin(crew));
        view.row->title->SetText(crew.name);
        view.row->title->SetTags(false); // the founder's name in it may contain "<"
        view.row->right->SetText(right);
        view.tag->SetText(crew.isFriend ? VaelLoc::T("FRIEND") : "");
    }
    bool busy = VaelLobby::Busy(), searches = VaelLobby::Searching(), refused = VaelLobby::StatusIsError();
    status->SetText((busy && !searches) || refused ? VaelLobby::Status() : "");
    status->SetColour(refused ? VaelSimpleKit::Red() : VaelSimpleKit::Faint());
    std::string_view none =
        VaelLoc::T("No games to join right now.\n<size=75%>Start a game, or choose JOIN BY CODE "
                   "and enter a friend's crew code.</size>");
    empty->SetText(searches ? VaelLoc::T("Looking for games...") : busy || !listings.empty() ? "" : none);
}

void JoinScreen::ReadKeys() {
    const Keyboard* keys = VaelInput::PlayKeyboard();
    if ((keys && keys->Pressed(Key::R)) || VaelInput::Pressed(VaelInput::PadButton::X)) VaelLobby::Search();
}

void JoinScreen::Join(int index) {
    auto listings = VaelLobby::Listings();
    if (index >= int(listings.size())) return;
    if (MayJoin(listings[size_t(index)])) VaelLobby::Join(listings[size_t(index)].id);
}
