#pragma once
#include "Game.h"
#include "engine/graphics/Camera.h"
#include "engine/ui/Canvas.h"

/// Prints what lies on a sheet of paper into textures, by a camera that sees nothing else. One print a frame.
class PagePrinter {
public:
    /// `size` of the paper in units; printers that are used together stand at places of their own.
    PagePrinter(SceneObject& parent, Vec2 size, DVec3 place = DVec3(0));

    /// Where the elements of a page belong.
    SceneObject& Paper() const { return canvas->Object(); }
    /// Letters that nobody has read yet are made over some frames, as for all texts: print once they are
    /// there.
    static bool LettersReady();
    void Print(std::shared_ptr<RenderTexture> into);

private:
    Ref<engine::Canvas> canvas;
    Ref<Camera> camera;
};
