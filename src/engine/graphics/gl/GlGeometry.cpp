#include "engine/graphics/gl/GlGeometry.h"

#include <algorithm>
#include <glm/gtc/packing.hpp>

namespace engine {
namespace {

// The streams of vertex data. Shadows read only the first.
struct Shape {           // stream 1
    glm::i16vec4 normal; // finer than a tangent: low sun shows every step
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
constexpr bool Has[GlGeometry::Arenas][4] = {
    {true, true, false, false}, {true, true, true, false}, {true, true, true, true}};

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

void Copy(GLuint from, GLuint to, size_t bytes) {
    if (bytes > 0) glCopyNamedBufferSubData(from, to, 0, 0, GLsizeiptr(bytes));
}

// A larger buffer with the same beginning.
void Enlarge(GLuint& buffer, size_t from, size_t to) {
    GLuint larger;
    glCreateBuffers(1, &larger);
    glNamedBufferStorage(larger, GLsizeiptr(to), nullptr, GL_DYNAMIC_STORAGE_BIT);
    if (buffer) Copy(buffer, larger, from);
    glDeleteBuffers(1, &buffer);
    buffer = larger;
}

} // namespace

GlGeometry::GlGeometry() {
    for (int a = 0; a < Arenas; a++) {
        GLuint& array = arenas[a].vertexArray;
        glCreateVertexArrays(1, &array);
        for (const Attribute& attribute : Attributes) {
            if (!Has[a][attribute.stream]) continue;
            glEnableVertexArrayAttrib(array, attribute.index);
            glVertexArrayAttribFormat(array, attribute.index, attribute.size, attribute.type,
                                      attribute.normalized, attribute.offset);
            glVertexArrayAttribBinding(array, attribute.index, GLuint(attribute.stream));
        }
        if (Has[a][3]) {
            glEnableVertexArrayAttrib(array, BonesAttribute);
            glVertexArrayAttribIFormat(array, BonesAttribute, 4, GL_UNSIGNED_SHORT, offsetof(Skin, bones));
            glVertexArrayAttribBinding(array, BonesAttribute, 3);
        }
        glEnableVertexArrayAttrib(array, RecordAttribute);
        glVertexArrayAttribIFormat(array, RecordAttribute, 1, GL_UNSIGNED_INT, 0);
        glVertexArrayAttribBinding(array, RecordAttribute, RecordStream);
        glVertexArrayBindingDivisor(array, RecordStream, 1);
    }
}

GlGeometry::~GlGeometry() {
    for (Arena& arena : arenas) {
        glDeleteVertexArrays(1, &arena.vertexArray);
        glDeleteBuffers(1, &arena.indexBuffer);
        glDeleteBuffers(4, arena.streams);
    }
}

int GlGeometry::ArenaOf(const MeshData& data) {
    if (!data.bones.empty()) return 2;
    return data.uvs2.empty() && data.extra.empty() ? 0 : 1;
}

void GlGeometry::Bind(int arena, GLuint orderBuffer, GLintptr orderOffset) {
    glVertexArrayVertexBuffer(arenas[arena].vertexArray, RecordStream, orderBuffer, orderOffset,
                              sizeof(uint32_t));
    glBindVertexArray(arenas[arena].vertexArray);
}

uint32_t GlGeometry::TakeVertices(Arena& arena, uint32_t count) {
    if (auto place = arena.vertices.Take(count)) return *place;
    size_t old = arena.vertices.Size(), size = std::max(old * 3 / 2, old + std::max(count, 65536u));
    for (int stream = 0; stream < 4; stream++) {
        if (!Has[&arena - arenas][stream]) continue;
        Enlarge(arena.streams[stream], old * size_t(Strides[stream]), size * size_t(Strides[stream]));
        glVertexArrayVertexBuffer(arena.vertexArray, GLuint(stream), arena.streams[stream], 0,
                                  Strides[stream]);
    }
    arena.vertices.Grow(uint32_t(size));
    return *arena.vertices.Take(count);
}

uint32_t GlGeometry::TakeIndices(Arena& arena, uint32_t count) {
    if (auto place = arena.indices.Take(count)) return *place;
    size_t old = arena.indices.Size(), size = std::max(old * 3 / 2, old + std::max(count, 262144u));
    Enlarge(arena.indexBuffer, old * 4, size * 4);
    glVertexArrayElementBuffer(arena.vertexArray, arena.indexBuffer);
    arena.indices.Grow(uint32_t(size));
    return *arena.indices.Take(count);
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

const GlMesh& GlGeometry::Find(const Mesh& mesh) {
    if (mesh.Slot() >= meshes.size()) meshes.resize(mesh.Slot() + 64);
    GlMesh& known = meshes[mesh.Slot()];
    if (known.number == mesh.Number() && known.vertexRevision == mesh.VertexRevision() &&
        known.indexRevision == mesh.IndexRevision()) {
        return known;
    }
    const MeshData& data = mesh.Data();
    uint32_t vertices = uint32_t(data.positions.size()), indices = uint32_t(data.indices.size());
    uint8_t arenaIndex = uint8_t(ArenaOf(data));
    if (known.number != mesh.Number() || known.arena != arenaIndex || known.vertices != vertices ||
        known.indices != indices) {
        Release(known);
        known.number = mesh.Number();
        known.arena = arenaIndex;
        known.vertices = vertices, known.indices = indices;
        if (vertices > 0) known.firstVertex = TakeVertices(arenas[arenaIndex], vertices);
        if (indices > 0) known.firstIndex = TakeIndices(arenas[arenaIndex], indices);
    }
    Arena& arena = arenas[arenaIndex];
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

    if (at.arena >= 1) {
        std::vector<Further> further(count);
        for (size_t i = 0; i < data.uvs2.size(); i++) further[i].uv2 = data.uvs2[i];
        for (size_t i = 0; i < data.extra.size(); i++) further[i].extra = data.extra[i];
        put(2, further.data());
    }
    if (at.arena == 2) {
        std::vector<Skin> skin(count);
        for (size_t i = 0; i < count; i++) {
            skin[i].bones = data.bones[i];
            if (!data.weights.empty()) skin[i].weights = glm::packUnorm<uint16_t>(data.weights[i]);
        }
        put(3, skin.data());
    }
}

} // namespace engine
