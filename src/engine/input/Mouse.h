#pragma once
#include "engine/input/ButtonState.h"
#include "engine/maths/Vector.h"

#include <vector>

namespace engine {

/// The mouse as it stands in this frame.
struct Mouse {
    ButtonState left, right, middle;
    Vec2 position{0}; ///< pixels from the lower left corner of the window; rests while the cursor is locked
    Vec2 movement{0}; ///< since the last frame, in the mouse's own counts while the cursor is locked, else in
                      ///< pixels; y up
    std::vector<Vec2> way; ///< positions since the last frame, up to this one: for whoever draws with it
    Vec2 scroll{0};        ///< notches of the wheel since the last frame; y is positive away from the hand
    int notches = 0;       ///< whole ones of y: fine wheels report each in several parts
};

} // namespace engine
