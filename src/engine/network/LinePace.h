#pragma once
#include <cstddef>
#include <cstdint>
#include <optional>

namespace engine {

/// How many bytes may be under way on one line: ever more, until that slows the way down. What waits in a
/// home's router holds up the poses and words of all friends, and what finds no room there is lost.
class LinePace {
public:
    size_t Limit() const { return limit; }

    /// Call it in each frame in which something has to wait. `trip` is how long answers take now, in
    /// milliseconds. Says whether it is time to adapt: once in each round trip, but not in each of a quick
    /// machine's frames.
    bool Look(uint32_t trip, double now);

    struct Way {
        uint32_t trip, least; ///< milliseconds that answers take now, and took at least lately
        size_t sent, again;   ///< packets without an answer, and how many of them went more than once
        int busyLines;        ///< that share it
    };
    /// Sets the limit. When the way itself has become longer, returns the least time that it takes from now
    /// on.
    std::optional<uint32_t> Adapt(const Way& way, double now);

private:
    size_t limit = 8 << 10;
    bool starting = true;                                ///< the limit grows fast, until it shows
    bool losing = false;                                 ///< much was lost lately
    double crowdedUntil = 0;                             ///< somebody else fills the way
    double smallSince = 0;                               ///< since when the limit is the smallest
    uint32_t quickest = UINT32_MAX, before = UINT32_MAX; ///< answers in the last frames; milliseconds
    int looks = 0;                                       ///< frames that `quickest` is of
    double since = 0;                                    ///< when the first of them began
    double lookedAt = 0, adaptAt = 0;
};

} // namespace engine
