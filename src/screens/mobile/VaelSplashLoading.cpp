#include "screens/mobile/VaelSplashLoading.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/Scenes.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/menus/VaelLoadingScreen.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelNightSky.h"
#include "ui/kit/UiKit.h"
#include "ui/theme/VaelUiTheme.h"

namespace {

constexpr double SettingsSeconds = 10; // to wait for remote settings; then the stored ones are used
constexpr int LeastSeconds = 10, MostSeconds = 60;
constexpr float FadeSeconds = 0.6f;
constexpr double WarmUpTime = 15;                          // milliseconds per frame for making shaders
constexpr float Left = 140, BarWidth = 620, BarHeight = 8; // canvas units

const char* LineAt(float share) {
    return share < 0.35f   ? VaelLoc::N("Preparing your lunar equipment")
           : share < 0.75f ? VaelLoc::N("Synchronizing the crew terminal")
                           : VaelLoc::N("Your next shift is ready");
}

Ref<VaelSplashLoading>& Instance() {
    static Ref<VaelSplashLoading> instance;
    return instance;
}

} // namespace

VaelSplashLoading::VaelSplashLoading(std::string scene) : scene(std::move(scene)) {
    closedBy = nullptr;
    shade = 0;
    order = canvasOrder::StudioIntro;
}

void VaelSplashLoading::Play(std::string scene) {
    SceneObject& object = SceneObject::Create("Splash");
    object.SurviveSceneChanges();
    auto& splash = object.Add<VaelSplashLoading>(std::move(scene));
    Instance() = splash;
    splash.Open();
    splash.Component::Run(splash.Run());
}

bool VaelSplashLoading::Active() { return Instance() && Instance()->takes == Share::All; }

void VaelSplashLoading::Build() {
    const VaelUiTheme& theme = VaelUiTheme::Current();
    UiKit kit;
    auto& cover = kit.Image(Root(), "All", nullptr, theme.backdrop);
    cover.GetElement().Stretch();
    cover.SetTakesPointer(true);
    all = cover.Object().GetOrAdd<Group>();
    auto& stars = VaelUiKey::Child<Element>(cover, "Sky");
    stars.Stretch();
    sky = stars.Object().GetOrAdd<VaelNightSky>();
    sky->Place({0.74f, 0.52f}, 0.56f);

    auto text = [&](std::string_view words, float y, float height, float size, const Colour& colour,
                    UiKit::Face face = nullptr) -> Text& {
        Text& made = kit.Text(Stage(), words, Left, y, 900, height, size, colour, face);
        made.SetAutoSize(size / 2, size);
        return made;
    };
    Stage().Object().MoveToBack(); // draws the stage above the sky
    text(VaelLoc::T(theme.splashTag), 330, 36, 24, theme.accent, VaelFonts::Bold()).SetCharacterSpacing(8);
    text(VaelLoc::T(theme.splashTitle), 384, 190, 72, theme.text, VaelFonts::Bold());
    Image& track =
        kit.Image(kit.Rect(Stage(), "Bar", Left, 640, BarWidth, BarHeight), "Track", nullptr, theme.track);
    track.GetElement().Stretch();
    fill = kit.Image(track, "Fill", nullptr, theme.highlight);
    percentage = text("", 664, 40, 30, theme.text, VaelFonts::Bold());
    status = text("", 708, 34, 22, theme.muted);
    text(VaelLoc::T(theme.splashFooter), 940, 30, 18, theme.footer).SetCharacterSpacing(4);
    shown = -1;
}

void VaelSplashLoading::Animate() {
    if (sceneRests) VaelLoadingScreen::RestScene();
}

void VaelSplashLoading::Show(float share, std::string_view line) {
    sky->Progress(share);
    fill->GetElement().SetPlace({.lowAnchor = Vec2(0), .highAnchor = {share, 1}, .size = Vec2(0)});
    status->SetText(line);
    int percent = int(share * 100);
    if (std::exchange(shown, percent) != percent) percentage->SetText(std::to_string(percent) + "%");
}

Routine VaelSplashLoading::Run() {
    using Settings = QX_RemoteConfigManager;
    co_await NextFrame{}; // so that something is visible before the long work begins
    Settings::Fetch();
    float warm = 0;
    for (double began = Time::Real(); !Settings::DataLoaded(); co_await NextFrame{}) {
        if (warm < 1) warm = Graphics::WarmUp(WarmUpTime);
        if (Time::Real() > began + SettingsSeconds) Settings::MarkDataLoadedFallback();
        Show(0, VaelLoc::T(Settings::Status()));
    }

    int duration =
        std::clamp(Settings::GetInt("Splash_Loading_Time", LeastSeconds), LeastSeconds, MostSeconds);
    std::shared_ptr<SceneLoad> load;
    float looked = 0;
    for (double began = Time::Real();; co_await NextFrame{}) {
        if (warm < 1) {
            warm = Graphics::WarmUp(WarmUpTime);
        } else if (!load) {
            load = Scenes::Load(scene);
        } else if (load->Failed()) {
            break;
        } else if (load->Done() && looked < 1) {
            looked = Graphics::LookRound();
            sceneRests = looked < 1;
        }
        auto elapsed = float((Time::Real() - began) / duration);
        if (looked >= 1 && elapsed >= 1) break;
        float share = std::min((warm + (load ? load->Progress() : 0) + looked) / 3, elapsed);
        Show(std::min(share, 0.99f), VaelLoc::T(LineAt(share)));
    }
    Show(1, VaelLoc::F("Welcome to {0}", Application::Facts().product));
    takes = Share::Nothing; // the menu already responds
    all->SetTakesPointer(false);
    for (float t = 0; t < FadeSeconds; co_await NextFrame{}) {
        t += Time::UnscaledDelta();
        all->SetAlpha(1 - Smoothstep(t / FadeSeconds));
        Stage().Object().GetOrAdd<Group>().SetAlpha(1 - Smoothstep(t / FadeSeconds));
    }
    Object().Destroy();
}
