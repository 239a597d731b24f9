#include "engine/graphics/LineRenderer.h"
#include "engine/maths/Scalar.h"

namespace engine {
namespace {

// Builds a ribbon from cross-sections. A vertex's tangent is the direction of the line. Its `extra` says how
// far the shader moves it off its point: half the ribbon's width, then the distances along and across the
// line as multiples of that half.
struct Ribbon {
    const LineRenderer& line;
    MeshData mesh;

    void AddSection(Vec3 point, Vec3 direction, float along, float across, float part, float length) {
        float width = line.width * 0.5f;
        if (!line.widths.empty()) {
            float place = part * float(line.widths.size() - 1);
            size_t key = std::min(size_t(place), line.widths.size() - 1),
                   next = std::min(key + 1, line.widths.size() - 1);
            width *= Lerp(line.widths[key], line.widths[next], place - float(key));
        }
        uint32_t first = uint32_t(mesh.positions.size());
        for (float side : {-1.0f, 1.0f}) {
            mesh.positions.push_back(point);
            mesh.normals.push_back(Up);
            mesh.tangents.push_back(Vec4(direction, 1));
            mesh.colours.push_back(Lerp(line.startColour, line.endColour, part).Linear());
            mesh.uvs.push_back({(length + along * width) / line.tileLength, side * 0.5f + 0.5f});
            mesh.extra.push_back({width, along, across * side, 0});
        }
        if (first > 0)
            mesh.indices.insert(mesh.indices.end(),
                                {first - 2, first - 1, first + 1, first - 2, first + 1, first});
    }

    void AddCap(Vec3 point, Vec3 direction, float end, float length) {
        for (int i = 0; i < line.capVertices; i++) {
            float step = float(end > 0 ? i + 1 : line.capVertices - i) / float(line.capVertices);
            AddSection(point, direction, end * std::sin(step * Pi / 2), std::cos(step * Pi / 2),
                       end > 0 ? 1 : 0, length);
        }
    }

    void AddCorner(Vec3 point, Vec3 before, Vec3 after, float part, float length) {
        int steps = Dot(before, after) < 0.9999f ? line.cornerVertices : 0;
        if (steps == 0) {
            Vec3 middle = Normalize(before + after);
            AddSection(point, middle == Vec3(0) ? after : middle, 0, 1 / std::max(Dot(middle, after), 0.5f),
                       part, length);
        }
        for (int i = 0; steps > 0 && i <= steps; i++) {
            AddSection(point, Slerp(before, after, float(i) / float(steps)), 0, 1, part, length);
        }
    }
};

} // namespace

const std::shared_ptr<Mesh>& LineRenderer::ShownMesh() {
    std::vector<Vec3> path;
    for (Vec3 point : points) {
        point -= Vec3(Origin());
        if (path.empty() || Distance(path.back(), point) > ShortestLength) path.push_back(point);
    }
    if (closed && path.size() > 2) path.push_back(path[0]);

    Ribbon made{*this, {}};
    size_t last = path.size() - 1;
    float length = 0;
    for (size_t i = 0; path.size() > 1 && i <= last; i++) {
        Vec3 before = Normalize(i > 0    ? path[i] - path[i - 1]
                                : closed ? path[0] - path[last - 1]
                                         : path[1] - path[0]);
        Vec3 after = Normalize(i < last ? path[i + 1] - path[i]
                               : closed ? path[1] - path[0]
                                        : path[i] - path[i - 1]);
        if (i > 0) length += Distance(path[i], path[i - 1]);
        if (i == 0 && !closed) made.AddCap(path[i], after, -1, length);
        made.AddCorner(path[i], before, after, float(i) / float(last), length);
        if (i == last && !closed) made.AddCap(path[i], before, 1, length);
    }
    if (!ribbon) ribbon = std::make_shared<Mesh>("line");
    const MeshData& old = ribbon->Data();
    if (old.positions != made.mesh.positions || old.extra != made.mesh.extra ||
        old.colours != made.mesh.colours) {
        ribbon->SetData(std::move(made.mesh));
    }
    return ribbon;
}

Bounds LineRenderer::LocalBounds() const {
    return inWorld ? WorldBounds().Transformed(glm::inverse(Object().WorldMatrix())) : BoxOfPoints();
}

Bounds LineRenderer::WorldBounds() const { return inWorld ? BoxOfPoints() : Renderer::WorldBounds(); }

Bounds LineRenderer::BoxOfPoints() const {
    Bounds box;
    for (Vec3 point : points) box.Add(point);
    if (!box.Empty()) box.Grow(width);
    return box;
}

} // namespace engine
