#include "play/building/VaelEdgeRailing.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "rules/building/EdgeRails.h"
#include "rules/building/KitSizes.h"

namespace {

// At an end that joins no neighbour, the handrail reaches `EndReach` metres past the post. Its rounded cap
// adds another `CapLength` metres.
constexpr float EndReach = 0.05f, CapLength = 0.04f;
constexpr float BendHold = 0.03f, BendRadius = 0.12f;
constexpr float BendReach = 0.35f; // metres; a bend begins no farther than this from its corner
constexpr int Sides = 16, CapSteps = 5;
constexpr float DegreesAStep = 7.5f;

/// A cross-section of the handrail. Its normals point outwards by `radial` and along the rail by `axial`.
struct Ring {
    Vec3 centre, along;
    float radius, radial = 1, axial = 0;
};

struct End {
    std::vector<Ring> rings; // from the end towards the railing's middle
    Vec3 post, facing;
    float hold = 0; // metres from the end to its post, where the stretched part of the bay begins
};

struct Handrail {
    float radius, height;
};

bool Close(Vec3 a, Vec3 b) { return LengthSquared(a - b) < 1e-8f; }

/// `in` leads along the railing, away from this end.
End ShapeEnd(Vec3 at, Vec3 in, const VaelEdgeRailing::Joint& joint, Handrail rail) {
    End end{{}, at, in};
    if (!joint.Joined()) {
        Vec3 centre = at + Up * rail.height;
        for (int step = CapSteps; step >= 0; step--) {
            float turn = Pi / 2 * float(step) / CapSteps, c = std::cos(turn), s = std::sin(turn);
            end.rings.push_back({centre - in * (EndReach + CapLength * s), in, rail.radius * c,
                                 c / rail.radius, -s / CapLength});
        }
        return end;
    }
    end.post = at + joint.offset * 0.5f;
    Vec3 centre = end.post + (Up + joint.nextUp) * (rail.height / 2); // halfway between both handrails
    Vec3 next = Normalize(joint.next);
    float half = (Pi - std::acos(Clamp(Dot(in, next), -1.0f, 1.0f))) / 2; // half of the handrail's turn
    if (half < 0.01f) {
        end.rings = {{centre, in, rail.radius}};
        return end;
    }
    float radius = Clamp(BendHold / (1 - std::cos(half)), rail.radius * 1.1f, BendRadius);
    radius = std::min(radius, BendReach / std::tan(half));
    Vec3 inner = Normalize(in + next), middle = centre + inner * (radius / std::cos(half));
    Vec3 tangent = (centre + in * (radius * std::tan(half)) - middle) / radius;
    Vec3 axis = Normalize(Cross(tangent, inner));
    int steps = std::max(2, int(std::ceil(half * RadiansToDegrees / DegreesAStep)));
    for (int i = 0; i <= steps; i++) {
        float t = float(i) / float(steps);
        Vec3 out =
            Normalize((-inner * std::sin((1 - t) * half) + tangent * std::sin(t * half)) / std::sin(half));
        end.rings.push_back({middle + out * radius, Normalize(Cross(axis, out)), rail.radius});
    }
    end.post = middle - inner * radius - Up * rail.height;
    end.facing = Cross(inner, axis);
    Vec3 level = Normalize(Vec3(in.x, 0, in.z));
    end.hold = Dot(end.post - at, level);
    return end;
}

Mat4 Facing(Vec3 way) {
    way.y = 0;
    if (LengthSquared(way) < 1e-6f) return Mat4(1);
    return Compose(Vec3(0), Look(way.z < 0 ? -way : way));
}

/// Adds the corners of a tube through the rings to a mesh.
void Sweep(MeshData& mesh, const std::vector<Ring>& rings) {
    for (const Ring& ring : rings) {
        Vec3 side = Normalize(Up - ring.along * Dot(Up, ring.along)), other = Cross(ring.along, side);
        for (int i = 0; i < Sides; i++) {
            float turn = 2 * Pi * float(i) / Sides;
            Vec3 out = side * std::cos(turn) + other * std::sin(turn);
            mesh.positions.push_back(ring.centre + out * ring.radius);
            mesh.normals.push_back(Normalize(ring.along * ring.axial + out * ring.radial));
        }
    }
}

/// Returns the triangles of a tube whose corners were added to the mesh last. Coarser levels of detail use
/// fewer of its sides and rings.
std::vector<uint32_t> TubeOf(const MeshData& mesh, uint32_t rings, int level) {
    uint32_t first = uint32_t(mesh.positions.size()) - rings * Sides, side = 1u << level,
             step = std::min(1u + uint32_t(level), rings - 1);
    std::vector<uint32_t> triangles;
    auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
        const auto& at = mesh.positions;
        Vec3 face = Cross(at[b] - at[a], at[c] - at[a]);
        if (Dot(face, mesh.normals[a] + mesh.normals[b] + mesh.normals[c]) < 0) std::swap(b, c);
        triangles.insert(triangles.end(), {a, b, c});
    };
    for (uint32_t ring = 0; ring + 1 < rings; ring += step) {
        uint32_t at = first + ring * Sides, next = first + std::min(ring + step, rings - 1) * Sides;
        for (uint32_t i = 0; i < Sides; i += side) {
            uint32_t other = (i + side) % Sides;
            add(at + i, next + i, at + other);
            add(at + other, next + i, next + other);
        }
    }
    return triangles;
}

/// Finds the highest part of the bay, which is the handrail, and its radius and height.
int FindHandrail(const Mesh& bay, Handrail& rail) {
    int found = 0;
    float highest = -1e9f;
    for (int part = 0; part < bay.Parts(); part++) {
        MeshData::Part range = bay.Range(part);
        float low = 1e9f, high = -1e9f;
        for (uint32_t i = range.first; i < range.first + range.count; i++) {
            float y = bay.Data().positions[bay.Data().indices[i]].y;
            low = std::min(low, y);
            high = std::max(high, y);
        }
        if (high > highest) {
            highest = high;
            found = part;
            rail = {(high - low) / 2, (high + low) / 2};
        }
    }
    return found;
}

/// The rings of the whole handrail, from one end to the other.
std::vector<Ring> HandrailRings(const End& low, const End& high) {
    std::vector<Ring> rings = low.rings;
    for (size_t i = high.rings.size(); i-- > 0;) {
        Ring ring = high.rings[i];
        ring.along = -ring.along;
        ring.axial = -ring.axial;
        if (Distance(ring.centre, rings.back().centre) > 1e-5f ||
            std::abs(ring.radius - rings.back().radius) > 1e-6f)
            rings.push_back(ring);
    }
    return rings;
}

/// Makes the mesh of the rails: the bay's bars, stretched from end to end, and a new handrail.
MeshData MakeRails(const VaelEdgeRailing& kit, float length, float slope, const End& low, const End& high,
                   int handrail) {
    const MeshData& bay = kit.railMesh->Data();
    float from = Clamp(low.hold, 0.0f, 0.3f), to = length - Clamp(high.hold, 0.0f, 0.3f);
    float stretch = std::max(to - from, 0.01f) / (kit.kitEnd - kit.kitStart);
    MeshData mesh;
    for (size_t i = 0; i < bay.positions.size(); i++) {
        Vec3 p = bay.positions[i], n = bay.normals[i];
        float along = p.z <= kit.kitStart ? from + p.z - kit.kitStart
                      : p.z >= kit.kitEnd ? to + p.z - kit.kitEnd
                                          : from + stretch * (p.z - kit.kitStart);
        mesh.positions.emplace_back(p.x, p.y + along * slope, along);
        mesh.normals.push_back(Normalize(Vec3(n.x, n.y, n.z / stretch - n.y * slope)));
    }
    std::vector<Ring> rings = HandrailRings(low, high);
    Sweep(mesh, rings);
    mesh.colours.assign(mesh.positions.size(), Vec4(1, 0, 0, 1));
    std::copy(bay.colours.begin(), bay.colours.end(), mesh.colours.begin());
    mesh.levels = 3;
    for (int level = 0; level < mesh.levels; level++) {
        for (int part = 0; part < kit.railMesh->Parts(); part++) {
            MeshData::Part range = kit.railMesh->Range(part);
            auto own = bay.indices.begin() + range.first;
            std::vector<uint32_t> triangles = part == handrail ? TubeOf(mesh, uint32_t(rings.size()), level)
                                                               : std::vector(own, own + range.count);
            mesh.parts.push_back({uint32_t(mesh.indices.size()), uint32_t(triangles.size())});
            mesh.indices.insert(mesh.indices.end(), triangles.begin(), triangles.end());
        }
    }
    // With fewer sides, the handrail gets thinner: by about this many metres in the second level of detail,
    // and by about four times as many in the third. `AddedBias` in `MeshTools.cpp` explains the formula.
    constexpr float Thinner = 0.006f;
    mesh.levelSlope = 0.5f;
    mesh.levelBias = 1 - mesh.levelSlope * std::log2(Thinner / Length(mesh.Box().Extents()));
    return mesh;
}

} // namespace

bool VaelEdgeRailing::Joint::operator==(const Joint& other) const {
    return post == other.post && Close(next, other.next) && Close(offset, other.offset) &&
           Close(nextUp, other.nextUp);
}

void VaelEdgeRailing::Build(float newLength, float newRise, const Joint& newStart, const Joint& newEnd) {
    if (!railMesh || !postMesh) return;
    newLength = std::max(newLength, 0.1f);
    if (parts && std::abs(length - newLength) < 0.0005f && std::abs(rise - newRise) < 0.0005f &&
        start == newStart && end == newEnd)
        return;
    Clear();
    length = newLength;
    rise = newRise;
    start = newStart;
    end = newEnd;
    parts = &SceneObject::Create("Edge railing parts", &Object());
    parts->SetLayer(Object().Layer());

    Handrail rail{0.06f, 1.055f};
    int handrail = FindHandrail(*railMesh, rail);
    Vec3 top(0, rise, length), in = Normalize(top);
    End low = ShapeEnd(Vec3(0), in, start, rail), high = ShapeEnd(top, -in, end, rail);
    MeshData rails = MakeRails(*this, length, rise / length, low, high, handrail);
    AddPart("Rails", std::make_shared<Mesh>("Edge railing rails", std::move(rails)), Mat4(1), railMaterials);

    int bays = EdgeRails::Bays(length);
    auto addPost = [&](Vec3 at, Vec3 facing) {
        AddPart("Post", postMesh, Compose(at, Quat(1, 0, 0, 0)) * Facing(facing), postMaterials);
        posts++;
    };
    if (start.post) addPost(low.post, low.facing);
    for (int post = 1; post < bays; post++) addPost(top * (float(post) / float(bays)), Vec3(0));
    if (end.post) addPost(high.post, high.facing);

    SceneObject& solid = SceneObject::Create("Collision", parts);
    solid.SetLayer(Object().Layer());
    solid.SetLocalPose(DVec3(0, rise / 2 + kit_size::RailHeight / 2, length / 2),
                       AxisTurn(Right, -std::atan2(rise, length) * RadiansToDegrees));
    solid.Add<BoxCollider>(Vec3(0), Vec3(0.27f, kit_size::RailHeight, std::hypot(rise, length) + 0.24f))
        .SetEnabled(!preview);
}

void VaelEdgeRailing::AddPart(const char* name, const std::shared_ptr<Mesh>& mesh, const Mat4& at,
                              const std::vector<std::shared_ptr<Material>>& materials) {
    SceneObject& part = SceneObject::Create(name, parts);
    part.SetLayer(Object().Layer());
    part.SetLocalPose(DVec3(at[3]), Normalize(Quat(Mat3(at))));
    MeshRenderer& renderer = part.Add<MeshRenderer>(mesh, nullptr);
    renderer.materials = materials;
    if (!preview) return;
    renderer.materials.assign(materials.size(), preview);
    renderer.options.castShadows = CastShadows::Off;
}

void VaelEdgeRailing::UsePreview(std::shared_ptr<Material> material) {
    preview = std::move(material);
    if (!parts) return;
    Clear();
    Build(length, rise, Joint(start), Joint(end));
}

void VaelEdgeRailing::Clear() {
    if (parts) parts->Destroy();
    parts = {};
    posts = 0;
}
