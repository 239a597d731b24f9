#include "rules/building/WallJoints.h"
#include "rules/building/KitSizes.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/conveyors/PlaceMap.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <numeric>

namespace {

using Module = VaelFoundationModule;

constexpr float SamePoint = 0.08f, SameWay = 0.999f;
// Metres. Walls farther than this from the one that is being placed are ignored.
constexpr float NearPending = 24;

/// A place where walls end.
struct Vertex {
    WallJoint joint;
    Vec3 position, up;
    // For each wall: the direction in which it leaves this place, where it ends, and its up direction.
    std::vector<Vec3> rays, origins, ups;
};

int CornerAt(const BuiltPiece& deck, Vec3 point) {
    for (size_t i = 0; i < deck.module->polygon.size(); i++) {
        Vec2 corner = deck.module->polygon[i];
        if (Distance(deck.Placed().ToWorld({corner.x, deck.module->high, corner.y}), point) < SamePoint)
            return int(i);
    }
    return -1;
}

struct Vertices {
    std::vector<Vertex> all;
    PlaceMap<size_t> at{1}; ///< by place: an index into `all`, plus 1
};

void AddWall(Vertices& vertices, const BuiltBase& base, StructureId id, StructureId support,
             const PlacedPiece& wall) {
    const BuiltPiece* deck = base.FindSupport(support);
    if (!wall.module || wall.module->shape != Module::Shape::Wall || !deck || !deck->module) return;
    for (float side : {-1.0f, 1.0f}) {
        Vec3 along = wall.rotation * Right * side;
        Vec3 end = wall.position + along * (wall.module->spanLength / 2 + kit_size::CornerSeat);
        int corner = CornerAt(*deck, end);
        if (corner < 0) { // it may have been moved in front of a neighbouring house's wall
            end -= wall.rotation * Forward * kit_size::WallThickness;
            corner = CornerAt(*deck, end);
        }
        if (corner < 0) continue;
        size_t known = vertices.at.First(end, SamePoint);
        Vertex* found = known ? &vertices.all[known - 1] : &vertices.all.emplace_back();
        if (!known) {
            vertices.at.Add(end, vertices.all.size());
            found->position = end;
            found->up = wall.Up();
            found->joint.corner = corner;
            found->joint.plan.support = support;
        }
        auto& supports = found->joint.supports;
        if (std::find(supports.begin(), supports.end(), support) == supports.end())
            supports.push_back(support);
        if (std::any_of(found->rays.begin(), found->rays.end(),
                        [&](Vec3 ray) { return Dot(ray, -along) > SameWay; }))
            continue;
        found->joint.walls.push_back(id);
        found->rays.push_back(-along);
        found->origins.push_back(end);
        found->ups.push_back(wall.Up());
    }
}

/// Returns the direction of the wall along which the joint's model points its +x axis. Of three walls, it is
/// the one that meets the other two, which form a line.
Vec3 Stem(const std::vector<Vec3>& rays) {
    if (rays.size() != 3) return rays[0];
    Vec3 all = rays[0] + rays[1] + rays[2];
    return *std::ranges::max_element(rays, {}, [&](Vec3 ray) { return Dot(ray, all); });
}

/// Chooses the joint's model and place, and works out in which directions its walls leave it.
void Fit(Vertex& vertex) {
    size_t count = vertex.rays.size();
    int kind = count == 4   ? structure::WallFourWay
               : count == 3 ? structure::WallThreeWay
                            : structure::WallCorner;
    Vec3 up = Normalize(vertex.up);
    Vec3 ahead = count == 2 ? -Normalize(vertex.rays[0] + vertex.rays[1])
                            : Normalize(ProjectOnPlane(Stem(vertex.rays), up));
    StructurePlan& plan = vertex.joint.plan;
    plan.kind = kind;
    plan.position = vertex.position;
    plan.rotation = Look(Cross(ahead, up), up);
    plan.snapped = true;
    plan.hint = VaelLoc::T("Automatic shared wall joint");

    auto fitted = std::make_shared<Module>(*BuildCatalogue::Find(kind)->module);
    fitted->cornerAngle = Angle(vertex.rays[0], vertex.rays[1]);
    fitted->junctionRays.clear();
    Quat inwards = Inverse(plan.rotation);
    std::vector<size_t> order(count);
    std::iota(order.begin(), order.end(), size_t(0));
    auto turnOf = [&](size_t i) {
        Vec3 ray = inwards * vertex.rays[i];
        return std::atan2(ray.z, ray.x);
    };
    std::sort(order.begin(), order.end(), [&](size_t a, size_t b) { return turnOf(a) < turnOf(b); });
    for (size_t i : order) {
        Vec3 ray = inwards * vertex.rays[i];
        fitted->junctionRays.push_back(Normalize(Vec2(ray.x, ray.z)));
        fitted->junctionDirections.push_back(ray);
        fitted->junctionOrigins.push_back(inwards * (vertex.origins[i] - vertex.position));
        fitted->junctionUps.push_back(inwards * vertex.ups[i]);
    }
    plan.module = std::move(fitted);
}

} // namespace

std::vector<WallJoint> FindWallJoints(const BuiltBase& base, StructureId support,
                                      const StructurePlan* pending) {
    Vertices vertices;
    std::vector<Vec3> corners; // joints that were placed by hand, in older saves
    for (const BuiltPiece& piece : base.pieces) {
        if (pending && Distance(piece.position, pending->position) > NearPending) continue;
        AddWall(vertices, base, piece.id, piece.support, piece.Placed());
        if (piece.module && piece.module->shape == Module::Shape::Corner) corners.push_back(piece.position);
    }
    if (pending) AddWall(vertices, base, {}, pending->support, pending->Placed());
    std::vector<WallJoint> joints;
    for (Vertex& vertex : vertices.all) {
        const auto& supports = vertex.joint.supports;
        if (vertex.rays.size() < 2 || vertex.rays.size() > 4) continue;
        if (support && std::find(supports.begin(), supports.end(), support) == supports.end()) continue;
        if (std::any_of(corners.begin(), corners.end(),
                        [&](Vec3 corner) { return Distance(corner, vertex.position) < SamePoint; }))
            continue;
        Fit(vertex);
        joints.push_back(std::move(vertex.joint));
    }
    return joints;
}
