#pragma once

namespace engine {

/// OpenGL for other threads than the window's, by the driver that lets the processor draw: each thread draws
/// into memory, and shares nothing with the window. Made by the window's thread.
class SideContexts {
public:
    SideContexts();
    /// Only once its threads have left. The last one waits until the driver has written all that it keeps on
    /// disk, which takes a while on a busy machine.
    ~SideContexts();
    SideContexts(const SideContexts&) = delete;

    /// Gives the calling thread a context; false where none can be had.
    bool Enter();
    void Leave();

private:
    void* display = nullptr;
};

} // namespace engine
