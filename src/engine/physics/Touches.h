#pragma once
#include "engine/physics/Collider.h"

#include <vector>

namespace engine {

/// Remembers which colliders touch, and raises the `Touched` events of bodies and triggers. Only meant for
/// this folder.
class Touches {
public:
    // Called during a step, for each contact point that counts as a touch
    void NoteContact(ColliderPart& a, ColliderPart& b); ///< two solids
    void NoteVisit(ColliderPart& a, ColliderPart& b);   ///< one of them is a trigger

    /// Raises the events after a physics step. Their handlers may change anything.
    void Tell();

private:
    /// Sorted by the colliders' numbers, so that the events come in the same order in every run.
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
