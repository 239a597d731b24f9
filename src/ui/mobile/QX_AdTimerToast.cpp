#include "ui/mobile/QX_AdTimerToast.h"
#include "services/text/VaelFonts.h"
#include "ui/kit/UiKit.h"

namespace {

constexpr int Order = 10000;
constexpr Vec2 Size{600, 150};
constexpr Colour Plate{0, 0, 0, 0.85f};

Ref<SceneObject>& Shared() {
    static Ref<SceneObject> object;
    return object;
}

} // namespace

void QX_AdTimerToast::UpdateText(std::string_view message) {
    if (!Shared()) {
        Shared() = SceneObject::Create("QX_AdTimerToast");
        Shared()->SurviveSceneChanges();
    }
    Shared()->SetActive(true);
    UiKit kit;
    auto& canvas = UiKit::Canvas(*Shared(), "Canvas", Order);
    canvas.SetTakesPointer(false);
    Image& panel = kit.Image(canvas, "ToastPanel", nullptr, Plate);
    panel.GetElement().SetPlace({.size = Size});
    Text& text = kit.Text(panel, message, 10, 10, Size.x - 20, Size.y - 20, 60, {1, 1, 1, 1}, nullptr,
                          AlignX::Centre, AlignY::Midline);
    text.SetAutoSize(30, 60);
}

void QX_AdTimerToast::Hide() {
    if (Shared()) Shared()->SetActive(false);
}
