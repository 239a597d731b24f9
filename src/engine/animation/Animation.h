#pragma once

namespace engine {

/// Steps all active animators once per frame.
class Animation {
public:
    /// Adds this step to the frame.
    static void Start();
};

} // namespace engine
