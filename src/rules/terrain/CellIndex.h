#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// Tells which numbered things reach a place: a list of their numbers for each cube of space that any of them
/// touches.
class CellIndex {
public:
    explicit CellIndex(float cellSize) : cellSize(cellSize), slots(64) {}

    /// Lists a thing in every cube that the box touches.
    void Add(int thing, Vec3 low, Vec3 high);

    /// The things listed at a place, in the order in which they were added.
    std::span<const int> At(Vec3 position) const { return Find(CellOf(position)).things; }

    /// Calls `visit(thing)` for the things of each cube that the box touches, until it returns false. A thing
    /// comes once for each cube it is listed in.
    template <class Visit> void InBox(Vec3 low, Vec3 high, Visit&& visit) const;

private:
    struct Slot {
        uint64_t key = 0; ///< 0 is a free slot
        std::vector<int> things;
    };

    IVec3 CellOf(Vec3 position) const;
    const Slot& Find(IVec3 cell) const { return slots[Place(Key(cell))]; }
    static uint64_t Key(IVec3 cell);
    size_t Place(uint64_t key) const;
    void Grow();

    float cellSize;
    size_t used = 0;
    std::vector<Slot> slots; ///< a power of two, at most half full
};

template <class Visit> void CellIndex::InBox(Vec3 low, Vec3 high, Visit&& visit) const {
    IVec3 from = CellOf(low), to = CellOf(high);
    for (int z = from.z; z <= to.z; z++)
        for (int y = from.y; y <= to.y; y++)
            for (int x = from.x; x <= to.x; x++)
                for (int thing : Find({x, y, z}).things)
                    if (!visit(thing)) return;
}
