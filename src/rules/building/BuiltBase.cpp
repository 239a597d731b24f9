#include "rules/building/BuiltBase.h"

#include <algorithm>

namespace {

const BuiltPiece* FindIn(const std::vector<BuiltPiece>& pieces, StructureId id) {
    auto found = std::ranges::lower_bound(pieces, id, {}, &BuiltPiece::id);
    return found != pieces.end() && found->id == id ? &*found : nullptr;
}

} // namespace

const BuiltPiece* BuiltBase::Find(StructureId id) const { return FindIn(pieces, id); }

const BuiltPiece* BuiltBase::FindSupport(StructureId id) const {
    const BuiltPiece* built = Find(id);
    return built ? built : FindIn(anchors, id);
}

bool BuiltBase::StandsOnGrid(const BuiltPiece& piece) const {
    // How many floors are followed down at most. In a damaged save, they might rest on each other in a
    // circle.
    constexpr int Highest = 128;
    const BuiltPiece* at = &piece;
    for (int floor = 0; at && at->module && floor < Highest; floor++) {
        if (at->module->WorldGrid()) return true;
        if (at->module->shape != VaelFoundationModule::Shape::UpperFloor) return false;
        at = FindSupport(at->support);
    }
    return false;
}
