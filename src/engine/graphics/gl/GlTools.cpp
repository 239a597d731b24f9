#include "engine/graphics/gl/GlTools.h"
#include "engine/core/Log.h"

namespace engine {
namespace {

void APIENTRY Complain(GLenum, GLenum type, GLuint, GLenum severity, GLsizei length, const GLchar* text,
                       const void*) {
    if (type == GL_DEBUG_TYPE_ERROR || severity == GL_DEBUG_SEVERITY_HIGH) {
        LogErrorOnce(Format("OpenGL: {}", std::string_view(text, size_t(length))));
    }
}

} // namespace

GlTools::GlTools(Use use, const ShaderValues& globals)
    : ring(use == Use::Pictures ? 8 << 20 : 1 << 20), textures(use == Use::Pictures),
      materials(shaders, textures, globals), geometry(use == Use::Pictures ? 1 : 1 << 10),
      scene(geometry, materials, ring), canvases(materials, ring), finish(shaders) {
    glDebugMessageCallback(Complain, nullptr);
    glDebugMessageControl(GL_DEBUG_SOURCE_SHADER_COMPILER, GL_DONT_CARE, GL_DONT_CARE, 0, nullptr,
                          GL_FALSE); // `GlShaders` logs these
    glEnable(GL_DEBUG_OUTPUT);
    glClipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
    glClearDepth(0);
    glDepthFunc(GL_GREATER);
    glEnable(GL_DEPTH_TEST);
    glFrontFace(GL_CW);
}

void GlTools::BindGlobals() {
    GlRing::Slice slice = ring.Write(materials.GlobalBlock());
    glBindBufferRange(GL_UNIFORM_BUFFER, 1, slice.buffer, slice.offset, slice.size);
}

void GlTools::BindView(const ViewData& view) {
    GlRing::Slice slice = ring.Write(&view, sizeof view);
    glBindBufferRange(GL_UNIFORM_BUFFER, 0, slice.buffer, slice.offset, slice.size);
}

} // namespace engine
