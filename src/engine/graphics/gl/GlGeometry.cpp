#include "engine/graphics/gl/GlGeometry.h"

#include <algorithm>
#include <glm/gtc/packing.hpp>
#include <utility>

namespace engine {
namespace {

// How many vertices and indices an arena holds: for plain meshes, for those with further data, and for
// skinned ones. A mesh that is larger gets an arena of its own.
constexpr uint32_t ArenaVertices[] = {1 << 20, 1 << 18, 1 << 18},
                   ArenaIndices[] = {1 << 22, 1 << 20, 1 << 20};

// The streams of vertex data. Stream 0 has only the positions, which are enough for most shadows.
struct Shape {           // stream 1
    glm::i16vec4 normal; // 16 bits, because low sunlight shows every step
    uint32_t tangent;
    Vec2 uv;
    glm::u16vec4 colour; // half floats: values above 1 are kept
};
struct Further { // stream 2
    Vec2 uv2;
    Vec4 extra;
};
struct Skin { // stream 3
    glm::u16vec4 bones;
    glm::u16vec4 weights;
};
constexpr GLsizei Strides[] = {sizeof(Vec3), sizeof(Shape), sizeof(Further), sizeof(Skin)};
constexpr bool Has[3][4] = {{true, true, false, false}, {true, true, true, false}, {true, true, true, true}};

// These stand in for a stream that a mesh lacks: all of its vertices read the same values. So all kinds of
// meshes have the same layout. Otherwise, software drivers would make each program again for each kind.
constexpr Further NothingFurther{Vec2(0), Vec4(0, 0, 0, 1)};
constexpr Skin NoSkin{glm::u16vec4(0), glm::u16vec4(0, 0, 0, 0xffff)};

struct Attribute {
    GLuint index;
    int stream;
    GLint size;
    GLenum type;
    GLboolean normalized;
    GLuint offset;
};
constexpr Attribute Attributes[] = {
    {0, 0, 3, GL_FLOAT, GL_FALSE, 0},
    {1, 1, 4, GL_SHORT, GL_TRUE, offsetof(Shape, normal)},
    {2, 1, 4, GL_INT_2_10_10_10_REV, GL_TRUE, offsetof(Shape, tangent)},
    {3, 1, 2, GL_FLOAT, GL_FALSE, offsetof(Shape, uv)},
    {4, 1, 4, GL_HALF_FLOAT, GL_FALSE, offsetof(Shape, colour)},
    {5, 2, 2, GL_FLOAT, GL_FALSE, offsetof(Further, uv2)},
    {6, 2, 4, GL_FLOAT, GL_FALSE, offsetof(Further, extra)},
    {8, 3, 4, GL_UNSIGNED_SHORT, GL_TRUE, offsetof(Skin, weights)},
};
constexpr GLuint BonesAttribute = 7, RecordAttribute = 9, RecordStream = 4;

glm::i16vec4 PackNormal(Vec3 v) { return glm::packSnorm<int16_t>(Vec4(v, 0)); }

GLuint MakeBuffer(size_t bytes, const void* data = nullptr) {
    GLuint buffer;
    glCreateBuffers(1, &buffer);
    glNamedBufferStorage(buffer, GLsizeiptr(bytes), data, GL_DYNAMIC_STORAGE_BIT);
    return buffer;
}

} // namespace

GlGeometry::Arena& GlGeometry::Begin(int kind, uint32_t vertices, uint32_t indices) {
    Arena& arena = arenas.emplace_back(Arena{.kind = kind, .vertices = {}, .indices = {}});
    GLuint& array = arena.vertexArray;
    glCreateVertexArrays(1, &array);
    if (!lacking[0]) {
        lacking[0] = MakeBuffer(sizeof NothingFurther, &NothingFurther);
        lacking[1] = MakeBuffer(sizeof NoSkin, &NoSkin);
    }
    for (int stream = 0; stream < 4; stream++) {
        if (!Has[kind][stream]) {
            glVertexArrayVertexBuffer(array, GLuint(stream), lacking[stream - 2], 0, 0);
            continue;
        }
        arena.streams[stream] = MakeBuffer(size_t(vertices) * size_t(Strides[stream]));
        glVertexArrayVertexBuffer(array, GLuint(stream), arena.streams[stream], 0, Strides[stream]);
    }
    arena.indexBuffer = MakeBuffer(size_t(indices) * 4);
    glVertexArrayElementBuffer(array, arena.indexBuffer);
    arena.vertices.Grow(vertices);
    arena.indices.Grow(indices);

    for (const Attribute& attribute : Attributes) {
        glEnableVertexArrayAttrib(array, attribute.index);
        glVertexArrayAttribFormat(array, attribute.index, attribute.size, attribute.type,
                                  attribute.normalized, attribute.offset);
        glVertexArrayAttribBinding(array, attribute.index, GLuint(attribute.stream));
    }
    glEnableVertexArrayAttrib(array, BonesAttribute);
    glVertexArrayAttribIFormat(array, BonesAttribute, 4, GL_UNSIGNED_SHORT, offsetof(Skin, bones));
    glVertexArrayAttribBinding(array, BonesAttribute, 3);
    glEnableVertexArrayAttrib(array, RecordAttribute);
    glVertexArrayAttribIFormat(array, RecordAttribute, 1, GL_UNSIGNED_INT, 0);
    glVertexArrayAttribBinding(array, RecordAttribute, RecordStream);
    glVertexArrayBindingDivisor(array, RecordStream, 1);
    return arena;
}

GlGeometry::~GlGeometry() {
    for (Arena& arena : arenas) {
        glDeleteVertexArrays(1, &arena.vertexArray);
        glDeleteBuffers(1, &arena.indexBuffer);
        glDeleteBuffers(4, arena.streams);
    }
    glDeleteBuffers(2, lacking);
}

int GlGeometry::KindOf(const MeshData& data) {
    if (!data.bones.empty()) return 2;
    return data.uvs2.empty() && data.extra.empty() ? 0 : 1;
}

// Software drivers make all programs again if a vertex array's buffers change more than a few times. So the
// buffer of records is only bound again when the ring has made a new one.
void GlGeometry::Bind(int at, const GlRing::Slice& records) {
    Arena& arena = arenas[size_t(at)];
    if (std::exchange(arena.ring, records.made) != records.made)
        glVertexArrayVertexBuffer(arena.vertexArray, RecordStream, records.buffer, 0, sizeof(uint32_t));
    glBindVertexArray(arena.vertexArray);
}

void GlGeometry::Place(GlMesh& mesh, int kind) {
    auto fits = [&](Arena& arena) {
        auto vertex = arena.vertices.Take(mesh.vertices);
        auto index = vertex ? arena.indices.Take(mesh.indices) : std::nullopt;
        if (vertex && !index) arena.vertices.Return(*vertex, mesh.vertices);
        if (!index) return false;
        mesh.arena = uint16_t(&arena - arenas.data());
        mesh.firstVertex = *vertex;
        mesh.firstIndex = *index;
        return true;
    };
    for (Arena& arena : arenas) {
        if (arena.kind == kind && fits(arena)) return;
    }
    fits(Begin(kind, std::max(mesh.vertices, ArenaVertices[kind] / share),
               std::max(mesh.indices, ArenaIndices[kind] / share)));
}

void GlGeometry::Release(GlMesh& mesh) {
    if (mesh.number != 0) {
        arenas[mesh.arena].vertices.Return(mesh.firstVertex, mesh.vertices);
        arenas[mesh.arena].indices.Return(mesh.firstIndex, mesh.indices);
    }
    mesh = {};
}

void GlGeometry::Remove(GraphicsObject::Ended ended) {
    if (ended.slot < meshes.size() && meshes[ended.slot].number == ended.number) Release(meshes[ended.slot]);
}

const GlMesh* GlGeometry::Known(const Mesh& mesh) const {
    const GlMesh* known = mesh.Slot() < meshes.size() ? &meshes[mesh.Slot()] : nullptr;
    return known && known->number == mesh.Number() && known->vertexRevision == mesh.VertexRevision() &&
                   known->indexRevision == mesh.IndexRevision()
               ? known
               : nullptr;
}

const GlMesh& GlGeometry::Find(const Mesh& mesh) {
    if (const GlMesh* known = Known(mesh)) return *known;
    if (mesh.Slot() >= meshes.size()) meshes.resize(mesh.Slot() + 64);
    GlMesh& known = meshes[mesh.Slot()];
    const MeshData& data = mesh.Data();
    uint32_t vertices = uint32_t(data.positions.size()), indices = uint32_t(data.indices.size());
    int kind = KindOf(data);
    if (known.number != mesh.Number() || arenas[known.arena].kind != kind || known.vertices != vertices ||
        known.indices != indices) {
        Release(known);
        known.number = mesh.Number();
        known.vertices = vertices;
        known.indices = indices;
        Place(known, kind);
    }
    Arena& arena = arenas[known.arena];
    if (known.vertexRevision != mesh.VertexRevision() && vertices > 0) UploadVertices(arena, known, data);
    if (known.indexRevision != mesh.IndexRevision() && indices > 0) {
        glNamedBufferSubData(arena.indexBuffer, GLintptr(known.firstIndex) * 4, GLsizeiptr(indices) * 4,
                             data.indices.data());
    }
    known.vertexRevision = mesh.VertexRevision();
    known.indexRevision = mesh.IndexRevision();
    return known;
}

void GlGeometry::UploadVertices(Arena& arena, const GlMesh& at, const MeshData& data) {
    auto put = [&](int stream, const void* bytes) {
        glNamedBufferSubData(arena.streams[stream], GLintptr(at.firstVertex) * Strides[stream],
                             GLsizeiptr(at.vertices) * Strides[stream], bytes);
    };
    size_t count = data.positions.size();
    put(0, data.positions.data());

    std::vector<Shape> shape(
        count, {PackNormal(Up), glm::packSnorm3x10_1x2(Vec4(1, 0, 0, 1)), Vec2(0), glm::packHalf(Vec4(1))});
    for (size_t i = 0; i < data.normals.size(); i++) shape[i].normal = PackNormal(data.normals[i]);
    for (size_t i = 0; i < data.tangents.size(); i++)
        shape[i].tangent = glm::packSnorm3x10_1x2(data.tangents[i]);
    for (size_t i = 0; i < data.uvs.size(); i++) shape[i].uv = data.uvs[i];
    for (size_t i = 0; i < data.colours.size(); i++) shape[i].colour = glm::packHalf(data.colours[i]);
    put(1, shape.data());

    if (arena.kind >= 1) {
        std::vector<Further> further(count);
        for (size_t i = 0; i < data.uvs2.size(); i++) further[i].uv2 = data.uvs2[i];
        for (size_t i = 0; i < data.extra.size(); i++) further[i].extra = data.extra[i];
        put(2, further.data());
    }
    if (arena.kind == 2) {
        std::vector<Skin> skin(count);
        for (size_t i = 0; i < count; i++) {
            skin[i].bones = data.bones[i];
            if (!data.weights.empty()) skin[i].weights = glm::packUnorm<uint16_t>(data.weights[i]);
        }
        put(3, skin.data());
    }
}

} // namespace engine
