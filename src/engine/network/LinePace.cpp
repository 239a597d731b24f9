#include "engine/network/LinePace.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

constexpr size_t SlowestRate = 30'000;     // bytes per second that all connections together may always send
constexpr size_t LargestLimit = 512 << 10; // bytes: the packet library's window
// The limits of all busy connections together grow by at least this many bytes at a time (a datagram).
constexpr size_t Step = 1200;
// If answers are late although the only busy connection is at its smallest limit, other traffic causes the
// delay. It is then ignored for this many seconds.
constexpr double CrowdedFor = 10;
constexpr double SmallFor = 3; // seconds to wait at the smallest limit for other connections to slow down
// The shortest round trip is sought in at least this many frames, and for at least this many seconds, as the
// peer's frames may be slow.
constexpr int QuickestOf = 6;
constexpr double QuickestFor = 0.09;
// Least seconds between two changes of the limit: each must show its effect first.
constexpr double ShortestPause = 0.016;
constexpr uint32_t MoreDelay = 40; // milliseconds above the shortest round trip that count as a delay
// A longer round trip, as measured after a computer was suspended, counts as this many milliseconds.
constexpr uint32_t LongestWay = 1000;

} // namespace

bool LinePace::Look(uint32_t trip, double now) {
    // Slow frames and jitter delay some answers, a full router delays all. So the shortest round trip counts.
    if (now > lookedAt && ++looks >= QuickestOf && now >= since + QuickestFor) {
        before = std::exchange(quickest, trip);
        looks = 0;
        since = now;
    }
    quickest = std::min(quickest, trip);
    lookedAt = now;
    return now >= adaptAt;
}

std::optional<uint32_t> LinePace::Adapt(const Way& way, double now) {
    std::optional<uint32_t> longer;
    uint32_t least = way.least, takes = std::min({quickest, before, LongestWay});
    size_t lines = size_t(std::max(way.busyLines, 1)), smallest = SlowestRate * takes / 1000 / lines;
    bool slower = now > crowdedUntil && takes > least + MoreDelay;
    // Losses must be seen twice in a row, since a single lost answer looks like many lost packets.
    bool lossy = std::exchange(losing, way.again > 1 + way.sent / 5) && losing;
    adaptAt = now + std::max(takes / 1000.0, ShortestPause);
    if (slower || lossy) {
        // At the smallest limit, this connection can't be the cause of the delay. Others can, until they slow
        // down, too.
        bool alone = lines == 1 || (smallest >= Step && now - smallSince > SmallFor);
        if (slower && limit <= smallest && alone) {
            longer = least = takes;
            if (lines == 1) crowdedUntil = now + CrowdedFor;
        }
        limit = std::max(slower ? std::max(limit * least / takes, limit / 2) : limit * 3 / 4, smallest);
        adaptAt += 2 * takes / 1000.0; // time for the change to take effect
    } else {
        limit = std::min(limit + (starting ? limit / 2 : limit / 16 + Step / lines), LargestLimit);
    }
    if (limit > smallest) smallSince = now;
    if (lossy || way.trip > least + MoreDelay / 4) starting = false;
    return longer;
}

} // namespace engine
