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

/// All meshes in a few large buffers, so that one call draws many of them. Those with the same kinds of data
/// share an arena: plain ones, ones with further data, and skinned ones. A full arena stays as it is, and
/// another one begins: copying it into a larger one would take longer than a frame.
class GlGeometry {
public:
    /// Its buffers hold 1 / `share` of what they usually do.
    explicit GlGeometry(uint32_t share = 1) : share(share) {}
    ~GlGeometry();
    GlGeometry(const GlGeometry&) = delete;

    /// The mesh as it is now, uploaded when it changed.
    const GlMesh& Find(const Mesh& mesh);
    /// None when it would have to be uploaded. Workers may ask, too.
    const GlMesh* Known(const Mesh& mesh) const;
    void Remove(GraphicsObject::Ended ended);

    /// Binds an arena's buffers, and the ring's buffer of this slice: there instances find their records,
    /// counted from its beginning.
    void Bind(int arena, const GlRing::Slice& records);

private:
    struct Arena {
        int kind;
        GLuint vertexArray = 0, indexBuffer = 0;
        GLuint streams[4]{};
        uint32_t ring = 0; ///< the ring's buffer that is bound: `GlRing::Slice::made`
        RangeList vertices, indices;
    };
    static int KindOf(const MeshData& data);
    Arena& Begin(int kind, uint32_t vertices, uint32_t indices);
    /// Finds room for a mesh whose numbers of vertices and indices are set.
    void Place(GlMesh& mesh, int kind);
    void Release(GlMesh& mesh);
    void UploadVertices(Arena& arena, const GlMesh& at, const MeshData& data);

    uint32_t share;
    GLuint lacking[2]{}; // in place of the last two streams where an arena has none
    std::vector<Arena> arenas;
    std::vector<GlMesh> meshes; // by slot
};

} // namespace engine
