#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Image.h"
#include "rules/numbers/Layers.h"

/// Where a thing of paper lies before a camera of its own, which draws it into a picture for a screen. Its
/// owner says when it ends.
class PaperStage {
public:
    static constexpr int Layer = layer::OwnStage, PrintLayer = 30; ///< seen only by its cameras

    PaperStage(const std::string& name, float fieldOfView);

    /// Keeps the picture as large as the window needs it: finer than its pixels where the graphics card
    /// allows it, since small letters lie at an angle.
    void FitTo(Image& view) const;
    /// From the eye through a place in the window, in pixels.
    Camera::Ray RayThrough(Vec2 pixel) const;

    Ref<SceneObject> root;
    Ref<Camera> eye;
};
