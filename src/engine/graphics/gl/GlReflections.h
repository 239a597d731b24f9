#pragma once
#include "engine/graphics/ReflectionProbe.h"
#include "engine/graphics/gl/GlFrameData.h"
#include "engine/tasks/Parallel.h"

#include <epoxy/gl.h>

namespace engine {

/// The rooms that polished things mirror, as cube maps.
class GlReflections {
public:
    ~GlReflections();

    /// Draws the next side of a probe that isn't finished yet. `draw` draws what a camera sees, and returns
    /// the framebuffer that holds it.
    void DrawNext(FunctionRef<GLuint(Camera&)> draw);
    /// Binds the reflections of the room that the eye is in, if there are any, and stores in `view` where the
    /// room is.
    void Bind(GLuint unit, DVec3 eye, ViewData& view);

private:
    struct Room {
        uint64_t probe;
        GLuint texture;
        int sides = 0; ///< how many of its six sides have been drawn
    };
    Room& Find(const ReflectionProbe& probe);

    std::vector<Room> rooms;
    GLuint nothing = 0;
};

} // namespace engine
