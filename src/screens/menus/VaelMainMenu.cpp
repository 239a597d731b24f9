#include "screens/menus/VaelMainMenu.h"
#include "engine/core/Application.h"
#include "play/menus/VaelMenuStage.h"
#include "screens/menus/CrewScreen.h"
#include "screens/menus/JoinScreen.h"
#include "screens/menus/StartScreen.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "world/save/VaelSaveSlots.h"

namespace {
constexpr float FirstRow = 330, RowHeight = 76, DetailedHeight = 100, RowGap = 12, BeforeQuit = 20;
}

VaelMainMenu::VaelMainMenu() {
    edge = VaelSimpleKit::EdgeNarrow;
    closesBeside = false;
}

void VaelMainMenu::OnStart() { Run(OpenWhenSeen()); }

Routine VaelMainMenu::OpenWhenSeen() {
    co_await Until{[] { return !VaelSession::Covered(); }};
    Open();
    if (VaelLobby::InLobby()) Object().GetOrAdd<CrewScreen>().Open();
    std::string message = VaelSession::TakeMessage();
    if (message.empty()) co_return;
    Object().GetOrAdd<VaelSimpleDialog>().Show({.question = std::string(VaelLoc::T("The shift has ended")),
                                                .meaning = message,
                                                .cancel = std::string(VaelLoc::T("CLOSE"))});
}

void VaelMainMenu::Build() {
    VaelSimpleKit kit;
    AddBand(kit);
    Text& name = kit.Text(Frame(), ToUpper(Application::Facts().product), VaelSimpleKit::Inset, 96, 480, 110,
                          92, VaelSimpleKit::Cream(), kit.bold);
    name.SetCharacterSpacing(2);
    name.SetWrap(false);
    name.SetAutoSize(40, 92);

    auto row = [&](std::string_view title, auto action) -> SimpleRow& {
        return kit.Row(Frame(), title, FirstRow, RowHeight, edge, action, 40, true);
    };
    proceed = row(VaelLoc::T("CONTINUE"), [] { VaelSession::StartShift(); });
    start = row(VaelLoc::T("START GAME"), [this] { Object().GetOrAdd<StartScreen>().Open(); });
    join = row(VaelLoc::T("JOIN GAME"), [this] { JoinGame(); });
    settings = row(VaelLoc::T("SETTINGS"), [this] { Object().GetOrAdd<VaelSettingsScreen>().Open(); });
    quit = row(VaelLoc::T("QUIT GAME"), [this] { RequestQuit(); });
    kit.KeyRow(Frame(), VaelSimpleKit::Inset, 1013, UsualHints());
    Refresh();
    BeginAt(*(proceed->Object().ActiveSelf() ? proceed : start)->button);
}

void VaelMainMenu::JoinGame() {
    if (VaelLobby::InLobby())
        Object().GetOrAdd<CrewScreen>().Open();
    else
        Object().GetOrAdd<JoinScreen>().Open();
}

void VaelMainMenu::Refresh() {
    bool crew = VaelLobby::InLobby(), host = !crew || VaelLobby::IsHost(),
         started = VaelLobby::ShiftStarted();
    int slot = VaelSaveSlots::Active();
    proceed->Object().SetActive(!crew && VaelSaveSlots::Used(slot));
    proceed->SetDetail(StartScreen::SlotLine(slot));
    start->title->SetText(!host  ? (started ? VaelLoc::T("ENTER GAME") : VaelLoc::T("WAITING FOR HOST"))
                          : crew ? (started ? VaelLoc::T("RETURN TO GAME") : VaelLoc::T("START GAME"))
                                 : VaelLoc::T("START GAME"));
    start->SetEnabled(host || started);

    bool online = VaelOnline::Initialized(), refused = !crew && VaelLobby::StatusIsError();
    join->title->SetText(crew ? VaelLoc::T("YOUR CREW") : VaelLoc::T("JOIN GAME"));
    join->SetEnabled(online);
    join->SetDetail(!online ? VaelOnline::Status() : refused ? VaelLobby::Status() : "", refused);
    PlaceRows();
}

void VaelMainMenu::PlaceRows() {
    float y = FirstRow;
    for (SimpleRow* row : {proceed.Get(), start.Get(), join.Get(), settings.Get(), quit.Get()}) {
        if (!row->Object().ActiveSelf()) continue;
        if (row == quit) y += BeforeQuit;
        float height = row->detail->GetText().empty() ? RowHeight : DetailedHeight;
        row->Place(y, height);
        y += height + RowGap;
    }
}

void VaelMainMenu::Animate() {
    FrontScreen::Animate();
    bool page = Topmost() != this && !dynamic_cast<VaelSimpleDialog*>(Topmost());
    if (stage) stage->panelOpen = page;
}

bool VaelMainMenu::Back() { return RequestQuit(), true; }

void VaelMainMenu::RequestQuit() {
    Object().GetOrAdd<VaelSimpleDialog>().Show(
        {.question = VaelLoc::F("Leave {0}?", Application::Facts().product),
         .meaning = std::string(VaelLoc::T("Your progress is saved on the Vael. See you soon!")),
         .accept = std::string(VaelLoc::T("QUIT GAME")),
         .cancel = std::string(VaelLoc::T("STAY")),
         .yes = VaelSession::QuitGame});
}
