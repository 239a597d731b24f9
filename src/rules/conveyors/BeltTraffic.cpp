#include "rules/conveyors/BeltTraffic.h"
#include "engine/maths/Scalar.h"

#include <array>
#include <utility>

namespace {

constexpr float EndMargin = 0.001f; // metres; a rider this near to the end of its way is handed on
constexpr float EaseRate = 6;       // per second: the rate at which a rider's `lag` shrinks
constexpr float Motion = 1e-5f;     // metres; a rider that moves less in one step counts as standing still
constexpr float AsideAfter = 10;    // seconds until a rider that blocks a machine's input changes its way
constexpr float TurnAfter = 5;      // seconds that a belt's riders wait longer than another's to go first
constexpr float Follows = 1;        // metres; a rider this near to a machine still has its belt's turn

bool InFront(const BeltTraffic::Rider& a, const BeltTraffic::Rider& b) {
    return a.distance != b.distance ? a.distance > b.distance : a.capsule < b.capsule;
}

} // namespace

void BeltTraffic::Put(const Lane& lane) {
    Lane& now = lanes[lane.way];
    std::vector<Rider> riders = std::move(now.riders);
    bool wasBusy = now.busy;
    now = lane;
    now.riders = std::move(riders);
    now.busy = wasBusy;
    for (Rider& rider : now.riders) rider.distance = std::min(rider.distance, now.length);
}

void BeltTraffic::Drop(BeltWay way) {
    Lane* lane = At(way);
    if (!lane) return;
    for (const Rider& rider : lane->riders) ways.erase(rider.capsule);
    for (auto* list : {&busy, &woken})
        std::erase_if(*list, [&](const Busy& one) { return one.lane == lane; });
    lanes.erase(way);
    if (way.IsBelt()) return;
    turns.erase(way.Machine());
    entering.erase(way.Machine());
}

void BeltTraffic::Wake(Lane& lane) {
    if (lane.busy) return;
    lane.busy = true;
    woken.push_back({lane.way, &lane});
}

// Finding ways and riders

BeltTraffic::Lane* BeltTraffic::At(BeltWay way) {
    auto found = lanes.find(way);
    return found == lanes.end() ? nullptr : &found->second;
}
const BeltTraffic::Lane* BeltTraffic::Find(BeltWay way) const {
    return const_cast<BeltTraffic*>(this)->At(way);
}

BeltWay BeltTraffic::WayOf(CapsuleId capsule) const {
    auto found = ways.find(capsule);
    return found == ways.end() ? BeltWay() : found->second;
}

const BeltTraffic::Rider* BeltTraffic::RiderOf(CapsuleId capsule) const {
    const Lane* lane = Find(WayOf(capsule));
    if (!lane) return nullptr;
    auto rider = std::ranges::find(lane->riders, capsule, &Rider::capsule);
    return rider == lane->riders.end() ? nullptr : &*rider;
}

bool BeltTraffic::EntranceClear(BeltWay way) const {
    const Lane* lane = Find(way);
    return lane && (lane->riders.empty() || lane->riders.back().distance >= Spacing);
}

// Putting capsules onto ways, and taking them off

bool BeltTraffic::Enter(BeltWay way, CapsuleId capsule) {
    if (!EntranceClear(way)) return false;
    BeltWay from = WayOf(capsule);
    Remove(capsule);
    Lane& lane = *At(way);
    lane.riders.push_back({capsule});
    ways[capsule] = way;
    Wake(lane);
    Moved(capsule, from, way);
    return true;
}

void BeltTraffic::Board(BeltWay way, CapsuleId capsule, float distance) {
    BeltWay from = WayOf(capsule);
    Remove(capsule);
    Lane* lane = At(way);
    if (!lane) return;
    Rider rider{.capsule = capsule, .distance = Clamp(distance, 0.0f, lane->length), .moving = false};
    lane->riders.insert(std::ranges::upper_bound(lane->riders, rider, InFront), rider);
    ways[capsule] = way;
    Wake(*lane);
    if (from != way) Moved(capsule, from, way);
}

void BeltTraffic::Remove(CapsuleId capsule) {
    if (Lane* lane = At(WayOf(capsule)))
        std::erase_if(lane->riders, [&](const Rider& rider) { return rider.capsule == capsule; });
    ways.erase(capsule);
}

void BeltTraffic::Correct(BeltWay way, CapsuleId capsule, float distance) {
    if (WayOf(capsule) == way) {
        auto& rider = const_cast<Rider&>(*RiderOf(capsule));
        if (std::abs(distance - rider.distance) < Spacing) {
            rider.lag = distance - rider.distance;
            return;
        }
    }
    Board(way, capsule, distance);
}

// Riding

void BeltTraffic::Step(float seconds, const Feed& feed) {
    if (seconds <= 0) return;
    std::ranges::sort(woken, {}, &Busy::way);
    size_t before = busy.size();
    busy.insert(busy.end(), woken.begin(), woken.end());
    std::ranges::inplace_merge(busy, busy.begin() + long(before), {}, &Busy::way);
    woken.clear();
    for (const Busy& one : busy) {
        if (!one.lane->riders.empty()) Advance(*one.lane, seconds, feed);
    }
    std::erase_if(busy, [](const Busy& one) {
        one.lane->busy = !one.lane->riders.empty();
        return !one.lane->busy;
    });
}

void BeltTraffic::Advance(Lane& lane, float seconds, const Feed& feed) {
    float ease = std::min(EaseRate * seconds, 1.0f), advance = Speed * seconds;
    float limit = lane.way.IsBelt() ? lane.length : MergeLimit(lane);
    for (size_t i = 0; i < lane.riders.size();) {
        Rider& rider = lane.riders[i];
        float made = ease * rider.lag;
        rider.lag -= made;
        float least = rider.distance + std::min(made, 0.0f);
        float wanted = std::max(least, std::min(rider.distance + advance + made, limit));
        wanted = Clamp(wanted, 0.0f, lane.length);
        rider.moving = wanted > rider.distance + Motion;
        rider.stood = rider.moving ? 0 : rider.stood + seconds;
        rider.distance = wanted;
        CapsuleId capsule = rider.capsule;
        // A rider that was handed on has left this list, so the next one is now at `i`.
        if (wanted >= lane.length - EndMargin && HandOff(lane, capsule, feed)) continue;
        limit = wanted - Spacing;
        i++;
    }
    if (!lane.way.IsBelt() && !lane.riders.empty()) StepAside(lane.way, lane.riders.back());
}

/// If a queue reaches back to a machine's input, its last rider blocks the other outputs. If it has stood
/// there for long, it changes to one of these on which nothing rides.
void BeltTraffic::StepAside(BeltWay way, Rider last) {
    if (last.stood < AsideAfter || last.distance >= Spacing) return;
    for (int output = 0; output < BeltWay::Ports; output++) {
        const Lane* other = Find({way.Machine(), way.Input(), output});
        if (other && other->belt && other->riders.empty())
            return Board(other->way, last.capsule, last.distance);
    }
}

bool BeltTraffic::HandOff(const Lane& lane, CapsuleId capsule, const Feed& feed) {
    if (lane.belt) return lane.belt != lane.way.Belt() && Enter(BeltWay(lane.belt), capsule);
    if (lane.machine) return HasTurn(lane) && PassThrough(lane.machine, lane.input, capsule);
    if (!lane.outside || !feed(lane, capsule)) return false;
    Remove(capsule);
    return true;
}

/// Whether the first rider of a belt may enter the machine behind it. Where belts join, one goes on while its
/// riders follow each other closely, until another has waited for long. If each let one rider in at a time,
/// fewer would pass, because they keep their distance inside the machine, too.
bool BeltTraffic::HasTurn(const Lane& belt) {
    BeltWay& turn = entering[belt.machine];
    const Lane* now = Find(turn);
    if (!now || now->machine != belt.machine || now->riders.empty() ||
        now->riders.front().distance < now->length - Follows ||
        now->riders.front().stood + TurnAfter < belt.riders.front().stood)
        turn = belt.way;
    return turn == belt.way;
}

/// Passes a capsule on through a machine. The outputs that lead onto a belt take turns, and one that is full
/// or blocked is skipped.
bool BeltTraffic::PassThrough(StructureId machine, int input, CapsuleId capsule) {
    std::array<const Lane*, BeltWay::Ports> connected;
    int count = 0;
    for (int output = 0; output < BeltWay::Ports; output++) {
        const Lane* route = Find({machine, input, output});
        if (route && route->belt) connected[size_t(count++)] = route;
    }
    auto found = turns.find(machine);
    int turn = found == turns.end() ? 0 : found->second;
    for (int i = 0; i < count; i++) {
        int next = (turn + i) % count;
        const Lane& route = *connected[size_t(next)];
        if (!HasRoom(route) || !PortsClear(route.way) || !Enter(route.way, capsule)) continue;
        turns[machine] = next + 1;
        return true;
    }
    return false;
}

/// Whether one more capsule may enter a way through a machine. If a capsule stands still on that way, there
/// must be room for all of its capsules and the new one to queue.
bool BeltTraffic::HasRoom(const Lane& route) const {
    bool stands = std::ranges::any_of(route.riders, [](const Rider& rider) { return !rider.moving; });
    return !stands || route.length - Spacing * float(route.riders.size()) >= Spacing;
}

/// Whether the entrances of all ways that share a port with this one are clear, since such ways begin or end
/// at the same place.
bool BeltTraffic::PortsClear(BeltWay route) const {
    for (int other = 0; other < BeltWay::Ports; other++) {
        for (BeltWay way : {BeltWay(route.Machine(), route.Input(), other),
                            BeltWay(route.Machine(), other, route.Output())}) {
            if (Find(way) && !EntranceClear(way)) return false;
        }
    }
    return true;
}

/// How far the front rider of a way may go. Where ways join in a machine, the rider that is further along
/// goes first.
float BeltTraffic::MergeLimit(const Lane& route) const {
    float front = route.riders.front().distance, limit = route.length;
    for (int input = 0; input < BeltWay::Ports; input++) {
        const Lane* other =
            input == route.way.Input() ? nullptr : Find({route.way.Machine(), input, route.way.Output()});
        if (!other) continue;
        for (const Rider& rider : other->riders) {
            if (rider.distance > front) limit = std::min(limit, rider.distance - Spacing);
        }
    }
    return std::max(front, limit);
}
