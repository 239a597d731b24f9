#include "content/kit/Shapes.h"
#include "engine/graphics/MeshTools.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <array>
#include <map>
#include <meshoptimizer.h>

namespace {

uint32_t AddPoint(MeshData& mesh, Vec3 position, Vec3 normal, float edge) {
    mesh.positions.push_back(position);
    mesh.normals.push_back(normal);
    mesh.colours.push_back({1, edge, 0, 1});
    return uint32_t(mesh.positions.size() - 1);
}

// Adds a triangle that faces the side to which its corners' normals point, in whatever order they are given.
void AddTriangle(MeshData& mesh, uint32_t a, uint32_t b, uint32_t c) {
    const auto& at = mesh.positions;
    Vec3 face = Cross(at[b] - at[a], at[c] - at[a]);
    if (Dot(face, face) < 1e-20f) return;
    if (Dot(face, mesh.normals[a] + mesh.normals[b] + mesh.normals[c]) < 0) std::swap(b, c);
    mesh.indices.insert(mesh.indices.end(), {a, b, c});
}

// Adds two triangles, divided by the shorter diagonal.
void AddQuad(MeshData& mesh, uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    const auto& at = mesh.positions;
    bool ac = Distance(at[a], at[c]) <= Distance(at[b], at[d]);
    AddTriangle(mesh, a, b, ac ? c : d);
    AddTriangle(mesh, ac ? a : b, c, d);
}

// Removes vertices that no triangle uses.
void Compact(MeshData& shape) {
    std::vector<uint32_t> remap(shape.positions.size());
    size_t used = meshopt_optimizeVertexFetchRemap(remap.data(), shape.indices.data(), shape.indices.size(),
                                                   remap.size());
    meshopt_remapIndexBuffer(shape.indices.data(), shape.indices.data(), shape.indices.size(), remap.data());
    auto move = [&](auto& list) {
        if (list.empty()) return;
        auto old = list;
        list.resize(used);
        for (size_t i = 0; i < remap.size(); i++) {
            if (remap[i] != ~0u) list[remap[i]] = old[i];
        }
    };
    move(shape.positions);
    move(shape.normals);
    move(shape.colours);
}

// A cross-section of a bar. `inset` moves its outline inwards. `tilt` is how far the surface has turned there
// from facing sideways to facing the bar's end; it is negative towards the start.
struct Row {
    Vec3 centre, x, y, along;
    float inset = 0, tilt = 0; // metres, degrees
};

// Adds the surface along a bar's outline, or along the outline of a hole in it.
void AddSides(MeshData& mesh, const Contour& outline, const std::vector<Row>& rows, float edge) {
    uint32_t first = uint32_t(mesh.positions.size()), count = uint32_t(outline.points.size());
    for (const Row& row : rows) {
        float side = float(exact::Cos(double(row.tilt * DegreesToRadians))),
              end = float(exact::Sin(double(row.tilt * DegreesToRadians)));
        float ridge = std::abs(2 * side * end) * edge;
        for (const Contour::Point& point : outline.points) {
            Vec2 at = point.at - point.out * row.inset;
            Vec3 out = row.x * point.out.x + row.y * point.out.y;
            AddPoint(mesh, row.centre + row.x * at.x + row.y * at.y, Normalize(out * side + row.along * end),
                     std::max(ridge, point.edge));
        }
    }
    for (uint32_t row = 0; row + 1 < rows.size(); row++) {
        for (uint32_t i = 0; i < count; i++) {
            uint32_t a = first + row * count + i, b = first + row * count + (i + 1) % count;
            AddQuad(mesh, a, b, b + count, a + count);
        }
    }
}

void AddEnd(MeshData& mesh, std::span<const Contour* const> outlines, const Row& row, Vec3 facing) {
    std::vector<std::vector<Vec2>> loops;
    uint32_t first = uint32_t(mesh.positions.size());
    for (const Contour* outline : outlines) {
        auto& loop = loops.emplace_back();
        for (const Contour::Point& point : outline->points) {
            Vec2 at = point.at - point.out * row.inset;
            loop.push_back(at);
            AddPoint(mesh, row.centre + row.x * at.x + row.y * at.y, facing, 0);
        }
    }
    std::vector<uint32_t> triangles = Triangulate(loops);
    for (size_t i = 0; i < triangles.size(); i += 3)
        AddTriangle(mesh, first + triangles[i], first + triangles[i + 1], first + triangles[i + 2]);
}

// A bar through these cross-sections. Both ends are closed and rounded, or only the last one if `open` is
// set.
MeshData Bar(const Contour& outline, std::span<const Contour> holes, std::vector<Row> rings, float round,
             bool open = false) {
    std::vector<Row> rows;
    int steps = round > 0 ? ArcSteps(round, 90) : 0;
    auto addRim = [&](const Row& ring, float way) {
        for (int i = 0; i <= steps; i++) {
            int step = way < 0 ? steps - i : i;
            double turn = double(Pi) / 2 * step / std::max(steps, 1);
            Row row = ring;
            row.inset = round * (1 - float(exact::Cos(turn)));
            row.centre += ring.along * (way * round * (float(exact::Sin(turn)) - 1));
            row.tilt = way * 90 * float(step) / float(std::max(steps, 1));
            rows.push_back(row);
        }
    };
    if (open)
        rows.push_back(rings.front());
    else
        addRim(rings.front(), -1);
    rows.insert(rows.end(), rings.begin() + 1, rings.end() - 1);
    addRim(rings.back(), 1);

    MeshData mesh;
    std::vector<const Contour*> outlines = {&outline};
    for (const Contour& hole : holes) outlines.push_back(&hole);
    for (const Contour* line : outlines) AddSides(mesh, *line, rows, EdgeOf(round));
    if (!open) AddEnd(mesh, outlines, rows.front(), -rings.front().along);
    AddEnd(mesh, outlines, rows.back(), rings.back().along);
    return mesh;
}

// Cross-sections along a line. They turn about the line no more than its bends require.
std::vector<Row> RingsAlong(std::span<const Vec3> line, Vec3 up) {
    std::vector<Row> rings;
    Vec3 y;
    for (size_t i = 0; i < line.size(); i++) {
        Vec3 before = i > 0 ? Normalize(line[i] - line[i - 1]) : Vec3(0);
        Vec3 after = i + 1 < line.size() ? Normalize(line[i + 1] - line[i]) : Vec3(0);
        Vec3 along = Normalize(before + after);
        if (i == 0) {
            y = Normalize(ProjectOnPlane(up, along));
            if (y == Vec3(0)) y = Normalize(ProjectOnPlane(Forward, along));
        } else {
            y = Normalize(ProjectOnPlane(FromTo(rings.back().along, along) * y, along));
        }
        Vec3 x = Cross(along, y);
        rings.push_back({line[i], x, y, along});
    }
    return rings;
}

// A box with chamfered edges that are shaded to look round.
MeshData Chamfered(Vec3 half, float round) {
    MeshData mesh;
    for (int corner = 0; corner < 8; corner++) {
        Vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        for (int axis = 0; axis < 3; axis++) {
            Vec3 out(0);
            out[axis] = side[axis];
            AddPoint(mesh, side * (half - Vec3(round)) + out * round, out, 0);
        }
    }
    auto at = [](int corner, int axis) { return uint32_t(corner * 3 + axis); };
    for (int axis = 0; axis < 3; axis++) {
        int u = 1 << (axis + 1) % 3, v = 1 << (axis + 2) % 3, w = 1 << axis;
        for (int side : {0, w})
            AddQuad(mesh, at(side, axis), at(side | u, axis), at(side | u | v, axis), at(side | v, axis));
        int a = (axis + 1) % 3, b = (axis + 2) % 3; // the two faces that meet at the edges along `axis`
        for (int side : {0, u, v, u | v})
            AddQuad(mesh, at(side, a), at(side | w, a), at(side | w, b), at(side, b));
    }
    for (int corner = 0; corner < 8; corner++) AddTriangle(mesh, at(corner, 0), at(corner, 1), at(corner, 2));
    return mesh;
}

} // namespace

MeshData Box(Vec3 size, float round) {
    Vec3 half = size / 2.0f;
    round = std::min({round, half.x, half.y, half.z});
    if (ArcSteps(round, 90) == 1) return Chamfered(half, round);
    // Each face includes half of the rounding of its edges, up to the ridge where the next face begins.
    int steps = std::max(1, ArcSteps(round, 90) / 2);
    std::vector<Vec2> places; // x: the tangent of the angle on the arc; y: the side of the face, −1 or 1
    for (int i = -steps; i <= steps; i++) {
        float tangent = float(exact::Tan(double(Pi) / 4 * std::abs(i) / steps));
        if (i == 0) places.push_back({0, -1});
        places.push_back({i < 0 ? -tangent : tangent, i < 0 ? -1.0f : 1.0f});
    }
    MeshData mesh;
    uint32_t count = uint32_t(places.size());
    for (int face = 0; face < 6; face++) {
        int axis = face / 2, u = (axis + 1) % 3, v = (axis + 2) % 3;
        float facing = face % 2 ? -1.0f : 1.0f;
        uint32_t first = uint32_t(mesh.positions.size());
        for (Vec2 a : places) {
            for (Vec2 b : places) {
                Vec3 out, centre;
                out[axis] = facing;
                out[u] = a.x;
                out[v] = b.x;
                out = Normalize(out);
                centre[axis] = facing * (half[axis] - round);
                centre[u] = a.y * (half[u] - round);
                centre[v] = b.y * (half[v] - round);
                float edge = std::max(std::abs(a.x), std::abs(b.x));
                AddPoint(mesh, centre + out * round, out, edge * EdgeOf(round));
            }
        }
        for (uint32_t i = 0; i + 1 < count; i++) {
            for (uint32_t j = 0; j + 1 < count; j++) {
                uint32_t a = first + i * count + j;
                AddQuad(mesh, a, a + 1, a + count + 1, a + count);
            }
        }
    }
    return mesh;
}

MeshData Plain(Vec3 low, Vec3 high) {
    MeshData box;
    Join(box, Box(high - low, 0), At((low + high) * 0.5f));
    return box;
}

MeshData Lathe(const Contour& profile) {
    float widest = 0;
    for (const Contour::Point& point : profile.points) widest = std::max(widest, point.at.x);
    int sides = std::max(8, ArcSteps(widest, 360));
    MeshData mesh;
    for (const Contour::Point& point : profile.points) {
        for (int side = 0; side < sides; side++) {
            double turn = 2 * double(Pi) * side / sides;
            float x = float(exact::Cos(turn)), z = float(exact::Sin(turn));
            AddPoint(mesh, {x * point.at.x, point.at.y, z * point.at.x},
                     Normalize(Vec3(x * point.out.x, point.out.y, z * point.out.x)), point.edge);
        }
    }
    uint32_t row = uint32_t(sides);
    for (uint32_t ring = 0; ring + 1 < profile.points.size(); ring++) {
        for (uint32_t side = 0; side < row; side++) {
            uint32_t a = ring * row + side, b = ring * row + (side + 1) % row;
            AddQuad(mesh, a, b, b + row, a + row);
        }
    }
    return mesh;
}

MeshData Drum(float radius, float height, float round) {
    return Lathe(Contour::Profile({{0, 0}, {radius, 0, round}, {radius, height, round}, {0, height}}));
}

MeshData Ball(float radius) {
    Contour profile;
    int steps = std::max(4, ArcSteps(radius, 180));
    for (int i = 0; i <= steps; i++) {
        double turn = double(Pi) * (double(i) / steps - 0.5);
        Vec2 out(i == 0 || i == steps ? 0 : float(exact::Cos(turn)), float(exact::Sin(turn)));
        profile.points.push_back({out * radius, out});
    }
    return Lathe(profile);
}

MeshData Extrude(const Contour& outline, float height, float round, std::span<const Contour> holes) {
    return Bar(outline, holes, {{{0, 0, 0}, Right, Forward, Up}, {{0, height, 0}, Right, Forward, Up}},
               round);
}

MeshData Upright(const Contour& outline, float depth, float round, std::span<const Contour> holes) {
    return Bar(outline, holes, {{{0, 0, 0}, Right, Up, Forward}, {{0, 0, depth}, Right, Up, Forward}}, round,
               true);
}

MeshData Frame(const Contour& opening, float width, float depth, float round) {
    return Upright(opening.Grown(width), depth, round, std::array{opening.Hole()});
}

MeshData Sweep(const Contour& section, std::span<const Vec3> line, float round, Vec3 up) {
    return Bar(section, {}, RingsAlong(line, up), round);
}

MeshData Tube(std::span<const Vec3> line, float radius) {
    return Sweep(Contour::Circle(radius), line, radius * 0.4f);
}

MeshData Ring(float radius, float barRadius) {
    Contour profile = Contour::Circle(barRadius).Moved({radius, 0});
    profile.points.push_back(profile.points.front());
    return Lathe(profile);
}

MeshData Hose(std::span<const Vec3> line, float radius, float pitch) {
    // Walk along the line in steps of a quarter of a rib.
    std::vector<Vec3> even;
    float left = 0;
    for (size_t i = 0; i + 1 < line.size(); i++) {
        float length = Distance(line[i], line[i + 1]);
        for (; left < length; left += pitch / 4) even.push_back(Lerp(line[i], line[i + 1], left / length));
        left -= length;
    }
    std::vector<Row> rings = RingsAlong(even, Up);
    for (size_t i = 0; i < rings.size(); i++) {
        constexpr float Depth[] = {0, 0.5f, 1, 0.5f}, Tilt[] = {0, -35, 0, 35};
        rings[i].inset = Depth[i % 4] * radius * 0.16f;
        rings[i].tilt = -Tilt[i % 4];
    }
    return Bar(Contour::Circle(radius), {}, rings, 0);
}

MeshData RibbedGrip(float radius, float length) {
    constexpr float Rib = 0.019f, Collar = 0.014f;
    std::vector<Contour::Corner> profile = {
        {0, 0}, {radius * 1.14f, 0, 0.003f}, {radius * 1.14f, Collar, 0.002f}};
    int ribs = int((length - 2 * Collar) / Rib);
    float pitch = (length - 2 * Collar) / float(ribs);
    for (int i = 0; i < ribs; i++) {
        float low = Collar + float(i) * pitch;
        profile.insert(profile.end(), {{radius * 0.93f, low},
                                       {radius, low + pitch * 0.25f, 0.003f},
                                       {radius, low + pitch * 0.8f, 0.003f}});
    }
    profile.insert(profile.end(), {{radius * 0.93f, length - Collar},
                                   {radius * 1.14f, length - Collar, 0.002f},
                                   {radius * 1.14f, length, 0.003f},
                                   {0, length}});
    return Lathe(Contour::Profile(profile));
}

MeshData Bolt(float radius) {
    MeshData bolt = Drum(radius, radius * 0.22f, radius * 0.08f);
    Join(bolt, Extrude(Contour::Hexagon(radius * 1.45f, radius * 0.12f), radius * 0.6f, radius * 0.12f),
         At(0, radius * 0.2f, 0));
    return bolt;
}

std::vector<Vec3> Bent(std::span<const Vec3> corners, float radius) {
    std::vector<Vec3> line = {corners.front()};
    for (size_t i = 1; i + 1 < corners.size(); i++) {
        Vec3 at = corners[i], in = Normalize(at - corners[i - 1]), on = Normalize(corners[i + 1] - at);
        float turn = Angle(in, on), tangent = float(exact::Tan(double(turn * DegreesToRadians) / 2));
        float cut =
            std::min({radius * tangent, Distance(at, corners[i - 1]) / 2, Distance(at, corners[i + 1]) / 2});
        if (turn < 1) {
            line.push_back(at);
            continue;
        }
        Vec3 inward = Normalize(on - in),
             centre = at + inward * (cut / tangent / float(exact::Cos(double(turn * DegreesToRadians) / 2)));
        Vec3 from = at - in * cut - centre, to = at + on * cut - centre;
        int steps = std::max(2, ArcSteps(cut / tangent, turn));
        for (int step = 0; step <= steps; step++)
            line.push_back(centre + Slerp(from, to, float(step) / float(steps)));
    }
    line.push_back(corners.back());
    return line;
}

std::vector<Vec3> Flowing(std::span<const Vec3> points) {
    std::vector<Vec3> line;
    for (size_t i = 0; i + 1 < points.size(); i++) {
        Vec3 a = points[i], b = points[i + 1];
        Vec3 wayA = (b - points[i > 0 ? i - 1 : i]) / 2.0f,
             wayB = (points[std::min(i + 2, points.size() - 1)] - a) / 2.0f;
        constexpr int Steps = 10;
        for (int step = 0; step < Steps; step++) {
            float t = float(step) / Steps, t2 = t * t, t3 = t2 * t;
            line.push_back(a * (2 * t3 - 3 * t2 + 1) + wayA * (t3 - 2 * t2 + t) + b * (3 * t2 - 2 * t3) +
                           wayB * (t3 - t2));
        }
    }
    line.push_back(points.back());
    return line;
}

void Deform(MeshData& shape, const std::function<Vec3(Vec3)>& move) {
    constexpr float Step = 0.0005f;
    for (size_t i = 0; i < shape.positions.size(); i++) {
        Vec3 at = shape.positions[i], normal = shape.normals[i];
        Vec3 side = Normalize(Cross(normal, std::abs(normal.y) < 0.7f ? Up : Right)),
             across = Cross(normal, side);
        Vec3 moved = move(at);
        Vec3 u = move(at + side * Step) - move(at - side * Step),
             v = move(at + across * Step) - move(at - across * Step);
        Vec3 turned = Cross(u, v) / (Step * Step);
        shape.positions[i] = moved;
        shape.normals[i] = Normalize(turned);
    }
}

bool Split(MeshData& shape, const std::function<bool(uint32_t, uint32_t)>& wanted) {
    constexpr uint32_t Whole = ~0u;
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> middles;
    auto middle = [&](uint32_t a, uint32_t b) {
        auto [place, isNew] = middles.try_emplace(std::minmax(a, b), Whole);
        if (!isNew || !wanted(a, b)) return place->second;
        auto add = [&](auto& list, auto between) {
            if (!list.empty()) list.push_back(between(list[a], list[b]));
        };
        auto half = [](auto x, auto y) { return (x + y) * 0.5f; };
        place->second = uint32_t(shape.positions.size());
        add(shape.positions, half);
        add(shape.normals, [](Vec3 x, Vec3 y) { return Normalize(x + y); });
        add(shape.colours, half);
        add(shape.uvs, half);
        return place->second;
    };
    std::vector<uint32_t> finer;
    for (size_t i = 0; i < shape.indices.size(); i += 3) {
        uint32_t corner[3], cut[3];
        for (size_t k = 0; k < 3; k++) corner[k] = shape.indices[i + k];
        for (size_t k = 0; k < 3; k++) cut[k] = middle(corner[k], corner[(k + 1) % 3]);
        int cuts = int(std::count_if(cut, cut + 3, [](uint32_t m) { return m != Whole; }));
        // Rotate the corners until the first edge is cut and, if two edges are cut, the last one isn't.
        size_t turn = 0;
        while (cuts > 0 && (cut[turn] == Whole || (cuts == 2 && cut[(turn + 2) % 3] != Whole))) turn++;
        uint32_t a = corner[turn], b = corner[(turn + 1) % 3], c = corner[(turn + 2) % 3];
        uint32_t ab = cut[turn], bc = cut[(turn + 1) % 3], ca = cut[(turn + 2) % 3];
        if (cuts == 0) finer.insert(finer.end(), {a, b, c});
        if (cuts == 1) finer.insert(finer.end(), {a, ab, c, ab, b, c});
        if (cuts == 2) finer.insert(finer.end(), {ab, b, bc, a, ab, bc, a, bc, c});
        if (cuts == 3) finer.insert(finer.end(), {a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
    }
    bool any = finer.size() > shape.indices.size();
    shape.indices = std::move(finer);
    return any;
}

void Divide(MeshData& shape, float longestEdge) {
    auto tooLong = [&](uint32_t a, uint32_t b) {
        return Distance(shape.positions[a], shape.positions[b]) > longestEdge;
    };
    while (Split(shape, tooLong)) {
    }
}

void Slice(MeshData& shape, int axis, float at) {
    constexpr float Near = 1e-4f;
    auto side = [&](uint32_t i) {
        float off = shape.positions[i][axis] - at;
        return off > Near ? 1 : off < -Near ? -1 : 0;
    };
    std::map<std::pair<uint32_t, uint32_t>, uint32_t> cuts;
    auto cut = [&](uint32_t a, uint32_t b) {
        auto [place, isNew] = cuts.try_emplace(std::minmax(a, b), uint32_t(shape.positions.size()));
        if (!isNew) return place->second;
        float t = (at - shape.positions[a][axis]) / (shape.positions[b][axis] - shape.positions[a][axis]);
        auto add = [&](auto& list) {
            if (!list.empty()) list.push_back(list[a] + (list[b] - list[a]) * t);
        };
        add(shape.positions);
        add(shape.normals);
        add(shape.colours);
        add(shape.uvs);
        shape.normals.back() = Normalize(shape.normals.back());
        return place->second;
    };
    std::vector<uint32_t> cutUp;
    for (size_t i = 0; i < shape.indices.size(); i += 3) {
        std::vector<uint32_t> below, above;
        for (size_t k = 0; k < 3; k++) {
            uint32_t a = shape.indices[i + k], b = shape.indices[i + (k + 1) % 3];
            if (side(a) <= 0) below.push_back(a);
            if (side(a) >= 0) above.push_back(a);
            if (side(a) * side(b) >= 0) continue;
            uint32_t middle = cut(a, b);
            below.push_back(middle);
            above.push_back(middle);
        }
        // A triangle in the plane has all its corners in both lists, and must be added only once.
        bool whole = below == above;
        for (const auto& polygon : {below, whole ? std::vector<uint32_t>() : above}) {
            for (size_t k = 2; k < polygon.size(); k++)
                cutUp.insert(cutUp.end(), {polygon[0], polygon[k - 1], polygon[k]});
        }
    }
    shape.indices = std::move(cutUp);
}

MeshData Rimmed(MeshData shape, float inside) {
    Bounds box = shape.Box();
    for (int axis = 0; axis < 3; axis++) {
        if (box.Size()[axis] < inside * 2.5f) continue;
        Slice(shape, axis, box.low[axis] + inside);
        Slice(shape, axis, box.high[axis] - inside);
    }
    return shape;
}

MeshData Worn(MeshData shape, float wear) {
    for (Vec4& colour : shape.colours) {
        if (colour.y > 0) colour.y = wear;
    }
    return shape;
}

void Simplify(MeshData& shape, int triangles) {
    std::vector<uint32_t> fewer(shape.indices.size());
    fewer.resize(meshopt_simplify(fewer.data(), shape.indices.data(), shape.indices.size(),
                                  &shape.positions[0].x, shape.positions.size(), sizeof(Vec3),
                                  size_t(triangles) * 3, 1));
    shape.indices = std::move(fewer);
    shape.parts.clear();
    Compact(shape);
    Even(shape, Length(shape.Box().Size()) * 0.002f);
}

void Even(MeshData& shape, float most) {
    const auto& at = shape.positions;
    auto& corners = shape.indices;
    auto face = [&](uint32_t a, uint32_t b, uint32_t c) {
        Vec3 normal = Cross(at[b] - at[a], at[c] - at[a]);
        float length = Length(normal);
        return length > 1e-10f ? normal / length : Vec3(0);
    };
    // The cosine of the angle at c between a and b.
    auto sight = [&](uint32_t a, uint32_t b, uint32_t c) {
        Vec3 toA = at[a] - at[c], toB = at[b] - at[c];
        return Dot(toA, toB) / std::max(Length(toA) * Length(toB), 1e-12f);
    };
    for (int pass = 0; pass < 10; pass++) {
        std::map<std::pair<uint32_t, uint32_t>, uint32_t> edges; // where each edge begins in `corners`
        for (uint32_t i = 0; i < corners.size(); i++)
            edges[{corners[i], corners[i % 3 == 2 ? i - 2 : i + 1]}] = i;
        std::vector<uint8_t> turned(corners.size() / 3);
        bool any = false;
        for (uint32_t i = 0; i < corners.size(); i++) {
            uint32_t a = corners[i], b = corners[i % 3 == 2 ? i - 2 : i + 1],
                     c = corners[i % 3 == 0 ? i + 2 : i - 1];
            auto twin = edges.find({b, a});
            if (twin == edges.end() || turned[i / 3] || turned[twin->second / 3]) continue;
            uint32_t j = twin->second, d = corners[j % 3 == 0 ? j + 2 : j - 1];
            // The other diagonal is better only if the two angles opposite the edge add up to more than 180
            // degrees.
            if (sight(a, b, c) + sight(a, b, d) > -0.02f || c == d || edges.contains({c, d}) ||
                edges.contains({d, c}))
                continue;
            Vec3 one = face(a, b, c), other = face(b, a, d), newOne = face(a, d, c), newOther = face(d, b, c);
            if (one == Vec3(0)) one = other;
            if (other == Vec3(0)) other = one;
            constexpr float Flat = 0.96f;
            if (std::abs(Dot(at[d] - at[a], one)) > most) continue;
            if (Dot(one, other) < Flat || Dot(newOne, one) < Flat || Dot(newOther, one) < Flat) continue;
            uint32_t first = i / 3 * 3, second = j / 3 * 3;
            std::copy_n(std::array{a, d, c}.begin(), 3, corners.begin() + first);
            std::copy_n(std::array{d, b, c}.begin(), 3, corners.begin() + second);
            turned[first / 3] = turned[second / 3] = any = true;
        }
        if (!any) break;
    }
}

void Thin(MeshData& shape, float most) {
    if (shape.indices.empty()) return;
    size_t count = shape.positions.size();
    // The library compares only positions. So in the copy that it gets, worn edges are ridges up to
    // `WearHeight` metres high, and the borders of painted areas are slopes that reach `PaintReach` metres to
    // both sides. Otherwise, wear and paint would spread over the faces.
    constexpr float WearHeight = 0.004f, PaintSlope = 0.5f, PaintReach = 0.01f;
    std::vector<Vec3> surface = shape.positions;
    for (size_t i = 0; i < count; i++) {
        float height = shape.colours[i].y * WearHeight;
        if (!shape.uvs.empty())
            height += PaintSlope * (Clamp(shape.uvs[i].x, -PaintReach, PaintReach) +
                                    Clamp(shape.uvs[i].y, -PaintReach, PaintReach));
        surface[i] += shape.normals[i] * height;
    }
    float extent = meshopt_simplifyScale(&surface[0].x, count, sizeof(Vec3));
    std::vector<uint32_t> simple(shape.indices.size()), remap(count);
    simple.resize(meshopt_simplify(simple.data(), shape.indices.data(), shape.indices.size(), &surface[0].x,
                                   count, sizeof(Vec3), 0, most / extent));
    size_t used = meshopt_optimizeVertexFetchRemap(remap.data(), simple.data(), simple.size(), count);
    shape.indices.resize(simple.size());
    meshopt_remapIndexBuffer(shape.indices.data(), simple.data(), simple.size(), remap.data());
    auto keep = [&](auto& list) {
        if (list.empty()) return;
        auto old = list;
        list.resize(used);
        for (size_t i = 0; i < count; i++) {
            if (remap[i] != ~0u) list[remap[i]] = old[i];
        }
    };
    keep(shape.positions);
    keep(shape.normals);
    keep(shape.colours);
    keep(shape.uvs);
}

void Join(MeshData& to, const MeshData& more, const Mat4& at) {
    Append(to, more, at);
    to.parts.clear();
}
