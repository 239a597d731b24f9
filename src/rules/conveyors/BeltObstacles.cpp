#include "rules/conveyors/BeltObstacles.h"
#include "rules/building/FoundationPiers.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <limits>

namespace {

constexpr float Touch = 0.03f; // metres by which a belt may enter a floor
constexpr float Never = std::numeric_limits<float>::infinity();

bool InFloor(const BuiltPiece& floor, Vec3 point) {
    Vec3 local = floor.Placed().ToLocal(point);
    return local.y > 0 && floor.module->Contains({local.x, local.z}, Touch) &&
           local.y < floor.module->SurfaceHeight({local.x, local.z}) - Touch;
}

} // namespace

PieceOverlap::Box BoundsOf(const BuiltPiece& piece) {
    if (piece.module) return {piece.module->boundsCenter, piece.module->boundsSize};
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    if (!definition) return {Vec3(0), Vec3(0)};
    Vec2 half = definition->halfFootprint;
    return {{0, definition->height / 2 + definition->floorOffset, 0},
            {2 * half.x, definition->height, 2 * half.y}};
}

float ReachOf(const BuiltPiece& piece) {
    PieceOverlap::Box bounds = BoundsOf(piece);
    return Length(bounds.centre) + Length(bounds.size) / 2;
}

bool StandsIn(const BuiltPiece& piece, Vec3 centre, Vec3 size, Quat rotation) {
    if (!piece.module || !piece.module->Concrete())
        return PieceOverlap::MultiLevel({nullptr, centre, rotation}, {Vec3(0), size}, piece.Placed(),
                                        BoundsOf(piece));
    for (float x : {-0.5f, 0.0f, 0.5f}) {
        for (float z : {-0.5f, 0.5f}) {
            if (InFloor(piece, centre + rotation * (size * Vec3(x, -0.5f, z)))) return true;
        }
    }
    return PiersMeet(piece.Placed(), piece.support, {centre, size}, rotation);
}

float DropOnto(const BuiltPiece& piece, Vec3 point) {
    Vec3 local = piece.Placed().ToLocal(point);
    if (piece.module && piece.module->Deck()) {
        if (!piece.module->Contains({local.x, local.z})) return Never;
        float top = piece.module->SurfaceHeight({local.x, local.z});
        return local.y >= top ? local.y - top : Never;
    }
    // A machine on a slope leans, so its top is not straight below what is above it in its own frame.
    PieceOverlap::Box bounds = BoundsOf(piece);
    Vec3 up = Inverse(piece.rotation) * Normalize(point), half = bounds.size / 2.0f;
    float drop = (local.y - bounds.centre.y - half.y) / up.y;
    Vec3 off = glm::abs(local - up * drop - bounds.centre) - half;
    return drop >= 0 && off.x <= 0 && off.z <= 0 ? drop : Never;
}
