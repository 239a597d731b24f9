#include "rules/conveyors/VaelConveyorMesh.h"
#include "engine/graphics/Mesh.h"
#include "engine/maths/Scalar.h"
#include "rules/conveyors/BeltMeshParts.h"

namespace {

// A belt's cross-sections are about `LongestPiece` apart, and closer in bends: between two of them, the belt
// may turn by about `LargestTurn`, and stray from the straight line by `LargestDrift`. They are placed in
// steps of `RingStep`. An outline has a sharp edge at each corner of `HardCorner` or more.
constexpr float RingStep = 0.05f, LongestPiece = 1.5f, LargestDrift = 0.003f; // metres
constexpr float LargestTurn = 3, HardCorner = 40;                             // degrees

float CrossOf(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Outlines, and how they are swept along the belt

/// An outline with normals, ready to be swept. Hard corners have two vertices.
struct Section {
    struct Point {
        Vec2 position, normal;
        float across; ///< 0 to 1, for the texture
    };
    std::vector<Vec2> outline; ///< counter-clockwise
    std::vector<Point> ring;
    /// For each point of the outline: the ring's vertex at which the edge to the next point starts, and the
    /// one at which the edge from the previous point ends.
    std::vector<uint32_t> from, to;
    std::vector<int> cap;
};

/// Outwards from an edge of a counter-clockwise outline.
Vec2 EdgeNormal(Vec2 from, Vec2 to) { return Normalize(Vec2(to.y - from.y, from.x - to.x)); }

float AngleBetween(Vec2 a, Vec2 b) { return Angle(Vec3(a, 0), Vec3(b, 0)); }

Section Prepare(const VaelConveyorKit::Loop& loop) {
    Section section{.outline = loop.points};
    std::vector<Vec2>& points = section.outline;
    size_t count = points.size();
    float area = 0, left = 1e30f, right = -1e30f;
    for (size_t i = 0; i < count; i++) {
        area += CrossOf(points[i], points[(i + 1) % count]);
        left = std::min(left, points[i].x);
        right = std::max(right, points[i].x);
    }
    if (area < 0) std::ranges::reverse(points);
    for (size_t i = 0; i < count; i++) {
        Vec2 point = points[i];
        Vec2 in = EdgeNormal(points[(i + count - 1) % count], point),
             out = EdgeNormal(point, points[(i + 1) % count]);
        float across = (point.x - left) / std::max(right - left, 0.001f);
        section.to.push_back(uint32_t(section.ring.size()));
        if (AngleBetween(in, out) < HardCorner) {
            section.ring.push_back({point, Normalize(in + out), across});
        } else {
            section.ring.push_back({point, in, across});
            section.ring.push_back({point, out, across});
        }
        section.from.push_back(uint32_t(section.ring.size()) - 1);
    }
    section.cap = VaelConveyorMesh::EarClip(points);
    return section;
}

void AddCap(BeltBuffers& to, std::vector<uint32_t>& triangles, const Section& section,
            const VaelConveyorPath::Pose& pose, bool start) {
    uint32_t base = to.Count();
    for (Vec2 point : section.outline)
        to.Add(pose.position + pose.right * point.x + pose.up * point.y - to.origin,
               start ? -pose.forward : pose.forward, {});
    for (size_t i = 0; i + 2 < section.cap.size(); i += 3) {
        auto corner = [&](size_t k) { return base + uint32_t(section.cap[i + k]); };
        triangles.insert(triangles.end(), {corner(0), corner(start ? 2 : 1), corner(start ? 1 : 2)});
    }
}

void Sweep(BeltBuffers& to, const VaelConveyorPath& course, const std::vector<float>& rings,
           const Section& section, int material, float trim) {
    std::vector<uint32_t>& triangles = to.For(material);
    uint32_t base = to.Count(), size = uint32_t(section.ring.size());
    for (float ring : rings) {
        float distance = ring < trim ? trim : std::min(ring, course.Length() - trim);
        auto pose = course.Frame(distance);
        for (const Section::Point& point : section.ring)
            to.Add(pose.position + pose.right * point.position.x + pose.up * point.position.y - to.origin,
                   Normalize(pose.right * point.normal.x + pose.up * point.normal.y),
                   {point.across, distance});
    }
    auto join = [&](std::vector<uint32_t>& triangles, uint32_t step) {
        uint32_t last = uint32_t(rings.size()) - 1;
        for (uint32_t i = 0; i < last; i += step) {
            uint32_t on = (std::min(i + step, last) - i) * size;
            for (size_t j = 0; j < section.outline.size(); j++) {
                uint32_t a = base + i * size + section.from[j],
                         b = base + i * size + section.to[(j + 1) % section.to.size()];
                triangles.insert(triangles.end(), {a, b, b + on, a, b + on, a + on});
            }
        }
    };
    join(triangles, 1);
    size_t caps = triangles.size();
    AddCap(to, triangles, section, course.Frame(trim), true);
    AddCap(to, triangles, section, course.Frame(course.Length() - trim), false);
    BeltBuffers::Swept& swept = to.swept[material];
    for (uint32_t step = 2; std::vector<uint32_t> & fewer : swept.fewer) {
        join(fewer, step);
        fewer.insert(fewer.end(), triangles.begin() + ptrdiff_t(caps), triangles.end());
        step *= 2;
    }
    swept.count = triangles.size();
}

/// Whether the course strays from the straight line between two of its points by more than `LargestDrift`.
bool Strays(const VaelConveyorPath& course, float from, float to) {
    Vec3 a = course.Point(from), b = course.Point(to);
    for (float share : {0.25f, 0.5f, 0.75f}) {
        if (LengthSquared(course.Point(from + (to - from) * share) - Lerp(a, b, share)) >
            LargestDrift * LargestDrift)
            return true;
    }
    return false;
}

// Pieces, levels of detail, and the finished mesh

void PlaceOn(BeltBuffers& to, const VaelConveyorKit::Piece& piece, const VaelConveyorPath::Pose& pose,
             bool backwards = false) {
    float way = backwards ? -1.0f : 1.0f;
    AddPiece(to, piece, {pose.position - to.origin, pose.right * way, pose.up, pose.forward * way});
}

void AddDetails(BeltBuffers& to, const VaelConveyorPath& course, const VaelConveyorKit& kit,
                const VaelConveyorMesh::Wishes& wishes) {
    float length = course.Length();
    if (wishes.tread) {
        float start = VaelConveyorMesh::TreadStart(kit);
        for (float at = start; at <= length - start; at += kit.treadPitch)
            PlaceOn(to, kit.tread, course.Frame(at));
    }
    int joints = VaelConveyorMesh::Joints(kit, length).joints;
    const VaelConveyorMesh::Ends& ends = wishes.ends;
    for (int i = 0; i <= joints; i++) {
        bool first = i == 0, last = i == joints;
        if ((first && !ends.startCoupler) || (last && !ends.endCoupler)) continue;
        if (kit.endcap.mesh && ((first && ends.startCap) || (last && ends.endCap)))
            PlaceOn(to, kit.endcap, course.Frame(first ? 0 : length), first);
        else
            PlaceOn(to, kit.coupler,
                    course.Frame(Clamp(length * float(i) / float(joints), 0.05f, length - 0.05f)));
    }
    for (int i = 0; i < joints; i++)
        PlaceOn(to, kit.lamp, course.Frame(length * (float(i) + 0.5f) / float(joints)));
}

/// Adds the parts of the coarser levels of detail.
void AddLevels(BeltBuffers& buffers) {
    // How far the second level may stray from the course, in metres. The third may stray four times as far.
    constexpr float Drift = 4 * LargestDrift;
    MeshData& mesh = buffers.mesh;
    for (size_t level = 0; level < std::size(BeltBuffers::Swept().fewer); level++, mesh.levels++) {
        for (int material : buffers.order) {
            const BeltBuffers::Swept& swept = buffers.swept[material];
            const auto& whole = buffers.used[material];
            uint32_t first = uint32_t(mesh.indices.size());
            mesh.indices.insert(mesh.indices.end(), swept.fewer[level].begin(), swept.fewer[level].end());
            mesh.indices.insert(mesh.indices.end(), whole.begin() + ptrdiff_t(swept.count), whole.end());
            mesh.parts.push_back({first, uint32_t(mesh.indices.size()) - first});
        }
    }
    mesh.levelSlope = 0.5f;
    mesh.levelBias = 1 - mesh.levelSlope * std::log2(Drift / Length(mesh.Box().Extents()));
}

VaelConveyorMesh::Result Finish(BeltBuffers& buffers, const VaelConveyorKit& kit, bool levels) {
    VaelConveyorMesh::Result result;
    for (int material : buffers.order) {
        const auto& triangles = buffers.used[material];
        auto& indices = buffers.mesh.indices;
        buffers.mesh.parts.push_back({uint32_t(indices.size()), uint32_t(triangles.size())});
        indices.insert(indices.end(), triangles.begin(), triangles.end());
        result.materials.push_back(kit.materials.at(size_t(material)));
    }
    if (levels) AddLevels(buffers);
    result.mesh = std::move(buffers.mesh);
    return result;
}

} // namespace

std::vector<int> VaelConveyorMesh::EarClip(const std::vector<Vec2>& outline) {
    std::vector<int> left, triangles;
    for (size_t i = 0; i < outline.size(); i++) left.push_back(int(i));
    auto isEar = [&](size_t k) {
        size_t count = left.size();
        int ia = left[(k + count - 1) % count], ib = left[k], ic = left[(k + 1) % count];
        Vec2 a = outline[size_t(ia)], b = outline[size_t(ib)], c = outline[size_t(ic)];
        if (CrossOf(b - a, c - b) <= 1e-9f) return false;
        return std::ranges::none_of(left, [&](int other) {
            Vec2 p = outline[size_t(other)];
            return other != ia && other != ib && other != ic && CrossOf(b - a, p - a) >= 0 &&
                   CrossOf(c - b, p - b) >= 0 && CrossOf(a - c, p - c) >= 0;
        });
    };
    while (left.size() > 3) {
        size_t k = 0, count = left.size();
        while (k < count && !isEar(k)) k++;
        if (k == count) return triangles;
        triangles.insert(triangles.end(), {left[(k + count - 1) % count], left[k], left[(k + 1) % count]});
        left.erase(left.begin() + std::ptrdiff_t(k));
    }
    if (left.size() == 3) triangles.insert(triangles.end(), left.begin(), left.end());
    return triangles;
}

std::vector<float> VaelConveyorMesh::Rings(const VaelConveyorPath& course) {
    std::vector<float> rings{0};
    Vec3 forward = course.LevelFrame(0).forward;
    float last = 0;
    auto add = [&](float at) {
        last = at;
        rings.push_back(at);
        forward = course.LevelFrame(at).forward;
    };
    float end = course.Length() - RingStep / 2;
    for (float at = RingStep; end > RingStep && at < end; at += RingStep) {
        float before = at - RingStep;
        if (before > last + 0.0001f && Strays(course, last, at))
            add(before);
        else if (at - last > LongestPiece || Angle(course.LevelFrame(at).forward, forward) > LargestTurn)
            add(at);
    }
    rings.push_back(course.Length());
    return rings;
}

float VaelConveyorMesh::SupportDepth(const VaelConveyorKit& kit) {
    return kit.feet.mesh ? kit.feet.mesh->Box().Size().z : 0.22f;
}

VaelConveyorMesh::Parts VaelConveyorMesh::Joints(const VaelConveyorKit& kit, float length) {
    float quotient = length / (kit.supportGap + SupportDepth(kit) + EndInset);
    int spans = std::isfinite(quotient) ? std::max(1, int(quotient)) : 1;
    int perSpan = std::max(1, RoundToInt(length / float(spans) / kit.jointSpacing));
    return {perSpan * spans, perSpan, spans};
}

std::vector<float> VaelConveyorMesh::SupportDistances(const VaelConveyorKit& kit, float length) {
    std::vector<float> distances;
    Parts parts = Joints(kit, length);
    for (int i = 0; i <= parts.spans; i++) {
        float at = length * float(i) / float(parts.spans);
        distances.push_back(at < EndInset ? EndInset : std::min(at, length - EndInset));
    }
    return distances;
}

VaelConveyorMesh::Result VaelConveyorMesh::Build(const VaelConveyorPath& course, const VaelConveyorKit& kit,
                                                 const Wishes& wishes) {
    BeltBuffers buffers{.origin = wishes.origin};
    std::vector<float> rings = Rings(course);
    for (const VaelConveyorKit::Profile& profile : kit.profiles) {
        for (const VaelConveyorKit::Loop& loop : profile.loops)
            Sweep(buffers, course, rings, Prepare(loop), profile.material, profile.trim);
    }
    if (wishes.details) AddDetails(buffers, course, kit, wishes);

    std::vector<SupportBox> supports;
    std::vector<float> places = SupportDistances(kit, course.Length());
    for (size_t i = wishes.ends.startSupport ? 0 : 1; i < places.size(); i++) {
        if (i + 1 == places.size() && !wishes.ends.endSupport) break;
        AddSupport(buffers, kit, course, places[i], wishes.ground, supports);
    }
    Result result = Finish(buffers, kit, wishes.levels);
    result.supports = std::move(supports);
    return result;
}
