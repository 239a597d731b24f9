#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshTools.h"

#include <stdexcept>

namespace engine {
namespace {

void CheckTriangles(const std::string& name, size_t vertices, const std::vector<uint32_t>& indices,
                    const std::vector<MeshData::Part>& parts) {
    for (uint32_t index : indices) {
        if (index >= vertices) throw std::invalid_argument("A triangle without a vertex in the mesh " + name);
    }
    for (MeshData::Part part : parts) {
        if (part.first > indices.size() || part.count > indices.size() - part.first) {
            throw std::invalid_argument("A part without triangles in the mesh " + name);
        }
    }
}

void Check(const std::string& name, const MeshData& data) {
    size_t count = data.positions.size();
    for (size_t size : {data.normals.size(), data.tangents.size(), data.colours.size(), data.uvs.size(),
                        data.uvs2.size(), data.extra.size(), data.bones.size(), data.weights.size()}) {
        if (size != 0 && size != count)
            throw std::invalid_argument("Lists of different lengths in the mesh " + name);
    }
    CheckTriangles(name, count, data.indices, data.parts);
}

std::shared_ptr<Mesh> Plain(const char* name, MeshData data) {
    return std::make_shared<Mesh>(name, std::move(data));
}

} // namespace

Mesh::Mesh(std::string name, MeshData given)
    : GraphicsObject(std::move(name)), data(std::move(given)), box(data.Box()) {
    Check(this->name, data);
}

void Mesh::SetData(MeshData newData) {
    Check(name, newData);
    data = std::move(newData);
    box = data.Box();
    vertexRevision++;
    indexRevision++;
}

void Mesh::SetPositions(std::vector<Vec3> positions) {
    if (positions.size() != data.positions.size())
        throw std::invalid_argument("Another number of vertices for the mesh " + name);
    data.positions = std::move(positions);
    vertexRevision++;
}

void Mesh::SetNormals(std::vector<Vec3> normals) {
    if (normals.size() != data.positions.size())
        throw std::invalid_argument("Another number of vertices for the mesh " + name);
    data.normals = std::move(normals);
    vertexRevision++;
}

void Mesh::SetIndices(std::vector<uint32_t> indices, std::vector<MeshData::Part> parts) {
    CheckTriangles(name, data.positions.size(), indices, parts);
    data.indices = std::move(indices);
    data.parts = std::move(parts);
    data.levels = 1;
    indexRevision++;
}

void Mesh::RecalculateNormals() {
    engine::RecalculateNormals(data);
    vertexRevision++;
}

const std::shared_ptr<Mesh>& Mesh::Cube() {
    static auto mesh = Plain("cube", CubeMesh());
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Sphere() {
    static auto mesh = Plain("sphere", SphereMesh(0.5f));
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Capsule() {
    static auto mesh = Plain("capsule", CapsuleMesh(0.5f, 2));
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Cylinder() {
    static auto mesh = Plain("cylinder", CylinderMesh(0.5f, 2));
    return mesh;
}
const std::shared_ptr<Mesh>& Mesh::Quad() {
    static auto mesh = Plain("quad", QuadMesh());
    return mesh;
}

} // namespace engine
