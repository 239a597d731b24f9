#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Image.h"
#include "rules/numbers/Layers.h"

/// The place for a paper object in front of its own camera, which draws it into a picture for a screen. It
/// exists until its owner destroys it.
class PaperStage {
public:
    static constexpr int Layer = layer::OwnStage, PrintLayer = 30; ///< seen only by its cameras

    PaperStage(const std::string& name, float fieldOfView);

    /// Makes the picture as large as the window needs it: finer than the window's pixels if the graphics card
    /// allows it, because small letters are at an angle.
    void FitTo(Image& view) const;
    /// A ray from the eye through a point of the window, in pixels.
    Camera::Ray RayThrough(Vec2 pixel) const;

    Ref<SceneObject> root;
    Ref<Camera> eye;
};
