#pragma once
#include "engine/ui/Element.h"

namespace engine {

struct Inherited;

/// Finds the topmost graphic under a point as it is drawn: through clips, groups, scale and turn.
class PointerHits {
public:
    static Graphic* Find(Vec2 pixel);

private:
    static Graphic* Visit(SceneObject& object, const Inherited& from, bool taken, Vec2 point, Vec2 pixel,
                          Canvas& canvas);
};

} // namespace engine
