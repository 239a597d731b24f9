#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

/// The base of meshes, textures, data buffers and materials, which the back end copies to the GPU. They may
/// be made, changed and destroyed on any thread, but only by one thread at a time. They never touch the GPU:
/// the back end looks for changes when it draws.
class GraphicsObject {
public:
    std::string name; ///< shown in log messages

    GraphicsObject(const GraphicsObject&) = delete;
    GraphicsObject& operator=(const GraphicsObject&) = delete;

    /// Identifies the object, and is never used again.
    uint64_t Number() const { return number; }
    /// A small number, for use as an index. It is reused after the object is destroyed.
    uint32_t Slot() const { return slot; }

    struct Ended {
        uint32_t slot;
        uint64_t number;
    };
    /// For the back end: the objects that were destroyed since the last call.
    static std::vector<Ended> TakeEnded();

protected:
    explicit GraphicsObject(std::string name);
    ~GraphicsObject();

private:
    uint64_t number;
    uint32_t slot;
};

} // namespace engine
