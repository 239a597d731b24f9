#include "screens/menus/VaelLoadingScreen.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/Scenes.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/building/BuildMenu.h"
#include "screens/menus/CalmFrames.h"
#include "screens/menus/VaelStudioIntro.h"
#include "screens/mobile/VaelSplashLoading.h"
#include "screens/mobile/ads/VaelCommerceUI.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/session/IPrelude.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelLoc.h"
#include "ui/frontend/VaelSimpleKit.h"
#include "ui/graphics/VaelNightSky.h"
#include "ui/screen/Screens.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"
#include "world/player/HeldContract.h"

namespace {

// Seconds
constexpr double FadeInTime = 0.4, FadeOutTime = 0.6;
constexpr double ShortestShow = 1.6;
// Counted from when the scene began to run. After `GiveUpAfter`, the screen no longer waits for the player to
// stand on the ground or for the world to settle. After `GiveUpOnWorldAfter`, it returns to the menu if the
// ground still isn't ready.
constexpr double GiveUpAfter = 20, GiveUpOnWorldAfter = 180;
constexpr double CancelHintAfter = 6;
constexpr float SettleTime = 1.2f, CalmTime = SettleTime / 2;
constexpr int CalmInARow = 40; // this many even frames in a row do as well as `CalmTime` seconds of them

constexpr float PreludeShare = 0.5f; // share of the bar for the progress of `IPrelude`
// How full the bar is, apart from the prelude's share, once the player has arrived, and once the world has
// settled. The rest is for `LookRound`.
constexpr float Arrived = 0.62f, Settled = 0.7f;
constexpr float Full = 0.995f;      // from here on, the bar counts as full
constexpr float MoonHeight = 0.32f; // share of the window's height
constexpr float UnderRing = 44;     // units from the ring down to the middle of the caption

Ref<VaelLoadingScreen>& Instance() {
    static Ref<VaelLoadingScreen> instance;
    return instance;
}

} // namespace

// Beginning, end, and what other code calls

VaelLoadingScreen::VaelLoadingScreen(std::string scene, std::shared_ptr<IPrelude> prelude)
    : scene(std::move(scene)), prelude(std::move(prelude)) {
    closedBy = nullptr;
    shade = 0;
}

bool VaelLoadingScreen::Show(std::string scene, std::shared_ptr<IPrelude> prelude) {
    if (Active()) return false;
    SceneObject& object = SceneObject::Create("Loading screen");
    object.SurviveSceneChanges();
    auto& screen = object.Add<VaelLoadingScreen>(std::move(scene), std::move(prelude));
    Instance() = screen;
    screen.startedAt = Time::Unscaled();
    screen.Open();
    screen.Run(screen.Load());
    return true;
}

// A screen that is fading out no longer counts: the next one may cover it.
bool VaelLoadingScreen::Active() { return Instance() && !Instance()->leaving; }

void VaelLoadingScreen::Install() {
    VaelSession::SetCurtain(
        {Show, [] { return Active() || VaelStudioIntro::Active() || VaelSplashLoading::Active(); }});
}

void VaelLoadingScreen::RestScene() {
    if (CurrentGraphicsSettings().simple) Screens::CoverWorld();
}

void VaelLoadingScreen::OnDestroyed() {
    if (fade > 0) AudioMixer::SetVolume(VaelUserSettings::Current().masterVolume);
}

// Appearance and keys

void VaelLoadingScreen::Build() {
    VaelSimpleKit kit;
    // A canvas of its own, which still fades out when the player may already act.
    canvas = UiKit::Canvas(Object(), "Cover", canvasOrder::Loading);
    Element& all = VaelUiKey::Child<Element>(canvas, "All");
    all.Stretch();
    cover = all.Object().GetOrAdd<Group>();
    cover->SetAlpha(fade);
    sky = all.Object().GetOrAdd<VaelNightSky>();
    sky->Place(Vec2(0.5f), MoonHeight);
    auto line = [&](float size, const Colour& colour) -> Text& {
        Text& text =
            kit.Text(all, "", 0, 0, 1400, 32, size, colour, nullptr, AlignX::Centre, AlignY::Midline);
        text.GetElement().SetPlace({.size = {1400, 32}});
        return text;
    };
    caption = line(19, VaelSimpleKit::Soft());
    cancelHint = line(15, VaelSimpleKit::Faint());
    cancelHint->SetCharacterSpacing(3);
}

void VaelLoadingScreen::Animate() {
    if (!cover) return;
    StepBar();
    sky->Progress(shown);
    caption->SetText(prelude ? prelude->Caption() : "");
    cancelHint->SetEnabled(cancelOffered);
    if (cancelOffered) cancelHint->SetText(VaelLoc::F("{0}  CANCEL", VaelInput::Back.Label()));

    float y = -(canvas->Size().y * MoonHeight / 2 * VaelNightSky::RingOverVael + UnderRing);
    caption->GetElement().SetPosition({0, y});
    cancelHint->GetElement().SetPosition({0, caption->GetText().empty() ? y : y - 40});
    if (VaelSession::InGame() && fade >= 1 && shown < Full) RestScene();
}

void VaelLoadingScreen::SetFade(float opacity) {
    fade = opacity;
    if (cover) {
        cover->SetAlpha(fade);
        cover->SetTakesPointer(fade > 0);
    }
    AudioMixer::SetVolume((1 - fade) * VaelUserSettings::Current().masterVolume);
}

void VaelLoadingScreen::ReadKeys() {}
bool VaelLoadingScreen::Back() {
    // The pad's menu button doesn't cancel.
    if (prelude && !leaving && VaelInput::Back.Pressed()) prelude->Cancel();
    return true;
}

// The bar

void VaelLoadingScreen::Phase(float from, float cap) {
    Reach(from);
    creepCap = offset + (1 - offset) * cap;
}

void VaelLoadingScreen::Reach(float value) {
    target = std::max(target, Clamp01(offset + (1 - offset) * value));
}

void VaelLoadingScreen::StepBar() {
    // Shares of the bar. `target` creeps on by `Creep` per second, up to `BelowCap` before `creepCap`. The
    // bar follows it by at least `Slowest` per second.
    constexpr float Creep = 0.012f, Slowest = 0.08f, BelowCap = 0.02f;
    float seconds = std::min(Time::UnscaledDelta(), 1 / 30.0f), most = creepCap - BelowCap;
    if (!leaving && target < most) target = std::min(most, target + Creep * seconds);
    shown = MoveTowards(shown, target, seconds * std::max(3 * (target - shown), Slowest));
}

// The steps

Routine VaelLoadingScreen::Load() {
    if (!prelude) Phase(0, 0.5f);
    co_await FadeIn();
    if (prelude) co_await RunPrelude();
    if (abandoned) {
        VaelSession::LoadAbandoned(scene);
        co_await FadeOut();
        co_return;
    }
    co_await LoadScene();
    if (scene == VaelSession::GameScene) {
        co_await AwaitWorld();
        co_await Settle();
    }
    for (float done; (done = Graphics::LookRound()) < 1; co_await NextFrame{})
        Reach(Settled + (1 - Settled) * done);
    Phase(1, 1);
    while (shown < Full || Time::Unscaled() < startedAt + ShortestShow) co_await NextFrame{};
    co_await UnscaledSeconds{0.2};
    if (scene == VaelSession::GameScene) co_await VaelCommerceUI::GameplayLoadingAd();
    co_await FadeOut();
}

Routine VaelLoadingScreen::FadeIn() {
    for (double from = Time::Unscaled(); fade < 1; co_await NextFrame{})
        SetFade(Smoothstep(float((Time::Unscaled() - from) / FadeInTime)));
}

Routine VaelLoadingScreen::FadeOut() {
    leaving = true;
    Close(); // the player may already act
    float opaque = fade;
    for (double from = Time::Unscaled(); fade > 0; co_await NextFrame{})
        SetFade(opaque * (1 - Smoothstep(float((Time::Unscaled() - from) / FadeOutTime))));
    Object().Destroy();
}

Routine VaelLoadingScreen::RunPrelude() {
    for (double since = Time::Unscaled(); !prelude->Ready() && !prelude->Failed(); co_await NextFrame{}) {
        if (prelude->Aside()) {
            cancelOffered = false;
            co_await StepAside();
            since = Time::Unscaled();
            continue;
        }
        target = std::max(target, Clamp01(prelude->Progress()) * PreludeShare);
        cancelOffered = Time::Unscaled() > since + CancelHintAfter;
    }
    cancelOffered = false;
    abandoned = prelude->Failed();
    if (abandoned) co_return;
    offset = PreludeShare;
    Phase(0, 0.5f);
}

// A guest who is new to the host's world first signs or declines a contract, in the menu.
Routine VaelLoadingScreen::StepAside() {
    if (!VaelSession::InMenu()) {
        Time::SetScale(1);
        auto menu = Scenes::Load(VaelSession::MenuScene);
        while (menu && !menu->Done() && !menu->Failed()) co_await NextFrame{};
    }
    co_await UnscaledSeconds{FadeOutTime};
    VaelNewHire::Show(HeldContract::Crew, nullptr, [prelude = prelude] { prelude->Cancel(); });
    for (double from = Time::Unscaled(); prelude->Aside() && fade > 0; co_await NextFrame{})
        SetFade(1 - Smoothstep(float((Time::Unscaled() - from) / FadeOutTime)));
    SetFade(0);
    Close();
    while (prelude->Aside() && !prelude->Failed()) co_await NextFrame{};
    if (prelude->Failed()) {
        VaelNewHire::Dismiss();
        co_return;
    }
    Open();
    co_await FadeIn();
}

Routine VaelLoadingScreen::LoadScene() {
    Time::SetScale(1);
    auto load = Scenes::Load(scene);
    if (load) {
        load->Hold();
        for (; !load->Ready() && !load->Failed(); co_await NextFrame{}) Reach(load->Progress() / 0.9f * 0.5f);
        Phase(0.5f, 0.6f);
        load->Activate();
        while (!load->Done() && !load->Failed()) co_await NextFrame{};
    }
    activatedAt = Time::Unscaled();
}

bool VaelLoadingScreen::PlayerArrived() {
    auto* world = FindFirst<VaelWorld>();
    auto* walker = LocalPlayer();
    return world && world->ground.Ready() && walker && walker->Grounded();
}

Routine VaelLoadingScreen::AwaitWorld() {
    for (; !PlayerArrived(); co_await NextFrame{}) {
        double waited = Time::Unscaled() - activatedAt;
        auto* world = FindFirst<VaelWorld>();
        bool starts = world && !world->ground.Ready();
        std::string failure = starts ? world->ground.Failure() : "";
        if (starts && failure.empty() && waited > GiveUpOnWorldAfter)
            failure = VaelLoc::T("This world took too long to load. Try again.");
        if (!failure.empty()) { // the menu gives the reason
            scene = VaelSession::MenuScene;
            VaelSession::ReturnToMenu(failure, VaelLoc::N("The shift can't begin"));
            while (!VaelSession::InMenu()) co_await NextFrame{};
            co_return;
        }
        if (!starts && waited > GiveUpAfter) co_return;
    }
}

Routine VaelLoadingScreen::Settle() {
    auto* walker = LocalPlayer();
    Ref<VaelToolbelt> belt = walker ? walker->Object().Get<VaelToolbelt>() : nullptr;
    if (belt) belt->WarmTools();
    if (auto* menu = walker ? walker->Object().Get<BuildMenu>() : nullptr) menu->Warm();
    Phase(Arrived, Settled);

    // On phones and without a graphics card, frames may never become even, so nothing waits for that.
    bool mayHitch = Application::Mobile() || Graphics::Software();
    double began = Time::Unscaled(), calmSince = began;
    CalmFrames calm;
    int hitches = 0;
    float longest = 0;
    while (Time::Unscaled() < activatedAt + GiveUpAfter && scene == VaelSession::GameScene) {
        double now = Time::Unscaled();
        float frame = Time::UnscaledDelta(), since = Clamp01(float(now - began) / SettleTime);
        if (!calm.Add(frame)) {
            hitches++;
            longest = std::max(longest, frame);
            calmSince = now;
        }
        float evenly = std::max(float(now - calmSince) / CalmTime, float(calm.InARow()) / CalmInARow);
        float share = mayHitch ? 1 : std::min(since, evenly);
        Reach(Lerp(Arrived, Settled, share));
        auto* rocks = FindFirst<VaelSurfaceScatter>();
        auto* belts = FindFirst<VaelConveyorNetwork>();
        auto* base = FindFirst<VaelDepotConstruction>();
        bool ready = !(belt && belt->WarmingTools()) && (!rocks || rocks->Idle()) &&
                     (!belts || belts->Idle()) && (!base || base->Idle());
        if (share >= 1 && ready) break;
        co_await NextFrame{};
    }
    LogInfo("Loading screen: the Vael was ready after {:.1f} s (scene {:.1f} s, world {:.1f} s, settling "
            "{:.1f} s with {} hitches, the longest {:.0f} ms).",
            Time::Unscaled() - startedAt, activatedAt - startedAt, began - activatedAt,
            Time::Unscaled() - began, hitches, longest * 1000);
}
