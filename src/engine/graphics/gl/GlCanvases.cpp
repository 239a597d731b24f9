#include "engine/graphics/gl/GlCanvases.h"
#include "engine/graphics/gl/GlScene.h"

#include <algorithm>

namespace engine {

GlCanvases::~GlCanvases() {
    for (Kept& kept : meshes) Release(kept);
}

void GlCanvases::Release(Kept& kept) {
    glDeleteVertexArrays(1, &kept.array);
    glDeleteBuffers(2, kept.buffers);
}

void GlCanvases::BeginFrame() {
    std::erase_if(meshes, [](Kept& kept) {
        if (!kept.mesh.expired()) return false;
        Release(kept);
        return true;
    });
}

const GlCanvases::Kept& GlCanvases::Find(const std::shared_ptr<const CanvasMesh>& mesh) {
    auto known = std::find_if(meshes.begin(), meshes.end(), [&](const Kept& kept) {
        return !kept.mesh.owner_before(mesh) && !mesh.owner_before(kept.mesh);
    });
    if (known != meshes.end() && known->revision == mesh->revision) return *known;
    if (known == meshes.end()) {
        Kept kept{mesh};
        glCreateVertexArrays(1, &kept.array);
        glCreateBuffers(2, kept.buffers);
        struct {
            GLint size;
            GLenum type;
            GLuint offset;
        } attributes[] = {{3, GL_FLOAT, offsetof(CanvasVertex, position)},
                          {2, GL_FLOAT, offsetof(CanvasVertex, uv)},
                          {4, GL_FLOAT, offsetof(CanvasVertex, extra)},
                          {4, GL_UNSIGNED_BYTE, offsetof(CanvasVertex, colour)},
                          {1, GL_UNSIGNED_INT, offsetof(CanvasVertex, code)}};
        for (GLuint i = 0; i < std::size(attributes); i++) {
            auto [size, type, offset] = attributes[i];
            glEnableVertexArrayAttrib(kept.array, i);
            glVertexArrayAttribBinding(kept.array, i, 0);
            if (type == GL_UNSIGNED_INT)
                glVertexArrayAttribIFormat(kept.array, i, size, type, offset);
            else
                glVertexArrayAttribFormat(kept.array, i, size, type, type == GL_UNSIGNED_BYTE, offset);
        }
        glVertexArrayVertexBuffer(kept.array, 0, kept.buffers[0], 0, sizeof(CanvasVertex));
        glVertexArrayElementBuffer(kept.array, kept.buffers[1]);
        known = meshes.insert(meshes.end(), std::move(kept));
    }
    known->revision = mesh->revision;
    glNamedBufferData(known->buffers[0], GLsizeiptr(mesh->vertices.size() * sizeof(CanvasVertex)),
                      mesh->vertices.data(), GL_DYNAMIC_DRAW);
    glNamedBufferData(known->buffers[1], GLsizeiptr(mesh->indices.size() * sizeof(uint32_t)),
                      mesh->indices.data(), GL_DYNAMIC_DRAW);
    return *known;
}

void GlCanvases::Draw(std::span<const Placed> canvases, bool inWorld, bool linear) {
    std::vector<GlMaterials::Found> found;
    for (const Placed& placed : canvases) {
        for (const CanvasBatch& batch : placed.canvas->mesh->batches) {
            found.push_back(batch.material ? materials.Find(*batch.material) : GlMaterials::Found{});
        }
    }
    if (found.empty()) return;
    GlRing::Slice values = ring.Write(materials.Values());
    glBindBufferRange(GL_SHADER_STORAGE_BUFFER, 1, values.buffer, values.offset, values.size);

    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    if (!inWorld) glDisable(GL_DEPTH_TEST);
    for (GLenum i = 0; i < 4; i++) glEnable(GL_CLIP_DISTANCE0 + i);
    auto place = found.begin();
    for (const Placed& placed : canvases) {
        glBindVertexArray(Find(placed.canvas->mesh).array);
        for (const CanvasBatch& batch : placed.canvas->mesh->batches) {
            GlMaterials::Found at = *place++;
            if (!batch.material || batch.count == 0) continue;
            const GlMaterials::Batch& state = materials.At(at.batch);
            if (!state.program || state.use != Shader::Use::Canvas) continue;
            glUseProgram(state.program);
            materials.Bind(state);
            SetBlend(state.state.blend == Blend::Off ? Blend::Alpha : state.state.blend, false);
            glUniformMatrix4fv(0, 1, GL_FALSE, &placed.toClip[0][0]);
            const Rect& clip = batch.clip;
            if (batch.clipped)
                glUniform4f(4, clip.x, clip.y, clip.Right(), clip.Top());
            else
                glUniform4f(4, -1e30f, -1e30f, 1e30f, 1e30f);
            glUniform1ui(5, at.values);
            glUniform1f(6, linear ? 1 : 0);
            glDrawElements(GL_TRIANGLES, GLsizei(batch.count), GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(uintptr_t(batch.first) * sizeof(uint32_t)));
        }
    }
    for (GLenum i = 0; i < 4; i++) glDisable(GL_CLIP_DISTANCE0 + i);
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
}

} // namespace engine
