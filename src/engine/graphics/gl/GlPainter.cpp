#include "engine/graphics/gl/GlPainter.h"
#include "engine/core/Profiler.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/gl/GlScene.h"

namespace engine {

GlPainter::GlPainter(GlMaterials& materials, GlTextures& textures, GlGeometry& geometry, GlRing& ring)
    : materials(materials), textures(textures), geometry(geometry), ring(ring) {
    glCreateVertexArrays(1, &wholePicture);
}

GlPainter::~GlPainter() { glDeleteVertexArrays(1, &wholePicture); }

void GlPainter::Run() {
    ProfileScope scope("Painting");
    bool software = Graphics::Software();
    for (const FrameContents::Paint& paint : FrameContents::Current().paints) {
        if (paint.kind == FrameContents::Paint::Kind::Upload) {
            textures.Find(*paint.target);
            continue;
        }
        auto& target = static_cast<const RenderTexture&>(*paint.target);
        GLuint framebuffer = textures.Framebuffer(target);
        if (!framebuffer) continue;
        if (paint.kind == FrameContents::Paint::Kind::MakeMips)
            glGenerateTextureMipmap(textures.Find(target));
        else if (paint.kind == FrameContents::Paint::Kind::Clear)
            glClearNamedFramebufferfv(framebuffer, GL_COLOR, 0, &paint.value.x);
        else
            Paint(paint, target);
        if (software) ring.ListIsFull();
    }
    FrameContents::Current().paints.clear();
}

void GlPainter::Paint(const FrameContents::Paint& paint, const RenderTexture& target) {
    static const ValueName mainTexture("_MainTex");
    static const Material plainCopy("Finish/Copy");
    const Material& material = paint.material ? *paint.material : plainCopy;
    ShaderValues source;
    if (paint.source) source.Set(mainTexture, paint.source);
    std::string_view pass;
    if (const Shader* shader = material.GetShader().get();
        shader && paint.pass > 0 && size_t(paint.pass) <= shader->Passes().size()) {
        pass = shader->Passes()[size_t(paint.pass) - 1];
    }
    GlMaterials::Found found = materials.Find(material, paint.source ? &source : nullptr, nullptr, pass);
    const GlMaterials::Batch& batch = materials.At(found.batch);
    if (!batch.program || batch.use != Shader::Use::Picture) return;

    GlRing::Slice values = ring.Write(materials.Values());
    glBindBufferRange(GL_SHADER_STORAGE_BUFFER, 1, values.buffer, values.offset, values.size);
    glBindFramebuffer(GL_FRAMEBUFFER, textures.Framebuffer(target));
    glViewport(0, 0, target.Width(), target.Height());
    if (target.Info().format == TextureFormat::Colour)
        glEnable(GL_FRAMEBUFFER_SRGB); // blends light, but stores display colours
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    SetBlend(batch.state.blend, false);
    glUseProgram(batch.program);
    materials.Bind(batch);
    glUniformMatrix4fv(0, 1, GL_FALSE, &paint.matrix[0][0]);
    glUniform1ui(4, found.values);
    glUniform1i(5, paint.mesh ? 0 : 1);
    if (paint.mesh) {
        const GlMesh& mesh = geometry.Find(*paint.mesh);
        geometry.Bind(mesh.arena, values);
        glDrawElementsBaseVertex(GL_TRIANGLES, GLsizei(mesh.indices), GL_UNSIGNED_INT,
                                 reinterpret_cast<const void*>(uintptr_t(mesh.firstIndex) * 4),
                                 GLint(mesh.firstVertex));
    } else {
        glBindVertexArray(wholePicture);
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }
    glDisable(GL_BLEND);
    glDisable(GL_FRAMEBUFFER_SRGB);
    glEnable(GL_DEPTH_TEST);
}

} // namespace engine
