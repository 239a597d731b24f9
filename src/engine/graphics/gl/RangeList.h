#pragma once
#include <cstdint>
#include <map>
#include <optional>

namespace engine {

/// Gives out ranges of a long row of places, such as those for vertices in a buffer, and takes them back.
class RangeList {
public:
    uint32_t Size() const { return size; }

    /// Adds free places at the end until there are this many.
    void Grow(uint32_t to) {
        if (to > size) Return(size, to - size);
        size = to;
    }

    /// Takes a free range of this length and returns its first place, or nothing if there is no such range.
    std::optional<uint32_t> Take(uint32_t count) {
        if (count == 0) return 0;
        for (auto range = free.begin(); range != free.end(); ++range) {
            auto [first, length] = *range;
            if (length < count) continue;
            free.erase(range);
            if (length > count) free.emplace(first + count, length - count);
            return first;
        }
        return std::nullopt;
    }

    void Return(uint32_t first, uint32_t count) {
        if (count == 0) return;
        auto next = free.lower_bound(first);
        if (next != free.end() && next->first == first + count) {
            count += next->second;
            next = free.erase(next);
        }
        if (next != free.begin()) {
            auto before = std::prev(next);
            if (before->first + before->second == first) {
                before->second += count;
                return;
            }
        }
        free.emplace(first, count);
    }

private:
    std::map<uint32_t, uint32_t> free; // first place, length
    uint32_t size = 0;
};

} // namespace engine
