#pragma once

namespace engine {

/// The interface's part of each frame. Once the devices have been read, it sends events to the elements. When
/// everything else has moved, it raises `Canvas::BeforeDrawing`, scrolls lists, shows the states of controls,
/// and makes layouts and meshes.
class Interface {
public:
    static void Start();
    /// Clears the selection and the state of all pointers.
    static void Reset();
    /// Does the interface's part of a frame except for the events. Benchmarks call it, too.
    static void Draw();
};

} // namespace engine
