#pragma once
#include "engine/ui/Element.h"

namespace engine {

struct Inherited;

/// Finds the topmost graphic that takes the pointer at a point of the screen. Clips, groups, scales and turns
/// are taken into account.
class PointerHits {
public:
    static Graphic* Find(Vec2 pixel);

private:
    static Graphic* Visit(SceneObject& object, const Inherited& from, bool taken, Vec2 point, Vec2 pixel,
                          Canvas& canvas);
};

} // namespace engine
