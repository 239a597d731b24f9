#pragma once

namespace engine {

/// OpenGL for other threads than the window's, through the driver that draws with the processor. Each thread
/// draws into memory, and shares nothing with the window. Construct it on the window's thread.
class SideContexts {
public:
    SideContexts();
    /// All threads must have called `Leave` before. If it is the last `SideContexts`, this waits until the
    /// driver has written its cache to disk, which takes a while on a busy computer.
    ~SideContexts();
    SideContexts(const SideContexts&) = delete;

    /// Gives the calling thread an OpenGL context; false if none can be made.
    bool Enter();
    void Leave();

private:
    void* display = nullptr;
};

} // namespace engine
