#include "screens/menus/VaelPauseMenu.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Group.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/walker/VaelWalker.h"
#include "screens/dev/VaelDevPage.h"
#include "screens/hud/scoreboard/VaelScoreboard.h"
#include "screens/menus/settings/VaelSettingsScreen.h"
#include "screens/onboarding/manual/VaelHowToPlay.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/dev/VaelDevTools.h"
#include "services/mobile/TarvikServices.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleDialog.h"
#include "ui/theme/VaelUiTheme.h"
#include "world/VaelWorld.h"
#include "world/save/WorldProgress.h"

namespace {

constexpr float FirstRow = 330, RowHeight = 62, RowGap = 8, BeforeSave = 18;
// On phones, rows are taller, for fingers: they begin at `FirstTouched`, end above `Foot`, and are at most
// `TallestTouched` high.
constexpr float FirstTouched = 230, TallestTouched = 104, Foot = 1050;
constexpr float NoBand = -220; // puts all of the band outside the window
constexpr double NoteSeconds = 2.5;

std::string T(std::string_view english) { return std::string(VaelLoc::T(english)); }

} // namespace

VaelPauseMenu::VaelPauseMenu() {
    edge = VaelSimpleKit::EdgeNarrow;
    shade = 0.55f;
}

bool VaelPauseMenu::AnyOpen() {
    auto* menu = FindFirst<VaelPauseMenu>();
    return menu && menu->IsOpen();
}

// Setting up and opening

void VaelPauseMenu::OnCreated() {
    walker = Object().Get<VaelWalker>();
    shiftBegan = Time::Now();
    VaelInput::ControllerDisconnected().Add(this, &VaelPauseMenu::LoseController);
    VaelGameSettings::Applied().Add(this, &VaelPauseMenu::ShowView);
    ShowView();
    if (VaelDevTools::Enabled()) Object().GetOrAdd<VaelDevPage>();
}

void VaelPauseMenu::OnEnabled() {
    VaelSession::SetCloseHandler([self = Ref<VaelPauseMenu>(this)] { return self && self->CloseWindow(); });
}
void VaelPauseMenu::OnDisabled() { VaelSession::SetCloseHandler(nullptr); }

void VaelPauseMenu::OnOpened() {
    FrontScreen::OnOpened();
    if (Application::Mobile()) RunInNextFrame([] { TarvikServices::Interstitial("Show_Pause_Ad"); });
}

void VaelPauseMenu::ShowView() {
    if (walker && walker->viewCamera)
        walker->viewCamera->fieldOfView = VaelUserSettings::Current().fieldOfView;
}

bool VaelPauseMenu::MayOpen() const {
    bool covered = VaelSession::Covered() || TarvikServices::Fullscreen() || VaelEnding::Playing();
    return walker && walker->world && !covered;
}

/// Escape opens this menu only if there is nothing else that it could close. When a pad is disconnected, the
/// menu opens over other screens as well.
void VaelPauseMenu::Update() {
    if (IsOpen()) controllerLost = false;
    if (!MayOpen() || IsOpen() || PressUsed()) return;
    bool pressed = !Topmost() && VaelInput::Pause.Pressed();
    if (auto* board = Object().Get<VaelScoreboard>(); board && board->IsOpen() && pressed)
        return board->Close();
    if (!controllerLost && !Topmost() && (walker->Survey() || walker->Overview()) &&
        VaelInput::Back.Pressed())
        return walker->CloseMapView(); // leaves the view from above
    if (controllerLost || (pressed && Application::Focused())) Open();
}

// Content

void VaelPauseMenu::Build() {
    VaelSimpleKit kit;
    bool tiled = VaelUiTheme::Current().pauseTiles;
    if (tiled) {
        edge = NoBand;
        reach = VaelSimpleKit::FrameW;
        closesBeside = false;
    }
    AddBand(kit);
    Text& name = kit.Text(Frame(), ToUpper(Application::Facts().product), VaelSimpleKit::Inset, 120, 480, 90,
                          64, VaelSimpleKit::Cream(), kit.bold);
    name.SetCharacterSpacing(2);
    name.SetWrap(false);
    name.SetAutoSize(30, tiled ? 38 : 64); // tiles have a headline of their own
    name.SetEnabled(VaelUiTheme::Current().pauseLogo);

    rows.clear();
    auto row = [&](std::string_view title, std::function<void()> action) -> SimpleRow& {
        rows.push_back(&kit.Row(Frame(), title, FirstRow, RowHeight, edge, std::move(action), 34));
        return *rows.back();
    };
    SimpleRow& resume = row(VaelLoc::T("RESUME"), [this] { Close(); });
    SimpleRow& manual = row(VaelLoc::T("FIELD MANUAL"), [this] {
        Close();
        Object().GetOrAdd<VaelHowToPlay>().Open();
    });
    SimpleRow& settings =
        row(VaelLoc::T("SETTINGS"), [this] { Object().GetOrAdd<VaelSettingsScreen>().Open(); });
    developers = nullptr;
    if (VaelSettingsScreen::DevPage())
        developers = row("DEV TOOLS", [this] {
            Object().GetOrAdd<VaelSettingsScreen>().OpenAt(VaelSettingsScreen::Tab::Dev);
        });
    invite = row(VaelLoc::T("SHARE CREW CODE"), [this] {
        VaelLobby::InviteFriends();
        sharedUntil = Time::Unscaled() + NoteSeconds;
    });
    invite->title->SetAutoSize(16, 34); // the crew's code must fit in after the words
    save = row(VaelLoc::T("SAVE GAME"), [this] { SaveGame(); });
    toMenu = row(VaelLoc::T("MAIN MENU"), [this] { Ask(To::Menu); });
    quit = row(Application::Mobile() ? VaelLoc::T("QUIT GAME") : VaelLoc::T("QUIT TO DESKTOP"),
               [this] { Ask(To::Desktop); });
    tiles.reset();
    if (tiled) BuildTiles(kit, manual, settings);
    if (developers) developers->Object().SetActive(!tiled); // one of the settings' tabs also leads there
    std::vector<VaelSimpleKit::Hint> hints = UsualHints();
    hints.push_back({{VaelInput::Back.Label()}, VaelLoc::T("Resume")});
    kit.KeyRow(Frame(), VaelSimpleKit::Inset, 1013, hints);
    AddLinks(kit);
    Refresh();
    // While the tutorial waits for the player to open the manual, the selection begins there.
    BeginAt(*(walker && walker->Held() ? manual : resume).button);
}

void VaelPauseMenu::BuildTiles(VaelSimpleKit& kit, SimpleRow& manual, SimpleRow& settings) {
    using Symbol = VaelHudGlyph::Symbol;
    tiles.emplace(kit, Frame());
    tiles->Resume(kit, *rows[0]);
    tiles->Add(kit, manual, Symbol::Manual, VaelLoc::T("How cleaning, depots and upgrades work"));
    tiles->Add(kit, settings, Symbol::Action, VaelLoc::T("Sound, graphics, controls, language"));
    tiles->Add(kit, *invite, Symbol::Crew, VaelLoc::T("Invite friends to your crew"));
    tiles->Add(kit, *save, Symbol::Save, VaelLoc::T("Keep this Vael's progress"));
    tiles->Add(kit, *toMenu, Symbol::Home, VaelLoc::T("Your progress is saved"));
    tiles->Add(kit, *quit, Symbol::Exit, VaelLoc::T("Close the app"), PauseTiles::Warning);
}

void VaelPauseMenu::Refresh() {
    for (const Ref<SimpleRow>& row : rows) row->SetEnabled(!saving);
    // Players who began alone can found a crew here. While the service can't be reached, the row stays, so
    // that the others don't move under the pointer.
    bool crew = VaelLobby::InLobby();
    invite->Object().SetActive(crew || VaelOnline::Link());
    invite->SetEnabled(!saving && (crew ? VaelLobby::CurrentPrivacy() != VaelLobby::Privacy::Closed
                                        : VaelOnline::Initialized()));
    if (VaelLobby::Busy()) sharedUntil = Time::Unscaled() + NoteSeconds;
    invite->title->SetText(
        Time::Unscaled() < sharedUntil
            ? VaelLobby::Status()
            : Format("{}  <color=#FF8A3D>{}</color>", VaelLoc::T("SHARE CREW CODE"), VaelLobby::Code()));
    save->SetEnabled(!saving && !VaelCrew::Joined());
    save->title->SetText(saving                             ? VaelLoc::T("SAVING...")
                         : Time::Unscaled() < saveSaidUntil ? std::string_view(saveSaid)
                                                            : VaelLoc::T("SAVE GAME"));
    if (tiles) {
        tiles->Arrange();
        return tiles->ShowShift(walker->world.Get(), walker->UpgradePlayer(), Time::Now() - shiftBegan);
    }
    float y = FirstRow, height = RowHeight;
    if (Application::Mobile()) {
        auto shown = std::ranges::count_if(rows, [](auto& row) { return row->Object().ActiveSelf(); });
        y = FirstTouched;
        height = std::min((Foot - y - BeforeSave) / float(shown) - RowGap, TallestTouched);
    }
    for (const Ref<SimpleRow>& row : rows) {
        if (!row->Object().ActiveSelf()) continue;
        if (row == save) y += BeforeSave;
        row->Place(y, height);
        y += height + RowGap;
    }
}

// While the settings are open, the shade gets lighter, because players want to see what their changes do.
void VaelPauseMenu::Animate() {
    constexpr float Rate = 3, TilesRate = 8, Lightest = 0.1f; // the rates are per second
    FrontScreen::Animate();
    bool settingsOpen = dynamic_cast<VaelSettingsScreen*>(Topmost());
    if (tiles) {
        tiles->Light();
        // The tiles reach beyond the settings' band, so they are hidden.
        auto& group = Frame().Object().GetOrAdd<Group>();
        group.SetAlpha(MoveTowards(group.Alpha(), !settingsOpen, TilesRate * Time::UnscaledDelta()));
    }
    SceneObject* tint = Root().Object().Find("Shade");
    if (!tint) return;
    auto& image = *tint->Get<Image>();
    float wanted = settingsOpen ? Lightest : shade;
    image.SetAlpha(MoveTowards(image.GetColour().a, wanted, Rate * Time::UnscaledDelta()));
}

bool VaelPauseMenu::Back() { return saving; }

// Saving

void VaelPauseMenu::SaveProgress(std::function<void(bool)> done) {
    if (saving || !walker || !walker->world) return done(false);
    if (!walker->world->settings.persistCleaning) return done(true);
    saving = true;
    Run(AwaitSave(std::move(done)));
}

Routine VaelPauseMenu::AwaitSave(std::function<void(bool)> done) {
    Task<void> task = walker->world->progress.Save(true);
    co_await Until{[task] { return task.Done(); }};
    saving = false;
    if (task.Failed()) {
        UiKit::Sounds()(VaelSound::UiError, 1);
        LogError("Pause menu save failed: {}", task.Error());
    }
    done(!task.Failed());
}

void VaelPauseMenu::SaveGame() {
    if (saving || VaelCrew::Joined()) return;
    SaveProgress([this](bool saved) {
        saveSaid = saved ? T("SAVED") : T("SAVE UNAVAILABLE");
        saveSaidUntil = Time::Unscaled() + NoteSeconds;
        if (std::exchange(closeRequested, false)) {
            if (saved) return Leave(To::Desktop);
            CloseWindow();
        }
        if (IsOpen()) Refresh();
    });
    Refresh();
}

// The ways out

void VaelPauseMenu::Ask(To where) {
    bool desktop = where == To::Desktop, guest = VaelCrew::Joined();
    std::string meaning;
    if (guest) {
        std::string host = VaelLobby::PlayerName(VaelCrew::HostId());
        meaning = VaelLoc::F("You will leave {0}'s Vael. {1}", host,
                             VaelLoc::T("It's theirs to save, with what you did there."));
    } else if (desktop) {
        meaning = T("Your progress will be saved before closing the game.");
    } else {
        meaning = T("Your progress will be saved first.");
        if (VaelLobby::Members().size() > 1) meaning += " " + T("You will leave your crew's session.");
    }
    if (!guest && VaelLobby::Members().size() > 1) meaning += " " + T("The shift ends for everybody.");
    Object().GetOrAdd<VaelSimpleDialog>().Show(
        {.question = desktop ? T("Quit the game?") : T("Back to the main menu?"),
         .meaning = meaning,
         .accept = guest     ? (desktop ? T("QUIT") : T("LEAVE"))
                   : desktop ? T("SAVE & QUIT")
                             : T("SAVE & LEAVE"),
         .cancel = T("STAY"),
         .yes = [this, where] { LeaveAfterSave(where); }});
}

/// A guest leaves at once, because the host saves the world. All others leave only once everything is on the
/// disk.
void VaelPauseMenu::LeaveAfterSave(To where) {
    if (VaelCrew::Joined()) return Leave(where);
    auto& dialog = Object().GetOrAdd<VaelSimpleDialog>();
    dialog.SetMeaning(T("Saving your progress..."));
    dialog.SetBusy(true);
    dialog.Stay();
    SaveProgress([this, where, began = Time::Real()](bool saved) {
        To to = std::exchange(closeRequested, false) ? To::Desktop : where;
        leaveFailed = !saved;
        if (saved) {
            LogInfo("Saved before {} in {:.1f} s.", to == To::Desktop ? "quitting" : "leaving",
                    Time::Real() - began);
            return Leave(to);
        }
        auto& dialog = Object().GetOrAdd<VaelSimpleDialog>();
        dialog.SetBusy(false);
        dialog.SetMeaning(
            to == To::Desktop
                ? T("Saving failed. Stay in the game and try again, or close the window to quit "
                    "without saving.")
                : T("Saving failed. Stay in the game and try again."));
    });
}

void VaelPauseMenu::Leave(To where) {
    if (where == To::Desktop) return VaelSession::QuitGame();
    VaelSession::ReturnToMenu();
}

/// Returns true if this menu saves the world first and then quits the game. If the last save before leaving
/// failed, it returns false, and the game quits even if saving fails again.
bool VaelPauseMenu::CloseWindow() {
    if (!walker || !walker->world || VaelCrew::Joined() || leaveFailed) return false;
    if (saving) return closeRequested = true;
    Object().GetOrAdd<VaelSimpleDialog>().Show({.question = T("Quit the game?"),
                                                .meaning = T("Saving your progress..."),
                                                .accept = T("SAVE & QUIT"),
                                                .cancel = T("STAY"),
                                                .yes = [this] { LeaveAfterSave(To::Desktop); }});
    LeaveAfterSave(To::Desktop);
    return true;
}
