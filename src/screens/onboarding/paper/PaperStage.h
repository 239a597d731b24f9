#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Image.h"
#include "rules/numbers/Layers.h"

/// A place for a paper object in front of a camera of its own, whose picture a screen shows. The owner must
/// destroy `root`.
class PaperStage {
public:
    /// The stage's camera draws only what is on `Layer`; the cameras that print pages draw only `PrintLayer`.
    static constexpr int Layer = layer::OwnStage, PrintLayer = 30;

    PaperStage(const std::string& name, float fieldOfView);

    /// Makes `view` show the camera's picture, and fits that to the window. With a graphics card, the picture
    /// has up to twice the window's resolution, because small letters are seen at an angle.
    void FitTo(Image& view) const;
    /// A ray from the eye through a point of the window, in pixels.
    Camera::Ray RayThrough(Vec2 pixel) const;

    Ref<SceneObject> root;
    Ref<Camera> eye;
};
