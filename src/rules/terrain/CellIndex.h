#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// Finds the things near a place. Space is divided into cubes, and each cube lists the numbers of all things
/// that touch it.
class CellIndex {
public:
    explicit CellIndex(float cellSize) : cellSize(cellSize), slots(64) {}

    /// Lists a thing in every cube that the box touches.
    void Add(int thing, Vec3 low, Vec3 high);

    /// The things listed in the cube round a position, in the order in which they were added.
    std::span<const int> At(Vec3 position) const { return Find(CellOf(position)).things; }

    /// Calls `visit(thing)` for the things of each cube that the box touches, until it returns false. A thing
    /// that touches several of these cubes is visited several times.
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
    std::vector<Slot> slots; ///< their number is a power of two; at most half are in use
};

template <class Visit> void CellIndex::InBox(Vec3 low, Vec3 high, Visit&& visit) const {
    IVec3 from = CellOf(low), to = CellOf(high);
    for (int z = from.z; z <= to.z; z++)
        for (int y = from.y; y <= to.y; y++)
            for (int x = from.x; x <= to.x; x++)
                for (int thing : Find({x, y, z}).things)
                    if (!visit(thing)) return;
}
