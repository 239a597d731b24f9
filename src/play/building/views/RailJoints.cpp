#include "play/building/views/RailJoints.h"

#include <limits>

namespace {

constexpr float Longest = 20, SamePoint = 0.05f, AsStraight = 1e-4f;

/// One end of a railing. `away` points from there along the railing.
struct RailEnd {
    StructureId id;
    Vec3 away, point, up;
};

std::pair<Vec3, Vec3> EndsOf(const BuiltPiece& railing) {
    return {railing.position,
            railing.Placed().ToWorld({0, railing.module->high, railing.module->spanLength})};
}

std::vector<RailEnd> RailsAt(const BuiltBase& base, Vec3 point, StructureId except) {
    std::vector<RailEnd> ends;
    for (const BuiltPiece& piece : base.pieces) {
        if (piece.id == except || !piece.module ||
            piece.module->shape != VaelFoundationModule::Shape::EdgeRail ||
            Distance(piece.position, point) > Longest)
            continue;
        auto [a, b] = EndsOf(piece);
        if (Distance(a, point) < SamePoint)
            ends.push_back({piece.id, Normalize(b - a), a, piece.Placed().Up()});
        else if (Distance(b, point) < SamePoint)
            ends.push_back({piece.id, Normalize(a - b), b, piece.Placed().Up()});
    }
    return ends;
}

/// Returns the end of the railing that continues in the straightest line; among equals, the one with the
/// lowest id.
const RailEnd& Straightest(Vec3 away, const std::vector<RailEnd>& ends) {
    const RailEnd* best = &ends[0];
    for (const RailEnd& end : ends) {
        float difference = Dot(end.away, away) - Dot(best->away, away);
        if (difference < -AsStraight || (difference <= AsStraight && end.id < best->id)) best = &end;
    }
    return *best;
}

VaelEdgeRailing::Joint JointAt(const BuiltBase& base, const RailEnd& own, Quat rotation) {
    VaelEdgeRailing::Joint joint;
    std::vector<RailEnd> here = RailsAt(base, own.point, own.id);
    if (here.empty()) return joint;
    // Where railings meet, only the one with the lowest id has a post.
    for (const RailEnd& end : here) joint.post &= end.id > own.id;
    const RailEnd& next = Straightest(own.away, here);
    std::vector<RailEnd> there = RailsAt(base, own.point, next.id);
    std::erase_if(there, [&](const RailEnd& end) { return end.id == own.id; });
    there.push_back(own);
    if (Straightest(next.away, there).id != own.id) return joint; // that railing continues into a third one
    Quat inwards = Inverse(rotation);
    joint.next = inwards * next.away;
    joint.offset = inwards * (next.point - own.point);
    joint.nextUp = inwards * next.up;
    return joint;
}

} // namespace

RailJoints::RailJoints(const BuiltBase& base, const BuiltPiece& railing) {
    StructureId id = railing.id ? railing.id : StructureId(std::numeric_limits<int32_t>::max());
    auto [a, b] = EndsOf(railing);
    Vec3 up = railing.Placed().Up();
    start = JointAt(base, {id, Normalize(b - a), a, up}, railing.rotation);
    end = JointAt(base, {id, Normalize(a - b), b, up}, railing.rotation);
}
