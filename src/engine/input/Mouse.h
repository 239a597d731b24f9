#pragma once
#include "engine/input/ButtonState.h"
#include "engine/maths/Vector.h"

#include <vector>

namespace engine {

/// The mouse's state in this frame.
struct Mouse {
    ButtonState left, right, middle;
    /// Pixels from the lower left corner of the window. Doesn't change while the system holds the cursor in
    /// place.
    Vec2 position{0};
    /// Since the last frame, with y up. In the mouse's own counts while the system holds the cursor in place,
    /// otherwise in the window's units.
    Vec2 movement{0};
    std::vector<Vec2> way; ///< all positions since the last frame, for drawing with the mouse
    Vec2 scroll{0};        ///< notches of the wheel since the last frame; y is positive away from the player
    int notches = 0;       ///< whole notches of `scroll.y`: the small steps of fine wheels are added up
};

} // namespace engine
