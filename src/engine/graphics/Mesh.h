#pragma once
#include "engine/graphics/GraphicsObject.h"
#include "engine/graphics/MeshData.h"

#include <algorithm>
#include <memory>

namespace engine {

/// A shape that several renderers may share: if it changes, all of them show the change. Its data can be read
/// at any time.
class Mesh final : public GraphicsObject {
public:
    explicit Mesh(std::string name, MeshData data = {});

    const MeshData& Data() const { return data; }
    /// The box round all vertices as of the last `SetData` or `RecalculateBox`, unless `SetBox` has replaced
    /// it since.
    const Bounds& Box() const { return box; }
    /// Sets another box, for a mesh whose vertices a shader moves. It stays until the next `SetData` or
    /// `RecalculateBox`.
    void SetBox(const Bounds& given) { box = given; }
    void RecalculateBox() { box = data.Box(); }

    void SetData(MeshData newData);
    /// Moves the vertices; their number must stay the same. The box stays as it was: call `RecalculateBox` if
    /// it no longer fits.
    void SetPositions(std::vector<Vec3> positions);
    void SetNormals(std::vector<Vec3> normals);
    /// Replaces the triangles, and removes all coarser levels of detail. The vertices stay.
    void SetIndices(std::vector<uint32_t> indices, std::vector<MeshData::Part> parts = {});
    void RecalculateNormals();

    int Parts() const { return data.parts.empty() ? 1 : int(data.parts.size()) / data.levels; }
    int Levels() const { return data.levels; }
    /// The triangles of a part at a level of detail.
    MeshData::Part Range(int part, int level = 0) const {
        if (data.parts.empty()) return {0, part == 0 ? uint32_t(data.indices.size()) : 0};
        int parts = Parts();
        if (part < 0 || part >= parts) return {};
        return data.parts[size_t(std::clamp(level, 0, data.levels - 1) * parts + part)];
    }

    // Shared plain shapes: a cube of 1 m, a sphere 1 m across, a capsule and a cylinder 2 m high and 1 m
    // across, a square of 1 m that faces -z.
    static const std::shared_ptr<Mesh>& Cube();
    static const std::shared_ptr<Mesh>& Sphere();
    static const std::shared_ptr<Mesh>& Capsule();
    static const std::shared_ptr<Mesh>& Cylinder();
    static const std::shared_ptr<Mesh>& Quad();

    // For the back end: each rises when that part of the data changed.
    uint32_t VertexRevision() const { return vertexRevision; }
    uint32_t IndexRevision() const { return indexRevision; }

private:
    MeshData data;
    Bounds box;
    uint32_t vertexRevision = 1, indexRevision = 1;
};

} // namespace engine
