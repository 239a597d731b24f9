#pragma once
#include "engine/input/ButtonState.h"
#include "engine/maths/Vector.h"

#include <vector>

namespace engine {

/// One finger on the screen.
struct FingerTouch {
    int id = 0; ///< from 1 on, never used twice; so 0 can stand for the mouse, or for no finger
    ButtonState contact;
    Vec2 position{0}, start{0}; ///< pixels from the lower left corner of the window
    Vec2 movement{0};           ///< pixels since the last frame
};

/// The state of all fingers in this frame.
struct Touchscreen {
    /// In the order in which they touched the screen. A lifted finger stays for one more frame, as released.
    std::vector<FingerTouch> touches;
    /// The first finger on the screen. Once it is lifted, the next one that touches the screen takes its
    /// place; until then, its last position stays readable.
    FingerTouch primary;
};

} // namespace engine
