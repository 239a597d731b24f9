#include "screens/menus/VaelStudioIntro.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/Scenes.h"
#include "rules/numbers/CanvasOrders.h"
#include "screens/menus/VaelLoadingScreen.h"
#include "ui/frontend/VaelSimpleKit.h"

namespace {

constexpr const char *Studio = "Quillbox", *Games = "GAMES";
// Seconds. After `Wait`, the studio's name fades in, usually stays for `Hold`, and fades out. Then the black
// fades out within `Reveal`.
constexpr float Wait = 0.3f, FadeInTime = 0.8f, Hold = 1.6f, FadeOutTime = 0.6f, Reveal = 1;
constexpr double WarmUpTime = 15;     // milliseconds of each frame for making shader programs
constexpr float LongestFrame = 0.12f; // seconds; the most by which fading out advances in one frame

Ref<VaelStudioIntro>& Instance() {
    static Ref<VaelStudioIntro> instance;
    return instance;
}

bool Skips() {
    const Gamepad* pad = Input::Gamepad();
    return Input::Keyboard().AnyPressed() || Input::Mouse().left.Pressed() ||
           Input::Mouse().right.Pressed() ||
           (pad && ((*pad)[PadButton::South].Pressed() || (*pad)[PadButton::East].Pressed() ||
                    (*pad)[PadButton::Start].Pressed()));
}

} // namespace

VaelStudioIntro::VaelStudioIntro(std::string scene) : scene(std::move(scene)) {
    closedBy = nullptr;
    shade = 0;
    order = canvasOrder::StudioIntro;
}

void VaelStudioIntro::Play(std::string scene) {
    SceneObject& object = SceneObject::Create("Studio intro");
    object.SurviveSceneChanges();
    auto& intro = object.Add<VaelStudioIntro>(std::move(scene));
    Instance() = intro;
    intro.Open();
    intro.Component::Run(intro.Run());
}

bool VaelStudioIntro::Active() { return Instance() && Instance()->takes == Share::All; }

void VaelStudioIntro::Build() {
    VaelSimpleKit kit;
    Image& cover = kit.Image(Root(), "Black", nullptr, {0, 0, 0, 1});
    cover.GetElement().Stretch();
    cover.SetTakesPointer(true);
    black = cover.Object().GetOrAdd<Group>();
    Element& name = kit.Rect(cover, "Name", 0, 0, 10, 10);
    name.Stretch();
    words = name.Object().GetOrAdd<Group>();
    auto line = [&](const char* text, float y, float size, const Colour& colour, float spacing) {
        Text& letters = kit.Text(name, text, 0, 0, 1600, 1.6f * size, size, colour, kit.bold, AlignX::Centre,
                                 AlignY::Midline);
        letters.GetElement().SetPlace({.position = {0, y}, .size = {1600, 1.6f * size}});
        letters.SetCharacterSpacing(spacing);
    };
    line(Studio, 28, 112, VaelSimpleKit::Cream(), 4);
    line(Games, -66, 26, VaelSimpleKit::Orange(), 42);
}

void VaelStudioIntro::Animate() {
    if (sceneRests) VaelLoadingScreen::RestScene();
}

/// Does a small part of the loading in each frame, so that the picture never freezes. Returns true once the
/// scene has loaded, or has failed to.
bool VaelStudioIntro::Prepare() {
    if (!load) {
        if (Graphics::WarmUp(WarmUpTime) == 1) load = Scenes::Load(scene);
        return false;
    }
    return load->Done() || load->Failed();
}

Routine VaelStudioIntro::Run() {
    co_await NextFrame{}; // so that something is visible before anything takes long
    constexpr float TextEnds = Wait + FadeInTime + Hold;
    bool ready = false, skipped = false;
    for (double began = Time::Real(), t = 0; !ready || (t < TextEnds && !skipped); co_await NextFrame{}) {
        t = Time::Real() - began;
        ready = Prepare();
        skipped |= t > Wait && Skips();
        words->SetAlpha(Smoothstep((float(t) - Wait) / FadeInTime));
    }
    while (Graphics::LookRound() < 1) co_await NextFrame{};
    sceneRests = false;
    co_await NextFrame{}; // the scene's first picture takes longer than the following ones
    for (float t = 0, from = words->Alpha(); t < FadeOutTime; co_await NextFrame{}) {
        t += std::min(Time::UnscaledDelta(), LongestFrame);
        words->SetAlpha(from * (1 - Smoothstep(t / FadeOutTime)));
    }
    takes = Share::Nothing; // the menu already responds
    black->SetTakesPointer(false);
    for (float t = 0; t < Reveal; co_await NextFrame{}) {
        t += std::min(Time::UnscaledDelta(), LongestFrame);
        black->SetAlpha(1 - Smoothstep(t / Reveal));
    }
    Object().Destroy();
}
