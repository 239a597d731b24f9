#include "screens/onboarding/paper/PaperStage.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"

namespace {
constexpr float MostPixels = 3840; // the picture's greatest width, unless the window is wider
}

PaperStage::PaperStage(const std::string& name, float fieldOfView) {
    root = SceneObject::Create(name);
    eye = SceneObject::Create("Camera", root).Add<Camera>();
    eye->use = CameraUse::Preview;
    eye->fieldOfView = fieldOfView;
    eye->nearPlane = 0.02f;
    eye->farPlane = 3;
    eye->layers = 1u << Layer;
    eye->sky = eye->shadows = false;
    eye->background = Colour(0, 0, 0, 0);
}

void PaperStage::FitTo(Image& view) const {
    Vec2 window = Canvas::ScreenSize();
    float finer =
        CurrentGraphicsSettings().simple ? 1 : Clamp(MostPixels / std::max(window.x, 1.0f), 1.0f, 2.0f);
    IVec2 size = glm::max(IVec2(window * finer + 0.5f), IVec2(64));
    if (!eye->target || IVec2(eye->target->Width(), eye->target->Height()) != size)
        eye->target = std::make_shared<RenderTexture>(root->Name(),
                                                      RenderTextureInfo{.width = size.x, .height = size.y});
    view.SetTexture(eye->target);
}

Camera::Ray PaperStage::RayThrough(Vec2 pixel) const {
    return eye->RayThrough(pixel / glm::max(Canvas::ScreenSize(), Vec2(1)));
}
