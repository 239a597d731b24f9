#include "rules/terrain/CellIndex.h"
#include "engine/maths/Scalar.h"

IVec3 CellIndex::CellOf(Vec3 p) const {
    return {FloorToInt(p.x / cellSize), FloorToInt(p.y / cellSize), FloorToInt(p.z / cellSize)};
}

uint64_t CellIndex::Key(IVec3 cell) {
    constexpr uint64_t Mask = (1 << 21) - 1;
    return 1ull << 63 | (uint64_t(cell.x) & Mask) << 42 | (uint64_t(cell.y) & Mask) << 21 |
           (uint64_t(cell.z) & Mask);
}

size_t CellIndex::Place(uint64_t key) const {
    size_t last = slots.size() - 1, place = (key * 0x9E3779B97F4A7C15ull >> 32) & last;
    while (slots[place].key != 0 && slots[place].key != key) place = (place + 1) & last;
    return place;
}

void CellIndex::Add(int thing, Vec3 low, Vec3 high) {
    IVec3 from = CellOf(low), to = CellOf(high);
    for (int z = from.z; z <= to.z; z++) {
        for (int y = from.y; y <= to.y; y++) {
            for (int x = from.x; x <= to.x; x++) {
                uint64_t key = Key({x, y, z});
                Slot* slot = &slots[Place(key)];
                if (slot->key == 0) {
                    if (++used * 2 > slots.size()) {
                        Grow();
                        slot = &slots[Place(key)];
                    }
                    slot->key = key;
                }
                slot->things.push_back(thing);
            }
        }
    }
}

void CellIndex::Grow() {
    std::vector<Slot> old(slots.size() * 2);
    old.swap(slots);
    for (Slot& slot : old)
        if (slot.key != 0) slots[Place(slot.key)] = std::move(slot);
}
