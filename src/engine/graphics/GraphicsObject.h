#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// What a mesh, a texture and a buffer have in common: the back end keeps a copy of it. It is made, changed
/// and let go of on any thread, by one at a time, and never touches the GPU; the back end compares revisions
/// when it draws.
class GraphicsObject {
public:
    std::string name; ///< for messages

    GraphicsObject(const GraphicsObject&) = delete;
    GraphicsObject& operator=(const GraphicsObject&) = delete;

    /// Never used twice.
    uint64_t Number() const { return number; }
    /// A small number for look-ups; free for others once the object is gone.
    uint32_t Slot() const { return slot; }

    /// The slots and numbers of objects that ended since the last call. For the back end.
    struct Ended {
        uint32_t slot;
        uint64_t number;
    };
    static std::vector<Ended> TakeEnded();

protected:
    explicit GraphicsObject(std::string name);
    ~GraphicsObject();

private:
    uint64_t number;
    uint32_t slot;
};

} // namespace engine
