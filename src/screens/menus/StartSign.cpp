#include "screens/menus/StartSign.h"
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Element.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "play/player/walker/VaelWalker.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "services/text/VaelFonts.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {
constexpr int AboveEverything = 32500;
constexpr Colour Sky = Colour::Bytes(6, 7, 10), Title = Colour::Bytes(245, 240, 230),
                 Faint = Colour::Bytes(150, 152, 160);
constexpr Colour Orange = Colour::Bytes(251, 146, 57);
constexpr float BarWidth = 420;
constexpr float FadeSeconds = 0.7f;

Text& AddText(Element& parent, std::string_view text, float y, float size, Colour colour) {
    Element& place = Element::Create("text", &parent.Object());
    place.SetPosition({0, y});
    place.SetSize({1400, size * 1.6f});
    Text& label = place.Object().Add<Text>();
    label.SetFont(VaelFonts::Bold());
    label.SetAlignment(AlignX::Centre, AlignY::Midline);
    label.SetSize(size);
    label.SetColour(colour);
    label.SetText(text);
    return label;
}

Image& AddBar(Element& parent, float width, Colour colour) {
    Element& place = Element::Create("bar", &parent.Object());
    place.SetPosition({0, -70});
    place.SetSize({width, 4});
    Image& image = place.Object().Add<Image>();
    image.SetColour(colour);
    return image;
}
} // namespace

void StartSign::Show(std::string scene) {
    SceneObject& object = SceneObject::Create("Start sign");
    object.SurviveSceneChanges();
    object.Add<StartSign>(std::move(scene));
}

void StartSign::OnCreated() {
    Canvas& canvas = Object().Add<Canvas>();
    canvas.SetReference({1920, 1080});
    canvas.SetOrder(AboveEverything);
    Element& stage = Element::Create("stage", &Object());
    stage.Stretch();
    stage.Object().Add<Image>().SetColour(Sky);
    cover = stage.Object().Add<Group>();

    AddText(stage, Application::Facts().product, 20, 96, Title).SetCharacterSpacing(4);
    caption = AddText(stage, VaelLoc::T("Preparing the moon"), -120, 24, Faint);
    AddBar(stage, BarWidth, Faint.WithAlpha(0.25f));
    bar = AddBar(stage, BarWidth, Orange);
    bar->SetMode(Image::Mode::Filled);
    bar->SetFill(0);
}

float StartSign::Progress() {
    VaelWorld* world = FindFirst<VaelWorld>();
    if (!world) return 0.5f * shaders;
    if (!world->ground.Failure().empty()) caption->SetText(world->ground.Failure()); // and there it stays
    if (!world->ground.Ready()) return 0.7f;
    VaelWalker* player = FindFirst<VaelWalker>();
    if (!player || !player->Grounded()) return 0.8f;
    VaelToolbelt* belt = player->Object().Get<VaelToolbelt>();
    if (belt && !toolsAsked) belt->WarmTools();
    toolsAsked = true;
    if (belt && belt->WarmingTools()) return 0.9f;
    VaelSurfaceScatter* rocks = FindFirst<VaelSurfaceScatter>();
    return rocks && !rocks->Idle() ? 0.95f : 1;
}

// Nobody sees the moon yet, and a picture of it may take long.
void StartSign::HideScene(bool hidden) {
    Camera* camera = Camera::Main();
    if (!camera) return;
    camera->layers = hidden ? 0 : ~0u;
    camera->sky = camera->shadows = !hidden;
}

void StartSign::Update() {
    if (shaders < 1) {
        shaders = Graphics::WarmUp(1); // one a frame: the sign keeps moving
        if (shaders == 1) Scenes::Load(scene);
    }
    float seconds = std::min(Time::UnscaledDelta(), 0.2f),
          goal = Progress(); // slow machines see few steps, not a slow fade
    shown = MoveTowards(shown, goal, seconds * std::max(3 * (goal - shown), 0.08f));
    bar->SetFill(shown);
    HideScene(shown < 0.97f);
    if (shown < 0.99f) return;
    opacity -= seconds / FadeSeconds;
    cover->SetAlpha(Smoothstep(opacity));
    if (opacity <= 0) Object().Destroy();
}
