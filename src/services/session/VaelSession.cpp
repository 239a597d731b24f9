#include "services/session/VaelSession.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/input/Cursor.h"
#include "engine/scene/Scenes.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/session/IPrelude.h"

namespace {

struct State {
    std::string loading; ///< the scene that was requested; empty once it runs
    bool quitting = false;
    VaelSession::Message message;
    VaelSession::Curtain curtain;
    std::function<bool()> closeHandler;
    Event<std::string_view> started;
    Event<> abandoned;
};
State& Get() {
    static State state;
    return state;
}

/// Leaves the crew only once the previous scene is gone. Otherwise, a guest would for a moment be the host of
/// the world that still runs.
void Beginning(const std::string& scene) {
    if (scene == VaelSession::MenuScene) VaelCrew::Leave();
}

void Loaded(const std::string& scene) {
    if (scene == Get().loading) Get().loading.clear();
}

} // namespace

bool VaelSession::InGame() { return Scenes::Active() == GameScene; }
bool VaelSession::InMenu() { return Scenes::Active() == MenuScene; }
bool VaelSession::Loading() { return !Get().loading.empty(); }
bool VaelSession::Covered() { return Get().curtain.shown && Get().curtain.shown(); }

Event<std::string_view>& VaelSession::LoadingStarted() { return Get().started; }
Event<>& VaelSession::LoadingAbandoned() { return Get().abandoned; }

void VaelSession::Load(const char* scene) {
    Time::SetScale(1);
    Get().loading = scene;
    LoadingStarted()(scene);
    const Curtain& curtain = Get().curtain;
    if (!curtain.show || !curtain.show(scene, nullptr)) Scenes::Load(scene);
}

void VaelSession::StartShift() {
    if (!InGame() && Get().loading != GameScene) Load(GameScene);
}

bool VaelSession::JoinCrewShift(std::shared_ptr<IPrelude> prelude) {
    if (Loading() || Covered() || !Get().curtain.show) return false;
    Get().loading = GameScene;
    LoadingStarted()(GameScene);
    return Get().curtain.show(GameScene, std::move(prelude));
}

void VaelSession::ReloadShift() {
    if (InGame() && !Loading()) Load(GameScene);
}

void VaelSession::ReturnToMenu(std::string message, std::string_view title) {
    Get().message = {std::move(message), title};
    VaelLobby::Leave();
    Cursor::Set({});
    Load(MenuScene);
}

VaelSession::Message VaelSession::TakeMessage() { return std::exchange(Get().message, {}); }

void VaelSession::QuitGame() {
    Get().quitting = true;
    VaelLobby::Leave();
    Application::Quit();
}

void VaelSession::SetCurtain(Curtain curtain) { Get().curtain = curtain; }
void VaelSession::SetCloseHandler(std::function<bool()> takesOver) {
    Get().closeHandler = std::move(takesOver);
}

void VaelSession::LoadAbandoned(std::string_view scene) {
    if (Get().loading != scene) return;
    Get().loading.clear();
    LoadingAbandoned()();
}

bool VaelSession::MayQuit() {
    const State& state = Get();
    return state.quitting || !InGame() || !state.closeHandler || !state.closeHandler();
}

void VaelSession::ResetState() {
    static EventToken begins, loads, quits;
    Scenes::Beginning().Remove(begins);
    Scenes::Loaded().Remove(loads);
    Application::RemoveQuitHandler(quits);
    Get() = {};
    begins = Scenes::Beginning().Add(Beginning);
    loads = Scenes::Loaded().Add(Loaded);
    quits = Application::AddQuitHandler(MayQuit);
}
