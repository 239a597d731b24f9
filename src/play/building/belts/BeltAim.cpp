#include "play/building/belts/BeltAim.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr float LanePitch = 1.04f; // metres between the middles of two belts side by side
constexpr float DeckStep = LanePitch / 2;

// Ports
constexpr float Nearest = 0.3f, Farthest = 30; // metres from the player's eyes
// By how many metres the player's aim may miss a port that is 3 m away, and one that is 20 m away.
constexpr float LooseNear = 0.55f, LooseFar = 1.2f;
// The port that was found last may be missed by this many times as much.
constexpr float HoldsOn = 1.6f;
constexpr float Same = 0.05f; // metres; points closer than this are the same port

// Lanes
// A new end moves into the lane beside a belt if it is less than `FindsLane` metres from the lane's middle.
// It then stays in the lane up to `KeepsLane` metres.
constexpr float FindsLane = 0.45f, KeepsLane = 0.6f;
// A new end lines up with the end of the belt beside it if they are this close, in metres.
constexpr float LaneEnd = 0.8f;
constexpr float FindsParallel = 0.966f, KeepsParallel = 0.94f;

Vec3 Level(Vec3 direction, Vec3 up) { return Normalize(ProjectOnPlane(direction, up)); }
float ToGrid(float metres) { return RoundHalfEven(metres / DeckStep) * DeckStep; }

Vec3 ToGrid(Vec3 point, const BeltAim::Deck& deck) {
    Vec3 local = Inverse(deck.rotation) * (point - deck.centre);
    return deck.centre + deck.rotation * Vec3(ToGrid(local.x), local.y, ToGrid(local.z));
}

/// Turns a direction to the nearest one that belts prefer on a deck, if that is within `Reach`.
Vec3 KeepToDeck(Vec3 direction, Vec3 forward, Vec3 up, float step) {
    constexpr float Reach = 20; // degrees
    direction = Level(direction, up);
    forward = Level(forward, up);
    float turn = SignedAngle(forward, direction, up), whole = RoundHalfEven(turn / step) * step;
    return std::abs(turn - whole) <= Reach ? AxisTurn(up, whole) * forward : direction;
}

} // namespace

BeltAim::BeltAim(const VaelConveyorKit& kit, VaelConveyorMesh::GroundProbe ground)
    : height(kit.deckHeight), kit(kit), ground(std::move(ground)) {}

bool BeltAim::Compatible(const Port& port) const {
    if (port.occupied) return false;
    if (!first) return true;
    if (Distance(port.position, first->position) < 0.1f || (port.belt && port.belt == first->belt))
        return false;
    return port.output == reversed;
}

std::optional<BeltAnchor> BeltAim::Find(const Look& look) {
    std::optional<BeltAnchor> found;
    Shape before = std::exchange(shape, Shape::Any);
    if (const Port* port = FindPort(look)) {
        found = {.position = port->position,
                 .direction = port->direction,
                 .port = true,
                 .output = port->output,
                 .structure = port->structure,
                 .belt = port->belt,
                 .station = port->station,
                 .label = port->label};
    } else if (look.point) {
        found = first ? FarEnd(look, before) : Start(look);
    }
    held = found && (found->port || found->lane) ? found : std::nullopt;
    return found;
}

const BeltAim::Port* BeltAim::FindPort(const Look& look) const {
    const Port* found = nullptr;
    float least = std::numeric_limits<float>::infinity(), farthest = Farthest;
    bool machine =
        look.structure && std::ranges::find(look.ports, look.structure, &Port::structure) != look.ports.end();
    if (machine) farthest = Distance(look.eye, *look.point); // the machine hides the ports behind it
    for (const Port& port : look.ports) {
        if (!Compatible(port)) continue;
        bool own =
            (port.structure && port.structure == look.structure) || (port.belt && port.belt == look.belt);
        float along = Dot(port.position - look.eye, look.way);
        if (along < Nearest || along > (own ? Farthest : farthest)) continue;
        float miss = Distance(port.position, look.eye + look.way * along);
        if (look.point) { // the player may also aim at the ground below a port, or at its machine or belt
            Vec3 up = Normalize(port.position), from = port.position - *look.point;
            float above = Dot(from, up);
            if (above > -0.3f && above < 3) miss = std::min(miss, Length(ProjectOnPlane(from, up)));
            if (own) miss = std::min(miss, Length(from) / 2);
        }
        float loose = Lerp(LooseNear, LooseFar, (along - 3) / 17);
        if (held && held->port && Distance(held->position, port.position) < Same) loose *= HoldsOn;
        if (miss < loose && miss < least) {
            least = miss;
            found = &port;
        }
    }
    return found;
}

std::optional<BeltAnchor> BeltAim::Start(const Look& look) {
    Vec3 up = Normalize(*look.point), ahead = Level(look.way, up);
    if (ahead == Vec3(0)) return {}; // the player looks straight up or down
    BeltAnchor start{.position = *look.point + up * height, .direction = ahead};
    if (Beside(start, look, 1)) {
        if (laneTurned) start.direction = -start.direction;
        return start;
    }
    if (look.deck) {
        start.deckStep = look.deck->step;
        start.deckForward = look.deck->rotation * Forward;
        start.position = ToGrid(start.position, *look.deck);
        start.direction =
            KeepToDeck(ahead, start.deckForward, look.deck->rotation * engine::Up, start.deckStep);
        shape = Shape::DeckGrid;
    }
    start.direction = AxisTurn(up, yaw) * start.direction;
    start.fixed = yaw != 0;
    return start;
}

std::optional<BeltAnchor> BeltAim::FarEnd(const Look& look, Shape before) {
    const BeltAnchor& from = *first;
    Vec3 up = Normalize(from.position), offset = ProjectOnPlane(*look.point - from.position, up);
    float deckStep = from.deckStep;
    Vec3 deckForward = from.deckForward;
    if (deckStep == 0 && look.deck) {
        deckStep = look.deck->step;
        deckForward = look.deck->rotation * Forward;
    }

    Vec3 outward = Level(reversed ? -from.direction : from.direction, up), away;
    if ((from.port || from.fixed) && outward != Vec3(0)) {
        Bend bend = Shaped(offset, outward, up, deckStep > 0, before);
        offset = bend.offset;
        away = bend.away;
        shape = bend.shape;
    } else {
        if (Length(offset) < 0.01f) return {};
        away = AxisTurn(up, yaw) * Normalize(offset);
        if (deckStep > 0 && yaw == 0) {
            away = KeepToDeck(offset, deckForward, up, deckStep);
            offset = away * std::max(LanePitch, ToGrid(Dot(offset, away)));
            shape = Shape::Straight;
        }
        outward = away;
    }

    BeltAnchor end{.position = Raised(from.position + offset, outward, *look.point), .fixed = true};
    end.direction = reversed ? -Sloped(end.position, away) : Sloped(end.position, away);
    end.deckStep = deckStep;
    end.deckForward = deckForward;
    Beside(end, look, 0.3f);
    return end;
}

/// Chooses the belt's shape: straight on, a quarter turn, back beside itself, or an arc to where the player
/// aims.
BeltAim::Bend BeltAim::Shaped(Vec3 offset, Vec3 outward, Vec3 up, bool onDeck, Shape before) const {
    Vec3 side = Cross(up, outward);
    float ahead = Dot(offset, outward), aside = Dot(offset, side), gap = std::abs(aside);
    float hand = aside < 0 ? -1.0f : 1.0f;
    auto place = [&](float x, float y) { return outward * x + side * y; };
    auto whole = [&](float metres) { return onDeck ? std::max(LanePitch, ToGrid(metres)) : metres; };
    auto loose = [&](Shape same) { return before == same ? 1.4f : 1.0f; };

    if (yaw != 0) {
        Vec3 way = Normalize(offset);
        return {offset, AxisTurn(up, yaw) * (way == Vec3(0) ? outward : way), Shape::Any};
    }
    if (ahead > 0.5f && gap <= loose(Shape::Straight) * std::max(0.35f, 0.12f * ahead))
        return {place(whole(ahead), 0), outward, Shape::Straight};
    if (ahead > 0.6f && gap > 0.6f &&
        std::abs(ahead - gap) <= loose(Shape::QuarterTurn) * std::max(0.5f, 0.22f * std::max(ahead, gap))) {
        float radius = whole((ahead + gap) / 2);
        return {place(radius, radius * hand), side * hand, Shape::QuarterTurn};
    }
    if (std::abs(ahead) < (before == Shape::UTurn ? 0.975f : 0.75f) && gap >= 0.8f && gap <= 8.5f) {
        float lanes = std::max(1.0f, RoundHalfEven(gap / LanePitch));
        return {place(0, lanes * LanePitch * hand), -outward, Shape::UTurn};
    }
    // An arc that leaves along `outward` turns by twice the angle between that and the line to the other end.
    float turn = ahead > 0 ? 2 * std::atan2(aside, ahead) * RadiansToDegrees : 90 * hand;
    turn = Clamp(turn, -90.0f, 90.0f);
    float even = RoundHalfEven(turn / 45) * 45;
    return {offset, AxisTurn(up, std::abs(turn - even) < 8 ? even : turn) * outward, Shape::Any};
}

/// Sets the second end's height: about as far above its floor as the first end is above its own, or level
/// with the first end after a U-turn. The player's `rise` is added.
Vec3 BeltAim::Raised(Vec3 end, Vec3 outward, Vec3 seen) const {
    Vec3 from = first->position, up = Normalize(end);
    float level = Length(from) + rise;
    float clearance = ground(from + outward * 0.6f, -Normalize(from)).value_or(kit.deckHeight);
    // The first search begins low enough to stay below a room's ceiling. On a steep slope that may be inside
    // the ground, so the second one begins higher.
    float floor = level - kit.deckHeight;
    for (float above : {2.0f, 10.0f}) {
        float top = std::max(level, Length(seen) + clearance + rise) + above;
        std::optional<float> drop = ground(up * top, -up);
        if (!drop) continue;
        floor = top - *drop;
        break;
    }
    float wanted = shape == Shape::UTurn ? level - floor : clearance + rise;
    return up * (floor + Clamp(wanted, kit.minHeight, kit.maxHeight));
}

/// Tilts the second end's direction, so that it rises or falls with the belt.
Vec3 BeltAim::Sloped(Vec3 end, Vec3 away) const {
    Vec3 up = Normalize(end);
    away = Level(away, up);
    float run = Length(ProjectOnPlane(end - first->position, up));
    if (run <= 0.3f || shape == Shape::UTurn) return away;
    float steepest = (kit.maxSlope - 3) * DegreesToRadians;
    float pitch = Clamp(std::atan2(Length(end) - Length(first->position), run), -steepest, steepest);
    return Normalize(away * std::cos(pitch) + up * std::sin(pitch));
}

/// Moves an end beside an existing belt, if one is near enough and, for a second end, parallel. Returns
/// whether it did.
bool BeltAim::Beside(BeltAnchor& end, const Look& look, float vertical) const {
    bool keeps = held && held->lane;
    float best = keeps ? KeepsLane : FindsLane;
    std::optional<BeltAnchor> found;
    for (const Lane& lane : look.lanes) {
        if (first && lane.belt == first->belt) continue;
        const VaelConveyorPath& course = *lane.course;
        float length = course.Length();
        if (Distance(end.position, (course.Start() + course.End()) * 0.5f) > length / 2 + LanePitch + 2)
            continue;
        float along = course.Nearest(end.position);
        VaelConveyorPath::Pose pose = course.Frame(along);
        Vec3 from = end.position - pose.position;
        float aside = Dot(from, pose.right), miss = std::abs(std::abs(aside) - LanePitch);
        if (miss >= best || std::abs(Dot(from, pose.up)) > vertical ||
            std::abs(Dot(from, pose.forward)) > LaneEnd)
            continue;
        along = along < LaneEnd ? 0 : length - along < LaneEnd ? length : Clamp(ToGrid(along), 0.0f, length);
        pose = course.Frame(along);
        Vec3 flow = pose.forward;
        if (first) {
            float parallel = Dot(flow, end.direction);
            if (std::abs(parallel) <= (keeps ? KeepsParallel : FindsParallel)) continue;
            if (parallel < 0) flow = -flow;
        }
        best = miss;
        found = end;
        found->position = pose.position + pose.right * std::copysign(LanePitch, aside);
        found->direction = flow;
        found->fixed = found->lane = true;
    }
    if (found) end = *found;
    return found.has_value();
}
