#pragma once
#include <functional>
#include <mutex>
#include <vector>

namespace engine {

/// OpenGL for other threads than the window's, through the same driver. Each thread draws into memory, and
/// shares nothing with the window or with the other threads.
class SideContexts {
public:
    /// Call this on the window's thread. `software`: whether the processor draws, and not a graphics card.
    explicit SideContexts(bool software);
    /// How many threads can draw at the same time; 0 if none can.
    size_t Places() const { return places.size(); }

    /// Gives the calling thread an OpenGL context. `place` counts from 0. If a thread of another
    /// `SideContexts` has the same place, this waits until it leaves, but only as long as `wanted` returns
    /// true. Returns false if there is no context.
    bool Enter(size_t place, const std::function<bool()>& wanted);
    /// Waits until the driver has written its cache to disk, which takes a while on a busy computer.
    void Leave(size_t place);

private:
    struct Place {
        void* display;
        std::mutex* taken;
    };
    std::vector<Place> places;
    bool software;
};

} // namespace engine
