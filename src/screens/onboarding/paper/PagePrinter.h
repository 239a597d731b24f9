#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"

/// Prints the contents of a sheet of paper into textures, with a camera that sees nothing else. It can print
/// once per frame.
class PagePrinter {
public:
    /// `size` is that of the paper, in canvas units. `place` is in metres from the parent: printers that are
    /// used at the same time need different places.
    PagePrinter(SceneObject& parent, Vec2 size, DVec3 place = DVec3(0));

    /// The parent for a page's elements.
    SceneObject& Paper() const { return canvas->Object(); }
    /// Whether all letters are rendered, which takes several frames if there are many new ones. Print only
    /// then.
    static bool LettersReady();
    void Print(std::shared_ptr<RenderTexture> into);

private:
    Ref<engine::Canvas> canvas;
    Ref<Camera> camera;
};
