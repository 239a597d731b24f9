#pragma once

namespace engine {

/// Steps all animators once a frame.
class Animation {
public:
    /// Takes its place in the frame.
    static void Start();
};

} // namespace engine
