#include "rules/conveyors/BeltMeshParts.h"
#include "engine/graphics/Mesh.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float Underside = 0.2f;     // metres from the belt's centre line down to the top of a support's box
constexpr float LowestColumn = 0.08f; // metres; a belt that would need a lower one has no support there
// Where the ground beside a support is measured: a share of the feet's half width, or metres if there are no
// feet.
constexpr float Halfway = 0.9f, HalfFeet = 0.37f;
// A side whose ground is higher or lower than the middle by more than this share of its distance is a step,
// not a slope.
constexpr float SteepStep = 0.75f;
constexpr float LeastNormalScale = 0.2f;

// A column of one piece is 1 m high: its braces lie between these heights.
constexpr float LowBrace = 0.149f, HighBrace = 0.751f, BraceBay = HighBrace - LowBrace;
constexpr float WholeColumn = 0.9f; // metres; lower columns are the whole piece, pressed together

/// Where a column stands, and how high it is above each point of its foot, since ground and belt may slope.
struct Column {
    PiecePlace place; ///< `stretch` is the column's height
    float TopAt(Vec3 vertex) const {
        return place.stretch + vertex.z * place.rise + vertex.x * (place.bank - place.tilt);
    }
};

/// Adds a piece whose vertices are moved up or down. `shift` returns each vertex's new height and how much
/// the piece is stretched there, or nothing for vertices that are left out with their triangles.
template <class F>
void AddShifted(BeltBuffers& to, const VaelConveyorKit::Piece& piece, const PiecePlace& place, F shift) {
    const MeshData& data = piece.mesh->Data();
    constexpr uint32_t None = ~0u;
    std::vector<uint32_t> moved(data.positions.size(), None);
    for (size_t i = 0; i < data.positions.size(); i++) {
        Vec3 p = data.positions[i], normal = data.normals[i];
        auto height = shift(i, p);
        if (!height) continue;
        auto [y, scale] = *height;
        moved[i] = to.Count();
        to.Add(place.at + place.right * p.x + place.up * (p.x * place.tilt + y) + place.forward * p.z,
               Normalize(place.right * normal.x + place.up * (normal.y / std::max(scale, LeastNormalScale)) +
                         place.forward * normal.z),
               data.uvs.empty() ? Vec2(0) : data.uvs[i]);
    }
    for (int part = 0; part < std::min(piece.mesh->Parts(), int(piece.materials.size())); part++) {
        std::vector<uint32_t>& triangles = to.For(piece.materials[size_t(part)]);
        auto range = piece.mesh->Range(part);
        for (uint32_t i = range.first; i + 2 < range.first + range.count; i += 3) {
            uint32_t a = moved[data.indices[i]], b = moved[data.indices[i + 1]],
                     c = moved[data.indices[i + 2]];
            if (a != None && b != None && c != None) triangles.insert(triangles.end(), {a, b, c});
        }
    }
}

struct Height {
    float y, scale;
};

// Columns of one piece, with braces in it

enum class ColumnPart : uint8_t { Leg, Brace, Top };

/// Finds the separate shapes in a mesh: vertices at the same place or of the same triangle are joined.
class Groups {
public:
    explicit Groups(size_t count) : parent(count) {
        for (size_t i = 0; i < count; i++) parent[i] = i;
    }
    size_t Find(size_t i) {
        while (parent[i] != i) i = parent[i] = parent[parent[i]];
        return i;
    }
    void Join(size_t a, size_t b) { parent[Find(a)] = Find(b); }

private:
    std::vector<size_t> parent;
};

std::vector<ColumnPart> PartsOf(const MeshData& data) {
    Groups groups(data.positions.size());
    std::map<std::array<int, 3>, size_t> places;
    for (size_t i = 0; i < data.positions.size(); i++) {
        Vec3 p = data.positions[i] * 10000.0f;
        auto [found, isNew] = places.try_emplace({RoundToInt(p.x), RoundToInt(p.y), RoundToInt(p.z)}, i);
        if (!isNew) groups.Join(i, found->second);
    }
    for (size_t i = 0; i + 2 < data.indices.size(); i += 3) {
        groups.Join(data.indices[i], data.indices[i + 1]);
        groups.Join(data.indices[i], data.indices[i + 2]);
    }
    std::map<size_t, Bounds> boxes;
    for (size_t i = 0; i < data.positions.size(); i++) boxes[groups.Find(i)].Add(data.positions[i]);
    std::vector<ColumnPart> parts;
    for (size_t i = 0; i < data.positions.size(); i++) {
        const Bounds& box = boxes[groups.Find(i)];
        bool brace = box.low.x < 0.05f && box.high.x > -0.05f && box.low.y > LowBrace - 0.01f &&
                     box.high.y < HighBrace + 0.01f;
        parts.push_back(brace                           ? ColumnPart::Brace
                        : box.low.y > HighBrace - 0.04f ? ColumnPart::Top
                                                        : ColumnPart::Leg);
    }
    return parts;
}

/// Adds a column whose legs are stretched and whose braces are repeated, while its top keeps its shape. If
/// the column is low, the whole piece is pressed together instead.
void AddBracedColumn(BeltBuffers& to, const VaelConveyorKit::Piece& piece, const Column& column) {
    float height = column.place.stretch;
    if (height < WholeColumn) {
        PiecePlace whole = column.place;
        whole.keepTop = true;
        return AddPiece(to, piece, whole);
    }
    std::vector<ColumnPart> parts = PartsOf(piece.mesh->Data());
    constexpr float Ends = 1 - BraceBay;
    int bays = std::max(1, RoundToInt((height - Ends) / BraceBay));
    AddShifted(to, piece, column.place, [&](size_t i, Vec3 p) -> std::optional<Height> {
        if (parts[i] == ColumnPart::Brace) return {};
        float top = column.TopAt(p), scale = (top - Ends) / BraceBay;
        if (parts[i] == ColumnPart::Top || p.y >= HighBrace) return Height{p.y + top - 1, 1};
        return p.y <= LowBrace ? Height{p.y, 1} : Height{LowBrace + (p.y - LowBrace) * scale, scale};
    });
    for (int bay = 0; bay < bays; bay++) {
        AddShifted(to, piece, column.place, [&](size_t i, Vec3 p) -> std::optional<Height> {
            if (parts[i] != ColumnPart::Brace) return {};
            float each = (column.TopAt(p) - Ends) / float(bays), scale = each / BraceBay;
            return Height{LowBrace + float(bay) * each + (p.y - LowBrace) * scale, scale};
        });
    }
}

// Columns whose legs stretch, and whose braces are separate pieces

void AddLeggedColumn(BeltBuffers& to, const VaelConveyorKit& kit, const Column& column) {
    float height = column.place.stretch, legs = kit.legTop - kit.legLow;
    bool whole = height < kit.columnsHeight - legs + 0.02f;
    AddShifted(to, kit.columns, column.place, [&](size_t, Vec3 p) -> std::optional<Height> {
        float more = column.TopAt(p) - kit.columnsHeight;
        if (whole) return Height{p.y * (1 + more / kit.columnsHeight), 1 + more / kit.columnsHeight};
        if (p.y <= kit.legLow) return Height{p.y, 1};
        if (p.y >= kit.legTop) return Height{p.y + more, 1};
        float scale = (legs + more) / legs;
        return Height{kit.legLow + (p.y - kit.legLow) * scale, scale};
    });
    if (whole || !kit.brace.mesh) return;
    const Bounds& brace = kit.brace.mesh->Box();
    float run = kit.legTop + height - kit.columnsHeight - kit.braceFrom;
    float pitch = brace.Size().y + kit.braceGap;
    int count = int(std::floor((run + kit.braceGap) / pitch));
    float first = kit.braceFrom + (run - (pitch * float(count) - kit.braceGap)) / 2 - brace.low.y;
    for (int i = 0; i < count; i++) {
        PiecePlace place = column.place;
        place.at += place.up * (first + pitch * float(i));
        place.stretch = 1;
        place.rise = 0;
        place.bank = 0;
        AddPiece(to, kit.brace, place);
    }
}

} // namespace

void AddPiece(BeltBuffers& to, const VaelConveyorKit::Piece& piece, const PiecePlace& place) {
    if (!piece.mesh) return;
    const MeshData& data = piece.mesh->Data();
    uint32_t base = to.Count();
    float scale = place.stretch == 1 ? 1 : std::max(place.stretch, LeastNormalScale);
    for (size_t i = 0; i < data.positions.size(); i++) {
        Vec3 p = data.positions[i], normal = data.normals[i];
        float high = Clamp01(p.y), shear = high * place.bank + (1 - (place.keepTop ? high : 0)) * place.tilt;
        float y = shear * p.x + p.y * (p.z * place.rise + place.stretch);
        to.Add(place.at + place.right * p.x + place.up * y + place.forward * p.z,
               Normalize(place.right * (normal.x - shear * normal.y / scale) + place.up * (normal.y / scale) +
                         place.forward * normal.z),
               data.uvs.empty() ? Vec2(0) : data.uvs[i]);
    }
    for (int part = 0; part < std::min(piece.mesh->Parts(), int(piece.materials.size())); part++) {
        std::vector<uint32_t>& triangles = to.For(piece.materials[size_t(part)]);
        auto range = piece.mesh->Range(part);
        for (uint32_t i = range.first; i < range.first + range.count; i++)
            triangles.push_back(base + data.indices[i]);
    }
}

void AddSupport(BeltBuffers& to, const VaelConveyorKit& kit, const VaelConveyorPath& course, float distance,
                const VaelConveyorMesh::GroundProbe& ground,
                std::vector<VaelConveyorMesh::SupportBox>& boxes) {
    auto pose = course.Frame(distance);
    Vec3 up = course.Up(pose.position), ahead = ProjectOnPlane(pose.forward, up);
    if (!ground || LengthSquared(ahead) < 1e-6f) return;
    std::optional<float> depth = ground(pose.position, -up);
    if (!depth) return;
    ahead = Normalize(ahead);
    Vec3 side = Normalize(Cross(up, ahead));

    Vec3 feet = kit.feet.mesh ? kit.feet.mesh->Box().Size() : Vec3(0);
    float half = kit.feet.mesh ? Halfway * feet.x / 2 : HalfFeet;
    auto depthAt = [&](float across) {
        std::optional<float> there = ground(pose.position + side * across, -up);
        return there && std::abs(*there - *depth) < SteepStep * half ? *there : *depth;
    };
    float left = depthAt(-half), right = depthAt(half), middle = (left + right) / 2;
    float height = middle - kit.columnInset;
    if (height < LowestColumn) return;

    float steepest = (height - LowestColumn) / half;
    Vec3 base = pose.position - up * middle - to.origin;
    PiecePlace foot{base, side, up, ahead};
    foot.tilt = Clamp((left - right) / (2 * half), -steepest, steepest);
    AddPiece(to, kit.saddle, {pose.position - to.origin, pose.right, pose.up, pose.forward});
    AddPiece(to, kit.feet, foot);
    if (kit.columns.mesh) {
        Column column{foot};
        column.place.stretch = height;
        column.place.rise = Dot(up, pose.forward) / std::max(0.2f, Dot(ahead, pose.forward));
        column.place.bank = Dot(up, pose.right) / std::max(0.2f, Dot(side, pose.right));
        kit.columnsHeight > 0 ? AddLeggedColumn(to, kit, column) : AddBracedColumn(to, kit.columns, column);
    }
    float box = middle - Underside;
    if (box <= 0.05f) return;
    Vec2 across = kit.feet.mesh ? Vec2(feet.x, feet.z) : Vec2(0.82f, 0.22f);
    boxes.push_back({base + up * (box / 2), {across.x, box, across.y}, Look(ahead, up)});
}
