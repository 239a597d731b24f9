#include "engine/graphics/gl/GlCanvases.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/gl/GlScene.h"

#include <algorithm>

namespace engine {
namespace {

// The bits of `CanvasVertex::code` that say what kind of thing the vertex shows, such as a letter or a
// picture. Some shaders have a program for each kind.
constexpr uint32_t KindBits = 7;
const ValueName Kind("_Kind");

bool HasKinds(const Material& material) {
    const auto& shader = material.GetShader();
    return shader && std::ranges::any_of(shader->Choices(), [](auto& choice) { return choice.name == Kind; });
}

} // namespace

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
    known->runs.clear();
    for (const CanvasBatch& batch : mesh->batches) known->runs.push_back(RunsOf(*mesh, batch));
    glNamedBufferData(known->buffers[0], GLsizeiptr(mesh->vertices.size() * sizeof(CanvasVertex)),
                      mesh->vertices.data(), GL_DYNAMIC_DRAW);
    glNamedBufferData(known->buffers[1], GLsizeiptr(mesh->indices.size() * sizeof(uint32_t)),
                      mesh->indices.data(), GL_DYNAMIC_DRAW);
    return *known;
}

std::vector<GlCanvases::Run> GlCanvases::RunsOf(const CanvasMesh& mesh, const CanvasBatch& batch) {
    if (!batch.material || batch.count == 0) return {};
    if (!HasKinds(*batch.material)) return {{batch.first, batch.count, 0}};
    std::vector<Run> runs;
    for (uint32_t i = batch.first; i < batch.first + batch.count; i += 3) {
        uint32_t kind = mesh.vertices[mesh.indices[i]].code & KindBits;
        if (runs.empty() || runs.back().kind != kind) runs.push_back({i, 0, kind});
        runs.back().count += 3;
    }
    return runs;
}

void GlCanvases::FindSteps(std::span<const Placed> canvases) {
    static const std::vector<ShaderValues> kinds = [] {
        std::vector<ShaderValues> all(KindBits + 1);
        for (size_t i = 0; i < all.size(); i++) all[i].Set(Kind, int(i));
        return all;
    }();
    steps.clear();
    for (const Placed& placed : canvases) {
        const Kept& kept = Find(placed.canvas->mesh);
        for (size_t i = 0; i < kept.runs.size(); i++) {
            const CanvasBatch& batch = placed.canvas->mesh->batches[i];
            for (const Run& run : kept.runs[i]) {
                const ShaderValues* own = HasKinds(*batch.material) ? &kinds[run.kind] : nullptr;
                // Lines of text, each on its background, alternate between the same two materials, so what
                // was found for them is reused.
                auto known = std::find_if(steps.rbegin(), steps.rend(), [&](const Step& step) {
                    return step.batch->material == batch.material && step.run.kind == run.kind;
                });
                GlMaterials::Found found =
                    known != steps.rend() ? known->found : materials.Find(*batch.material, own);
                steps.push_back({&placed, &batch, run, kept.array, found});
            }
        }
    }
}

void GlCanvases::Draw(std::span<const Placed> canvases, bool inWorld, bool linear) {
    simple = CurrentGraphicsSettings().simple;
    materials.BeginView((simple ? ViewWay::Simple : 0) | (linear ? 0 : ViewWay::Shown));
    FindSteps(canvases);
    if (steps.empty()) return;
    values = ring.Write(materials.Values());
    glBindBufferRange(GL_SHADER_STORAGE_BUFFER, 1, values.buffer, values.offset, values.size);

    glDisable(GL_CULL_FACE);
    glDepthMask(GL_FALSE);
    if (!inWorld) glDisable(GL_DEPTH_TEST);
    for (GLenum i = 0; i < 4; i++) glEnable(GL_CLIP_DISTANCE0 + i);
    for (const Step& step : steps) Draw(step);
    for (GLenum i = 0; i < 4; i++) glDisable(GL_CLIP_DISTANCE0 + i);
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glDepthMask(GL_TRUE);
}

void GlCanvases::Draw(const Step& step) {
    const GlMaterials::Batch& state = materials.At(step.found.batch);
    if (!state.program || state.use != Shader::Use::Canvas) return;
    glBindVertexArray(step.array);
    glUseProgram(state.program);
    materials.Bind(state);
    SetBlend(state.state.blend == Blend::Off ? Blend::Alpha : state.state.blend, false);
    glUniformMatrix4fv(0, 1, GL_FALSE, &step.canvas->toClip[0][0]);
    const Rect& clip = step.batch->clip;
    if (step.batch->clipped)
        glUniform4f(4, clip.x, clip.y, clip.Right(), clip.Top());
    else
        glUniform4f(4, -1e30f, -1e30f, 1e30f, 1e30f);
    if (simple)
        glBindBufferRange(GL_UNIFORM_BUFFER, 3, values.buffer,
                          values.offset + GLintptr(step.found.values) * 16, GlMaterials::LargestBlock * 16);
    else
        glUniform1ui(5, step.found.values);
    glDrawElements(GL_TRIANGLES, GLsizei(step.run.count), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(uintptr_t(step.run.first) * sizeof(uint32_t)));
}

} // namespace engine
