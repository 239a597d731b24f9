#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"

/// Prints the contents of a sheet of paper into textures, with a camera that sees nothing else. One print a
/// frame.
class PagePrinter {
public:
    /// `size` is the paper's, in units. Printers that are used at the same time need different places.
    PagePrinter(SceneObject& parent, Vec2 size, DVec3 place = DVec3(0));

    /// The parent for a page's elements.
    SceneObject& Paper() const { return canvas->Object(); }
    /// Like all texts, new letters are rendered over several frames: print once they are ready.
    static bool LettersReady();
    void Print(std::shared_ptr<RenderTexture> into);

private:
    Ref<engine::Canvas> canvas;
    Ref<Camera> camera;
};
