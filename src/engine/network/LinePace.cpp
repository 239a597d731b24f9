#include "engine/network/LinePace.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

constexpr size_t SlowestRate = 30'000;     // bytes a second of all lines together, whatever happens
constexpr size_t LargestLimit = 512 << 10; // the packet library's window
constexpr size_t Step = 1200;              // by which the limit grows at least: a datagram
constexpr double CrowdedFor = 10;          // seconds in which only losses count: others fill the way
constexpr double SmallFor = 3;             // seconds: by then all other lines also send less
constexpr int QuickestOf = 6;              // frames, or up to twice as many …
constexpr double QuickestFor = 0.09;       // seconds: … and as long, since the peer's frames may be slow
constexpr double ShortestPause = 0.016;    // seconds: quick frames would fill the way before it shows
constexpr uint32_t MoreDelay = 40;         // milliseconds
constexpr uint32_t LongestWay = 1000;      // milliseconds: it seems longer after a machine stood still

} // namespace

bool LinePace::Look(uint32_t trip, double now) {
    // Frames and a shaky way hold up some answers, a full router all of them: the quickest counts.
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
    // Twice in a row: a single answer that is lost looks like many packets.
    bool lossy = std::exchange(losing, way.again > 1 + way.sent / 5) && losing;
    adaptAt = now + std::max(takes / 1000.0, ShortestPause);
    if (slower || lossy) {
        // So little can't be the cause. Other lines may be, until they also send less.
        bool alone = lines == 1 || (smallest >= Step && now - smallSince > SmallFor);
        if (slower && limit <= smallest && alone) {
            longer = least = takes;
            if (lines == 1) crowdedUntil = now + CrowdedFor;
        }
        limit = std::max(slower ? std::max(limit * least / takes, limit / 2) : limit * 3 / 4, smallest);
        adaptAt += 2 * takes / 1000.0; // until it shows
    } else {
        limit = std::min(limit + (starting ? limit / 2 : limit / 16 + Step / lines), LargestLimit);
    }
    if (limit > smallest) smallSince = now;
    if (lossy || way.trip > least + MoreDelay / 4) starting = false;
    return longer;
}

} // namespace engine
