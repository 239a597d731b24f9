#pragma once

namespace engine {

/// The interface's part of the frame: events after the devices were read, then, when everything else has
/// moved, the notice, scrolling, states, layout and meshes.
class Interface {
public:
    static void Start();
    /// Clears the selection, and what each pointer is over.
    static void Reset();
    /// The second half of it, for the frame and for benchmarks.
    static void Draw();
};

} // namespace engine
