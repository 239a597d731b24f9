#include "ui/mobile/QX_Toast.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "services/text/VaelFonts.h"
#include "ui/kit/UiKit.h"

namespace {
constexpr int Order = 9999;
constexpr float FadeIn = 0.3f, Hold = 3, FadeOut = 0.5f; // seconds
// Where the panel begins and ends its movement: units above the place where it rests.
constexpr float From = -50, To = 100;
constexpr Vec2 Size{800, 100}, Margin{20, 10};
constexpr float Foot = 0.2f; // height of the panel's middle at rest, as a share of the screen's height
} // namespace

void QX_Toast::Show(std::string_view message) {
    static Ref<QX_Toast> shared;
    if (!shared) {
        SceneObject& object = SceneObject::Create("QX_ToastManager");
        object.SurviveSceneChanges();
        shared = object.Add<QX_Toast>();
        shared->Build();
    }
    shared->text->SetText(message);
    shared->Stop(shared->playing);
    shared->playing = shared->Run(shared->Play());
}

void QX_Toast::Build() {
    auto& canvas = UiKit::Canvas(Object(), "Canvas", Order);
    canvas.SetTakesPointer(false);
    auto& plate = VaelUiKey::Child<Image>(canvas, "ToastPanel");
    plate.SetColour({0, 0, 0, 0.8f});
    panel = plate.GetElement();
    panel->SetPlace({.lowAnchor = {0.5f, Foot}, .highAnchor = {0.5f, Foot}, .size = Size});
    fade = plate.Object().GetOrAdd<Group>();
    fade->SetAlpha(0);
    text = VaelUiKey::Child<Text>(plate, "ToastText");
    text->GetElement().Stretch();
    text->GetElement().SetOffsets(Margin, -Margin);
    text->SetFont(VaelFonts::Text());
    text->SetSize(45);
    text->SetAutoSize(20, 45);
    text->SetAlignment(AlignX::Centre, AlignY::Midline);
}

Routine QX_Toast::Play() {
    for (float t = 0; t < FadeIn; co_await NextFrame{}) {
        t += Time::UnscaledDelta();
        fade->SetAlpha(Clamp01(t / FadeIn));
        panel->SetPosition({0, From * (1 - Clamp01(t / FadeIn))});
    }
    co_await UnscaledSeconds{Hold};
    for (float t = 0; t < FadeOut; co_await NextFrame{}) {
        t += Time::UnscaledDelta();
        fade->SetAlpha(1 - Clamp01(t / FadeOut));
        panel->SetPosition({0, To * Clamp01(t / FadeOut)});
    }
}
