#include "screens/menus/VaelMainMenu.h"
#include "engine/core/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "play/menus/VaelMenuStage.h"
#include "screens/menus/AstronautScreen.h"
#include "screens/menus/CrewScreen.h"
#include "screens/menus/JoinScreen.h"
#include "screens/menus/StartScreen.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/mobile/ads/QX_AdsManager.h"
#include "services/session/VaelSession.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "world/save/VaelSaveSlots.h"

namespace {
constexpr float FirstRow = 330, RowHeight = 76, DetailedHeight = 100, RowGap = 12, BeforeQuit = 20;
constexpr float TouchedHeight = 118; // fingers need taller rows
} // namespace

VaelMainMenu::VaelMainMenu() {
    edge = VaelSimpleKit::EdgeNarrow;
    closesBeside = false;
}

void VaelMainMenu::OnStart() { Run(OpenWhenSeen()); }

Routine VaelMainMenu::OpenWhenSeen() {
    co_await Until{[] { return !VaelSession::Covered(); }};
    Open();
    if (VaelLobby::InLobby()) Object().GetOrAdd<CrewScreen>().Open();
    VaelSession::Message message = VaelSession::TakeMessage();
    if (message.text.empty()) co_return;
    Object().GetOrAdd<VaelSimpleDialog>().Show({.question = std::string(VaelLoc::T(message.title)),
                                                .meaning = message.text,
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

    Text& tag = kit.Caption(Frame(), VaelLoc::T("CO-OP LUNAR CLEANUP"), VaelSimpleKit::Inset + 4, 206, 470);
    tag.SetColour(VaelSimpleKit::Orange());

    auto row = [&](std::string_view title, auto action) -> SimpleRow& {
        return kit.Row(Frame(), title, FirstRow, RowHeight, edge, action, 40, true);
    };
    start = row(VaelLoc::T("START GAME"), [this] { StartGame(); });
    join = row(VaelLoc::T("JOIN GAME"), [this] { JoinGame(); });
    settings = row(VaelLoc::T("SETTINGS"), [this] { Object().GetOrAdd<VaelSettingsScreen>().Open(); });
    quit = row(VaelLoc::T("QUIT GAME"), [this] { RequestQuit(); });
    kit.KeyRow(Frame(), VaelSimpleKit::Inset, 1013, UsualHints());
    bool isNew = !look;
    look = kit.Chip(Frame(), VaelLoc::T("YOUR ASTRONAUT"), 0, 0, 54, 18,
                    [this] { Object().GetOrAdd<AstronautScreen>().Open(); });
    if (isNew) {
        lastRow = start;
        look->Object().Get<ElementEvents>()->Moved.Add([this](MoveDirection way) {
            if (way == MoveDirection::Left && lastRow->button->Usable()) lastRow->button->Select();
        });
    }
    look->label->SetCharacterSpacing(3);
    look->Layout();
    if (Application::Mobile())
        privacy = kit.Chip(Frame(), "PRIVACY OPTIONS", VaelSimpleKit::Inset, 910, 48, 16,
                           QX_AdsManager::ShowPrivacyOptionsForm);
    AddLinks(kit);
    ReadSlot();
    BeginAt(*start->button);
}

void VaelMainMenu::ReadSlot() {
    slotLine = StartScreen::SlotLine(VaelSaveSlots::Active());
    Refresh();
}

void VaelMainMenu::StartGame() {
    if (!VaelLobby::InLobby())
        Object().GetOrAdd<StartScreen>().Open();
    else if (VaelLobby::ShiftStarted())
        VaelLobby::EnterShift();
    else if (!VaelNewHire::SignFirst(VaelSaveSlots::Active(), [this] { StartGame(); }))
        VaelLobby::StartShift();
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
    // Players who asked to join a crew may be back in this menu when the answer comes. They are still taken
    // to the crew's screen.
    if (!std::exchange(inCrew, crew) && crew && Topmost() == this) Object().GetOrAdd<CrewScreen>().Open();
    start->SetDetail(crew ? "" : slotLine);
    start->title->SetText(!host  ? (started ? VaelLoc::T("ENTER GAME") : VaelLoc::T("WAITING FOR HOST"))
                          : crew ? (started ? VaelLoc::T("RETURN TO GAME") : VaelLoc::T("START GAME"))
                                 : VaelLoc::T("START GAME"));
    start->SetEnabled(host || started);

    bool online = VaelOnline::Initialized(), refused = !crew && VaelLobby::StatusIsError();
    join->title->SetText(crew ? VaelLoc::T("YOUR CREW") : VaelLoc::T("JOIN GAME"));
    join->SetEnabled(online);
    join->SetDetail(!online ? VaelOnline::Status() : refused ? VaelLobby::Status() : "", refused);
    if (privacy) privacy->Object().SetActive(QX_AdsManager::IsPrivacyOptionsRequired());
    PlaceRows();
}

void VaelMainMenu::PlaceRows() {
    float y = FirstRow;
    for (SimpleRow* row : {start.Get(), join.Get(), settings.Get(), quit.Get()}) {
        if (row == quit) y += BeforeQuit;
        float height = Application::Mobile()            ? TouchedHeight
                       : row->detail->GetText().empty() ? RowHeight
                                                        : DetailedHeight;
        row->Place(y, height);
        y += height + RowGap;
    }
}

void VaelMainMenu::Animate() {
    FrontScreen::Animate();
    for (SimpleRow* row : {start.Get(), join.Get(), settings.Get(), quit.Get()})
        if (row->Lit()) lastRow = row;
    PlaceLook();
    auto* top = dynamic_cast<FrontScreen*>(Topmost());
    if (!top || top->Covers() == 0) return; // a dialog, or another screen without a band, is on top
    bool page = top != this, closeUp = dynamic_cast<AstronautScreen*>(top);
    // The astronaut stands in the middle of the part that the band doesn't cover.
    if (stage) {
        stage->panelOpen = page && !closeUp;
        stage->lookEdited = closeUp;
        (closeUp ? stage->closeUp
         : page  ? stage->panel
                 : stage->home)
            .across = (page ? *top : *this).Covers();
    }
    if (std::exchange(pageOpen, page) && !page) ReadSlot();
}

void VaelMainMenu::PlaceLook() {
    // In units: the distance from the astronaut's feet down to the chip, the range in which the chip's top
    // stays (from the frame's top), and the gap to the band and to the window's border.
    constexpr float Below = 18, Highest = 120, Lowest = 960, Margin = 60;
    bool asks = !pageOpen && dynamic_cast<VaelSimpleDialog*>(Topmost());
    bool shows = stage && stage->view && (Topmost() == this || asks);
    look->Object().SetActive(shows);
    if (!shows) return;
    Vec3 feet = stage->view->WorldToScreen(DVec3(0));
    Vec2 at = Frame().FromScreen(Vec2(feet));
    float width = look->Width(), half = width / 2 + Margin;
    float middle = std::max(std::min(at.x, WindowWidth() - half), VaelSimpleKit::EdgeAt(edge, 1000) + half);
    look->Object().Get<Element>()->SetTopLeft(
        middle - width / 2, Clamp(UiKit::FrameH / 2 - at.y + Below, Highest, Lowest), width, 54);
}

bool VaelMainMenu::Back() {
    RequestQuit();
    return true;
}

void VaelMainMenu::RequestQuit() {
    Object().GetOrAdd<VaelSimpleDialog>().Show(
        {.question = VaelLoc::F("Leave {0}?", Application::Facts().product),
         .meaning = std::string(VaelLoc::T("Your progress is saved on the Vael. See you soon!")),
         .accept = std::string(VaelLoc::T("QUIT GAME")),
         .cancel = std::string(VaelLoc::T("STAY")),
         .yes = VaelSession::QuitGame});
}
