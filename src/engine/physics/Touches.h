#pragma once
#include "engine/physics/Collider.h"

#include <vector>

namespace engine {

/// Remembers which colliders touch, and tells those who listen how it goes on. For this folder.
class Touches {
public:
    // During the step, as often as the library finds a point.
    void NoteContact(ColliderPart& a, ColliderPart& b); ///< two solids
    void NoteVisit(ColliderPart& a, ColliderPart& b);   ///< one of them is a trigger

    /// Raises the events of a physics step, after it. Those who listen may change anything.
    void Tell();

private:
    /// Kept by number, so that the order in which touches are told is the same in every run.
    struct Pair {
        Ref<Collider> own, other;
        uint64_t ownNumber, otherNumber;
        Pair(Collider& own, Collider& other)
            : own(own), other(other), ownNumber(own.Number()), otherNumber(other.Number()) {}
        bool operator<(const Pair& b) const {
            return ownNumber != b.ownNumber ? ownNumber < b.ownNumber : otherNumber < b.otherNumber;
        }
        bool operator==(const Pair& b) const {
            return ownNumber == b.ownNumber && otherNumber == b.otherNumber;
        }
    };

    std::vector<Pair> known, noted;
};

} // namespace engine
