#include "engine/physics/CollisionShape.h"
#include "engine/graphics/MeshData.h"
#include "engine/physics/CollisionShapeData.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <LinearMath/btConvexHullComputer.h>

#include <algorithm>
#include <numeric>

namespace engine {
namespace {

// Square metres. A triangle is dropped if twice its area is less than this: such slivers have no usable
// normal.
constexpr double SmallestTriangle = 1e-9;

/// Returns, for each point, the index of the first point at the same place.
std::vector<uint32_t> JoinEqualPoints(const std::vector<Vec3>& points) {
    std::vector<uint32_t> order(points.size()), first(points.size());
    std::iota(order.begin(), order.end(), 0u);
    auto before = [&](uint32_t a, uint32_t b) {
        Vec3 p = points[a], q = points[b];
        return p.x != q.x ? p.x < q.x : p.y != q.y ? p.y < q.y : p.z != q.z ? p.z < q.z : a < b;
    };
    std::sort(order.begin(), order.end(), before);
    for (size_t i = 0; i < order.size(); i++) {
        bool same = i > 0 && points[order[i]] == points[order[i - 1]];
        first[order[i]] = same ? first[order[i - 1]] : order[i];
    }
    return first;
}

bool AllFinite(const std::vector<Vec3>& points) {
    return std::all_of(points.begin(), points.end(), IsFinite);
}

} // namespace

CollisionShape::CollisionShape() : data(std::make_unique<Data>()) {}
CollisionShape::~CollisionShape() = default;
bool CollisionShape::Convex() const { return data->corners.empty(); }
Bounds CollisionShape::Box() const { return data->box; }
MeshData CollisionShape::Points() const {
    MeshData points;
    points.positions = data->points;
    points.indices = data->corners;
    return points;
}

CollisionShape::Pointer CollisionShape::Triangles(const MeshData& mesh, bool withTexture) {
    if (!AllFinite(mesh.positions)) return nullptr;
    std::shared_ptr<CollisionShape> shape(new CollisionShape);
    Data& data = *shape->data;
    data.points = mesh.positions;
    bool textured = withTexture && !mesh.uvs.empty();
    std::vector<uint32_t> joined = JoinEqualPoints(mesh.positions);
    data.corners.reserve(mesh.indices.size());
    for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        const uint32_t* triangle = &mesh.indices[i];
        if (std::max({triangle[0], triangle[1], triangle[2]}) >= mesh.positions.size()) continue;
        uint32_t a = joined[triangle[0]], b = joined[triangle[1]], c = joined[triangle[2]];
        DVec3 p = data.points[a];
        if (Length(Cross(DVec3(data.points[b]) - p, DVec3(data.points[c]) - p)) < SmallestTriangle) continue;
        for (uint32_t corner : {a, b, c}) {
            data.corners.push_back(corner);
            data.box.Add(data.points[corner]);
        }
        for (int corner = 0; textured && corner < 3; corner++) data.uvs.push_back(mesh.uvs[triangle[corner]]);
    }
    if (data.corners.empty()) return nullptr;

    btIndexedMesh arrays;
    arrays.m_numTriangles = int(data.corners.size() / 3);
    arrays.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(data.corners.data());
    arrays.m_triangleIndexStride = 3 * sizeof(uint32_t);
    arrays.m_numVertices = int(data.points.size());
    arrays.m_vertexBase = reinterpret_cast<const unsigned char*>(data.points.data());
    arrays.m_vertexStride = sizeof(Vec3);
    arrays.m_vertexType = PHY_FLOAT;
    data.arrays.addIndexedMesh(arrays, PHY_INTEGER);
    data.triangles = std::make_unique<btBvhTriangleMeshShape>(&data.arrays, true);
    data.triangles->setMargin(0);
    btGenerateInternalEdgeInfo(data.triangles.get(), &data.edges);
    return shape;
}

CollisionShape::Pointer CollisionShape::Hull(const MeshData& mesh) {
    if (mesh.positions.empty() || !AllFinite(mesh.positions)) return nullptr;
    btConvexHullComputer hull;
    hull.compute(&mesh.positions[0].x, sizeof(Vec3), int(mesh.positions.size()), 0, 0);
    std::shared_ptr<CollisionShape> shape(new CollisionShape);
    for (int i = 0; i < hull.vertices.size(); i++) {
        const btVector3& point = hull.vertices[i];
        shape->data->points.push_back(Vec3(float(point.x()), float(point.y()), float(point.z())));
        shape->data->box.Add(shape->data->points.back());
    }
    return shape;
}

} // namespace engine
