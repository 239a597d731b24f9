#pragma once
#include <cstddef>
#include <cstdint>
#include <optional>

namespace engine {

/// Limits how many bytes may be in flight on one connection. The limit grows until answers take longer or
/// packets get lost. Without a limit, a home's router would fill up, and delay or drop all crewmates' poses
/// and messages.
class LinePace {
public:
    size_t Limit() const { return limit; }

    /// Call it in each frame in which messages are waiting. `trip` is the current round trip in milliseconds.
    /// Returns whether it is time to call `Adapt`, normally about once per round trip.
    bool Look(uint32_t trip, double now);

    struct Way {
        uint32_t trip, least; ///< milliseconds: the current round trip, and the shortest one lately
        size_t sent, again; ///< packets that aren't confirmed yet, and how many of them were sent repeatedly
        int busyLines;      ///< connections that have messages waiting
    };
    /// Sets the limit. If it finds that answers are late for another reason than this connection's data,
    /// returns what now counts as the shortest round trip, in milliseconds.
    std::optional<uint32_t> Adapt(const Way& way, double now);

private:
    size_t limit = 8 << 10;
    bool starting = true;    ///< the limit grows fast, until the first delay or loss
    bool losing = false;     ///< whether many packets had been lost at the last `Adapt`
    double crowdedUntil = 0; ///< until then delay is ignored, since other traffic causes it
    double smallSince = 0;   ///< since when the limit has been at its minimum
    /// Milliseconds: the shortest round trip in the current measuring period, and in the one before.
    uint32_t quickest = UINT32_MAX, before = UINT32_MAX;
    int looks = 0;    ///< frames in the current period
    double since = 0; ///< when the current period began
    double lookedAt = 0, adaptAt = 0;
};

} // namespace engine
