#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/gl/GlRing.h"
#include "engine/graphics/gl/RangeList.h"

#include <epoxy/gl.h>

namespace engine {

/// Where a mesh lies on the GPU.
struct GlMesh {
    uint64_t number = 0;
    uint32_t vertexRevision = 0, indexRevision = 0;
    uint16_t arena = 0;
    uint32_t firstVertex = 0, vertices = 0, firstIndex = 0, indices = 0;
};

/// All meshes in a few large sets of buffers, called arenas, so that one call draws many of them. Plain
/// meshes, those with further data, and skinned ones are in separate arenas. A full arena stays as it is, and
/// a new one begins: copying it into a larger one would take longer than a frame.
class GlGeometry {
public:
    /// Its buffers have 1 / `share` of their usual size.
    explicit GlGeometry(uint32_t share = 1) : share(share) {}
    ~GlGeometry();
    GlGeometry(const GlGeometry&) = delete;

    /// Returns where the mesh lies on the GPU. If it is new or has changed, it is uploaded first.
    const GlMesh& Find(const Mesh& mesh);
    /// The same, but null if the mesh would have to be uploaded. Workers may call this.
    const GlMesh* Known(const Mesh& mesh) const;
    void Remove(GraphicsObject::Ended ended);

    /// Binds an arena's buffers, and the ring's buffer that contains `records`: the index of each instance's
    /// record. Draw calls must count their first instance from the beginning of that buffer, not of
    /// `records`.
    void Bind(int arena, const GlRing::Slice& records);

private:
    struct Arena {
        int kind;
        GLuint vertexArray = 0, indexBuffer = 0;
        GLuint streams[4]{};
        uint32_t ring = 0; ///< number of the ring's buffer that is bound: `GlRing::Slice::made`
        RangeList vertices, indices;
    };
    static int KindOf(const MeshData& data);
    Arena& Begin(int kind, uint32_t vertices, uint32_t indices);
    /// Finds room for a mesh whose numbers of vertices and indices are set.
    void Place(GlMesh& mesh, int kind);
    void Release(GlMesh& mesh);
    void UploadVertices(Arena& arena, const GlMesh& at, const MeshData& data);

    uint32_t share;
    GLuint lacking[2]{}; // stand in for the last two streams in arenas that lack them
    std::vector<Arena> arenas;
    std::vector<GlMesh> meshes; // by `GraphicsObject::Slot`
};

} // namespace engine
