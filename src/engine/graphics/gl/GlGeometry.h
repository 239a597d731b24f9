#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/gl/RangeList.h"

#include <epoxy/gl.h>

namespace engine {

/// Where a mesh lies on the GPU.
struct GlMesh {
    uint64_t number = 0;
    uint32_t vertexRevision = 0, indexRevision = 0;
    uint8_t arena = 0;
    uint32_t firstVertex = 0, vertices = 0, firstIndex = 0, indices = 0;
};

/// All meshes in a few large buffers, so that one call draws many of them. Those with the same kinds of data
/// share an arena: plain ones, ones with further data, and skinned ones.
class GlGeometry {
public:
    static constexpr int Arenas = 3;

    GlGeometry();
    ~GlGeometry();

    /// The mesh as it is now, uploaded when it changed.
    const GlMesh& Find(const Mesh& mesh);
    void Remove(GraphicsObject::Ended ended);

    /// Binds an arena's buffers; `order` gives each instance its record.
    void Bind(int arena, GLuint orderBuffer, GLintptr orderOffset);

private:
    struct Arena {
        GLuint vertexArray = 0, indexBuffer = 0;
        GLuint streams[4]{};
        RangeList vertices, indices;
    };
    static int ArenaOf(const MeshData& data);
    void Release(GlMesh& mesh);
    uint32_t TakeVertices(Arena& arena, uint32_t count);
    uint32_t TakeIndices(Arena& arena, uint32_t count);
    void UploadVertices(Arena& arena, const GlMesh& at, const MeshData& data);

    Arena arenas[Arenas];
    std::vector<GlMesh> meshes; // by slot
};

} // namespace engine
