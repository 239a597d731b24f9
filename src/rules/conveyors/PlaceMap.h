#pragma once
#include "Game.h"
#include "engine/maths/Cells.h"

#include <unordered_map>

/// Finds things by their place, such as the ends of belts or the structures round a point. `cell` is the size
/// of the map's cells in metres; it works best if searches reach about as far.
template <class T> class PlaceMap {
public:
    explicit PlaceMap(double cell) : grid{cell} {}

    void Add(Vec3 place, const T& what) { all.emplace(KeyOf(place), Entry{place, what}); }
    void Remove(Vec3 place, const T& what) {
        auto [from, to] = all.equal_range(KeyOf(place));
        for (; from != to; ++from) {
            if (from->second.what == what) return void(all.erase(from));
        }
    }
    void Clear() { all.clear(); }

    /// Calls `found` for each thing within `metres`, in no order.
    template <class F> void Near(Vec3 place, float metres, F&& found) const {
        IVec3 low = grid.At(DVec3(place - metres)), high = grid.At(DVec3(place + metres));
        for (int x = low.x; x <= high.x; x++) {
            for (int y = low.y; y <= high.y; y++) {
                for (int z = low.z; z <= high.z; z++) {
                    auto [from, to] = all.equal_range(Cells::Key({x, y, z}));
                    for (; from != to; ++from) {
                        if (LengthSquared(from->second.place - place) <= metres * metres)
                            found(from->second.what);
                    }
                }
            }
        }
    }
    /// Returns the lowest id, or other value, within `metres`; an empty one if there is none. All computers
    /// of a crew therefore find the same one.
    T First(Vec3 place, float metres) const {
        T first{};
        Near(place, metres, [&](const T& what) {
            if (first == T{} || what < first) first = what;
        });
        return first;
    }

private:
    struct Entry {
        Vec3 place;
        T what;
    };
    uint64_t KeyOf(Vec3 place) const { return Cells::Key(grid.At(DVec3(place))); }

    Cells grid;
    std::unordered_multimap<uint64_t, Entry> all;
};
