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

    /// Draws one side of a probe that isn't finished yet: `draw` fills a framebuffer with what the camera
    /// sees.
    void DrawNext(FunctionRef<GLuint(Camera&)> draw);
    /// Binds the room that the eye is in, and tells the shaders where it is.
    void Bind(GLuint unit, DVec3 eye, ViewData& view);

private:
    struct Room {
        uint64_t probe;
        GLuint texture;
        int sides = 0; ///< that are drawn
    };
    Room& Find(const ReflectionProbe& probe);

    std::vector<Room> rooms;
    GLuint nothing = 0;
};

} // namespace engine
