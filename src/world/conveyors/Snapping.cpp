#include "world/conveyors/Snapping.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/BeltPlanner.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

// Lengths are in metres here, unless stated otherwise. To join a belt's end, the machine may be moved this
// far from the aimed point.
constexpr float SnapReach = 3;
constexpr float Hold = 1.5f;      // by which the joint that the preview already has counts as nearer
constexpr float SteepestEnd = 60; // degrees; no machine joins a belt's end that is steeper
constexpr float LargestShift = 1; // by which a belt's end may move up or down to fit
// In metres and degrees. A belt's end that is off by no more than these stays as it is.
constexpr float SmallestShift = 0.05f, SmallestTurn = 0.5f;
// A belt can be cut if it passes within `CutReach` of the aimed point; it is searched in steps of `CutStep`.
constexpr float CutReach = 1.5f, CutStep = 0.2f;
constexpr float JoinsBoth = 0.1f;  // by which a port counts as nearer if the machine then joins two belts
constexpr float FreeBelow = 0.25f; // a machine with more room below it than this stays up on its belt
// For two belts that meet a machine side by side: how far apart they are at least, how far the second one may
// be from where a machine on the ground would meet it, and by how many degrees the machine may turn to join
// both
constexpr float LeastAside = 0.5f, BesideReach = 0.5f, MostTurn = 8;
// A deck less than this above or below a machine's base counts as what carries the machine.
constexpr float DeckAbove = 0.6f, DeckBeneath = 1.6f;
constexpr float Underside = 0.18f; // from a belt's course to its underside, less what may dip into the ground

/// Returns "input A", translated, for a port called "IN_A".
std::string NameOf(const VaelDepotBuildDefinition::BeltPort& port) {
    const std::string& name = port.name;
    if (name.size() < 2 || name[name.size() - 2] != '_')
        return std::string(port.output ? VaelLoc::T("output") : VaelLoc::T("input"));
    std::string_view letter(&name.back(), 1);
    return port.output ? VaelLoc::F("output {0}", letter) : VaelLoc::F("input {0}", letter);
}

Vec3 Level(Vec3 direction, Vec3 up) { return Normalize(ProjectOnPlane(direction, up)); }

} // namespace

Snapping::Snapping(VaelWorld& world) : world(world), belts(world.belts) {}

// Free ends of belts, and where a machine stands

std::optional<Snapping::FreeEnd> Snapping::Free(const VaelConveyorSnapshot& belt, bool end) const {
    FreeEnd free{.belt = belt.id,
                 .end = end,
                 .point = end ? belt.end : belt.start,
                 .direction = end ? belt.endDirection : belt.startDirection};
    free.up = Normalize(free.point);
    free.flow = Level(free.direction, free.up);
    if (free.flow == Vec3(0) || Angle(free.direction, free.flow) > SteepestEnd) return {};
    bool joined = bool(end ? belts.BeltStartingAt(free.point) : belts.BeltEndingAt(free.point)) ||
                  bool(belts.PortAt(free.point, !end).machine) ||
                  (end && world.stations.IntakeAt(free.point, WorldBelts::PortTolerance));
    return joined ? std::nullopt : std::optional(free);
}

/// Turns and moves a machine so that a port lies on a point, and capsules pass it in the direction `flow`, as
/// seen from above.
void Snapping::PutPort(const Definition& machine, const Port& port, Vec3 point, Vec3 flow, Vec3 up,
                       Stand& stand) {
    Vec3 way = Level(port.direction, Up);
    stand.rotation = Look(flow, up) * Inverse(Look(way == Vec3(0) ? Forward : way, Up));
    stand.position = point - stand.rotation * (port.position * machine.scale);
}

Snapping::Stand Snapping::Standing(const Definition& machine, const Port& port, Vec3 point, Vec3 flow) const {
    Vec3 radial = Normalize(point);
    Stand stand{};
    PutPort(machine, port, point, flow, radial, stand);
    float gap = 0;
    if (const BuiltPiece* deck = DeckBelow(stand.position + radial * machine.floorOffset, radial, gap)) {
        stand.support = deck->id;
        stand.gap = gap;
        return stand;
    }
    // The machine leans with the ground, and its port stays where it is.
    BuildingGround ground = world.structures.Ground();
    stand.rotation = ground.Lean({nullptr, stand.position, stand.rotation}, machine.halfFootprint);
    stand.position = point - stand.rotation * (port.position * machine.scale);
    Vec3 up = stand.rotation * Up, base = stand.position + up * machine.floorOffset;
    stand.gap = Dot(base - ground.point(Normalize(base)), up);
    return stand;
}

/// Returns the highest deck that a machine's base could be put down on, or null. `gap` is set to the metres
/// from the base down to it.
const BuiltPiece* Snapping::DeckBelow(Vec3 base, Vec3 up, float& gap) const {
    const BuiltPiece* deck = nullptr;
    gap = DeckBeneath;
    belts.StructuresNear(base, 1, [&](const BuiltPiece& piece) {
        if (!piece.module || !piece.module->Deck()) return;
        Vec3 local = piece.Placed().ToLocal(base);
        if (!piece.module->Contains({local.x, local.z})) return;
        Vec3 top =
            piece.Placed().ToWorld({local.x, piece.module->SurfaceHeight({local.x, local.z}), local.z});
        float drop = Dot(base - top, up);
        if (drop > -DeckAbove && drop < gap) {
            gap = drop;
            deck = &piece;
        }
    });
    return deck;
}

/// Turns a machine so that it also joins the belt that goes on behind it, as after it was cut into a belt and
/// removed. On uneven ground, it would otherwise miss that belt by centimetres. Returns false if there is
/// none.
bool Snapping::FillGap(const Definition& machine, const Port& port, const FreeEnd& belt, Stand& stand) const {
    bool raised = stand.gap > FreeBelow;
    if (!raised && std::abs(stand.gap) > SmallestShift) return false; // both belts would have to move
    Quat turn = raised ? FromTo(stand.rotation * Up, belt.up) * stand.rotation : stand.rotation;
    turn = FromTo(turn * port.direction, belt.direction) * turn;
    for (const Port& other : machine.beltPorts) {
        if (other.output == port.output) continue;
        Vec3 point = belt.point + turn * ((other.position - port.position) * machine.scale);
        BeltId next = belt.end ? belts.BeltStartingAt(point) : belts.BeltEndingAt(point);
        std::optional<FreeEnd> there = next ? Free(*belts.Find(next), !belt.end) : std::nullopt;
        if (!there || Angle(there->direction, turn * other.direction) > SmallestTurn) continue;
        stand.rotation = turn;
        stand.position = belt.point - turn * (port.position * machine.scale);
        stand.gap = 0;
        if (raised) stand.support = {}; // it stands on legs, even above a foundation
        return true;
    }
    return false;
}

/// Returns how many of a machine's ports meet a belt's end.
int Snapping::Met(const Definition& machine, const Stand& stand) const {
    return int(std::ranges::count_if(machine.beltPorts, [&](const Port& port) {
        Vec3 point = stand.position + stand.rotation * (port.position * machine.scale);
        return bool(port.output ? belts.BeltStartingAt(point) : belts.BeltEndingAt(point));
    }));
}

/// Turns a stone press on the ground so that it also joins a second belt beside this one, as before it was
/// removed. On uneven ground, its other input would otherwise miss that belt by centimetres.
void Snapping::MeetBeside(const Definition& machine, const Port& port, const FreeEnd& belt,
                          Stand& stand) const {
    if (machine.floorHeight > 0) return; // a garage stays level
    if (stand.support || std::abs(stand.gap) > FreeBelow) return;
    // A machine that has to come down or up to the ground takes only this belt along.
    int met = std::abs(stand.gap) > SmallestShift ? 1 : Met(machine, stand);
    std::vector<BeltId> near;
    for (const Port& other : machine.beltPorts) {
        Vec3 apart = (other.position - port.position) * machine.scale,
             aside = ProjectOnPlane(apart, port.direction), point = belt.point + stand.rotation * apart;
        if (other.direction != port.direction || Length(aside) < LeastAside) continue;
        belts.BeltsNear(point, BesideReach, near);
        for (BeltId id : near) {
            std::optional<FreeEnd> there = Free(*belts.Find(id), !other.output);
            if (!there || Distance(there->point, point) > BesideReach) continue;
            Vec3 way = ProjectOnPlane(there->point - belt.point, belt.direction);
            Quat turn = Look(belt.direction, way) * Inverse(Look(port.direction, aside));
            Stand turned{.position = belt.point - turn * (port.position * machine.scale), .rotation = turn};
            if (Angle(turn, stand.rotation) < MostTurn &&
                Angle(turn * other.direction, there->direction) < SmallestTurn &&
                Met(machine, turned) > met) {
                stand = turned;
                return;
            }
        }
    }
}

/// Returns the least room below a machine's base, in metres.
float Snapping::Clearance(const Definition& machine, const Stand& stand) const {
    float least = std::numeric_limits<float>::infinity();
    for (int x = -2; x <= 2; x++) {
        for (int z = -2; z <= 2; z++) {
            Vec2 at = machine.halfFootprint * Vec2(x, z) * 0.5f;
            Vec3 base = stand.position + stand.rotation * Vec3(at.x, machine.floorOffset, at.y);
            least = std::min(least, belts.BeltGround(base).value_or(0));
        }
    }
    return least;
}

// At a belt's end

std::optional<Snapping::Snap> Snapping::Find(const Wish& wish) const {
    const Definition* machine = BuildCatalogue::Find(wish.kind);
    if (!machine || machine->module || machine->beltPorts.empty()) return {};

    struct Option {
        FreeEnd belt;
        const Port* port;
        /// Metres from the aimed point to the machine, less `Hold` for the joint that the preview has. The
        /// least wins.
        float score;
    };
    std::vector<Option> options;
    std::vector<BeltId> near;
    float reach = Length(machine->halfFootprint) + SnapReach;
    belts.BeltsNear(wish.aim, reach, near);
    for (BeltId id : near) {
        for (bool end : {false, true}) {
            std::optional<FreeEnd> belt = Free(*belts.Find(id), end);
            if (!belt || Distance(belt->point, wish.aim) > reach) continue;
            for (const Port& port : machine->beltPorts) {
                if (port.output == end) continue;
                Stand stand{};
                PutPort(*machine, port, belt->point, belt->flow, belt->up, stand);
                float score = Length(ProjectOnPlane(wish.aim - stand.position, belt->up));
                if (wish.held && Distance(*wish.held, belt->point) < WorldBelts::PortTolerance) score -= Hold;
                if (FillGap(*machine, port, *belt, stand)) score -= JoinsBoth;
                if (score <= SnapReach) options.push_back({*belt, &port, score});
            }
        }
    }
    if (options.empty()) return CutIn(*machine, wish);

    FreeEnd belt = std::ranges::min_element(options, {}, &Option::score)->belt;
    const Port* nearest = std::ranges::min_element(options, {}, &Option::score)->port;
    std::erase_if(options, [&](const Option& option) {
        return option.belt.belt != belt.belt || option.belt.end != belt.end;
    });
    int first = int(std::ranges::find(options, nearest, &Option::port) - options.begin()),
        count = int(options.size());
    Snap snap = Join(*machine, *options[size_t(FloorMod(first + wish.choice, count))].port, belt);
    snap.machine.kind = wish.kind;
    snap.choices = count;
    return snap;
}

/// Lets a port meet a belt's free end. If the machine then floats or is sunk in by `SmallestShift` to
/// `LargestShift`, it is put on what carries it, and the belt's end moves with the port.
Snapping::Snap Snapping::Join(const Definition& machine, const Port& port, const FreeEnd& belt) const {
    Stand stand = Standing(machine, port, belt.point, belt.flow);
    FillGap(machine, port, belt, stand);
    MeetBeside(machine, port, belt, stand);
    Snap snap{.joint = belt.point};
    Vec3 up = stand.rotation * Up, direction = Normalize(stand.rotation * port.direction);
    std::string name = NameOf(port);
    std::string hint = belt.end ? VaelLoc::F("Snapped: belt end → {0}", name)
                                : VaelLoc::F("Snapped: {0} → belt start", name);
    float gap = std::abs(stand.gap), shift = gap > SmallestShift && gap <= LargestShift ? stand.gap : 0;
    if (shift != 0 || (gap <= LargestShift && Angle(direction, belt.direction) > SmallestTurn)) {
        stand.position -= up * shift;
        if (shift > 0) hint = VaelLoc::F("{0} (belt lowered {1:0.00} m)", hint, gap);
        if (shift < 0) hint = VaelLoc::F("{0} (belt raised {1:0.00} m)", hint, gap);
        const VaelConveyorSnapshot& old = *belts.Find(belt.belt);
        BeltPlan piece{.start = old.start,
                       .startDirection = old.startDirection,
                       .end = old.end,
                       .endDirection = old.endDirection,
                       .replaces = belt.belt};
        (belt.end ? piece.end : piece.start) = belt.point - up * shift;
        (belt.end ? piece.endDirection : piece.startDirection) = direction;
        (belt.end ? piece.endUp : piece.startUp) = up;
        snap.belt = belt.belt;
        snap.pieces = {piece};
    }
    snap.machine = {.support = stand.support,
                    .position = stand.position,
                    .rotation = stand.rotation,
                    .snapped = true,
                    .hint = std::move(hint)};
    return snap;
}

// In a belt's middle

/// Lists all ways from an input of a machine to one of its outputs, the straightest first. After a turn in
/// the machine, the belt must bend twice to reach its old end, and most belts are too short for that.
std::vector<Snapping::Through> Snapping::WaysThrough(const Definition& machine) {
    std::vector<Through> ways;
    for (const Port& in : machine.beltPorts) {
        for (const Port& out : machine.beltPorts) {
            if (!in.output && out.output) ways.push_back({&in, &out});
        }
    }
    std::ranges::stable_sort(ways, std::greater(),
                             [](const Through& way) { return Dot(way.in->direction, way.out->direction); });
    return ways;
}

/// Returns the belt that the player aims at, or none. `at` is set to how many metres along it the aimed point
/// lies.
BeltId Snapping::BeltAt(const Wish& wish, float& at) const {
    std::vector<BeltId> near;
    belts.BeltsNear(wish.aim, CutReach + 1, near);
    BeltId aimed;
    float least = CutReach;
    for (BeltId id : near) {
        if (wish.player && belts.Find(id)->owner != wish.player) continue;
        const VaelConveyorPath& course = *belts.Path(BeltWay(id));
        for (float along = 0; along <= course.Length(); along += CutStep) {
            Vec3 point = course.Point(along);
            float miss = Length(ProjectOnPlane(point - wish.aim, Normalize(point)));
            if (miss < least) {
                least = miss;
                at = along;
                aimed = id;
            }
        }
    }
    return aimed;
}

std::optional<Snapping::Snap> Snapping::CutIn(const Definition& machine, const Wish& wish) const {
    std::shared_ptr<const VaelConveyorKit> kit = VaelConveyorKit::Load();
    std::vector<Through> ways = WaysThrough(machine);
    float at = 0;
    BeltId aimed = kit && !ways.empty() ? BeltAt(wish, at) : BeltId();
    if (!aimed) return {};

    auto [in, out] = ways[size_t(FloorMod(wish.choice, int(ways.size())))];
    const VaelConveyorPath& course = *belts.Path(BeltWay(aimed));
    Vec3 inward = Normalize(in->direction);
    float through = Dot(inward, (out->position - in->position) * machine.scale);
    float last = course.Length() - through - kit->minLength;
    if (last < kit->minLength) return {}; // there is no room for two pieces
    at = Clamp(at + Dot(inward, in->position * machine.scale), kit->minLength, last);
    VaelConveyorPath::Pose pose = course.Frame(at);
    Vec3 radial = Normalize(pose.position), flow = Level(pose.forward, radial);
    if (flow == Vec3(0)) return {};

    Snap snap{.choices = int(ways.size()), .belt = aimed};
    Stand stand = Standing(machine, *in, pose.position, flow);
    if (stand.gap > FreeBelow) {
        Stand upright{};
        PutPort(machine, *in, pose.position, flow, radial, upright);
        snap.raised = Clearance(machine, upright) > FreeBelow;
        if (snap.raised) stand = upright;
    }
    stand.position -= stand.rotation * Up * stand.gap; // the gap is 0 for a machine that stays up
    std::string from = NameOf(*in), to = NameOf(*out);
    snap.machine = {.kind = wish.kind,
                    .support = stand.support,
                    .position = stand.position,
                    .rotation = stand.rotation,
                    .snapped = true,
                    .hint = snap.raised
                                ? VaelLoc::F("Cuts into the belt: {0} → {1} (stays up on the belt)", from, to)
                                : VaelLoc::F("Cuts into the belt: {0} → {1}", from, to)};
    CutBelt(machine, {in, out}, snap);
    return snap;
}

/// Adds the two pieces that replace the belt: one that leads to the machine, and one that leads on from it.
void Snapping::CutBelt(const Definition& machine, const Through& way, Snap& snap) const {
    const PlacedPiece placed = snap.machine.Placed();
    const VaelConveyorSnapshot& old = *belts.Find(snap.belt);
    Vec3 up = snap.machine.rotation * Up;
    snap.joint = placed.ToWorld(way.in->position * machine.scale);
    snap.pieces = {{.start = old.start,
                    .startDirection = old.startDirection,
                    .end = snap.joint,
                    .endDirection = Normalize(snap.machine.rotation * way.in->direction),
                    .endUp = up,
                    .startStructure = belts.PortAt(old.start, true).machine,
                    .startBelt = belts.BeltEndingAt(old.start),
                    .replaces = snap.belt},
                   {.start = placed.ToWorld(way.out->position * machine.scale),
                    .startDirection = Normalize(snap.machine.rotation * way.out->direction),
                    .end = old.end,
                    .endDirection = old.endDirection,
                    .startUp = up,
                    .endStructure = belts.PortAt(old.end, false).machine,
                    .endBelt = belts.BeltStartingAt(old.end),
                    .endAtStation = world.stations.IntakeAt(old.end, WorldBelts::PortTolerance) != nullptr,
                    .replaces = snap.belt}};
}

// Building the machine

bool Snapping::Touches(const Snap& snap, BeltId belt) const {
    const VaelConveyorSnapshot* laid = belts.Find(belt);
    if (!laid || belt == snap.belt) return true;
    const Definition& machine = *BuildCatalogue::Find(snap.machine.kind);
    return std::ranges::any_of(machine.beltPorts, [&](const Port& port) {
        Vec3 at = snap.machine.Placed().ToWorld(port.position * machine.scale);
        return Distance(at, port.output ? laid->start : laid->end) < WorldBelts::PortTolerance;
    });
}

Answer Snapping::Check(const Snap& snap) const {
    if (!snap.belt) return Answer::Yes();
    std::shared_ptr<const VaelConveyorKit> kit = VaelConveyorKit::Load();
    bool cuts = snap.pieces.size() > 1;
    if (!kit || !belts.Find(snap.belt))
        return Answer::No(cuts ? VaelLoc::T("The belt it cuts into is gone")
                               : VaelLoc::T("The belt it snapped to is gone"));
    if (cuts) {
        if (belts.Count() >= WorldBelts::Most) return Answer::No(VaelLoc::T("Too many belts"));
        for (const BeltPlan& piece : snap.pieces) {
            BeltPlanner planner(world);
            VaelConveyorPath course = belts.BeltPath(piece);
            Answer lies = planner.CheckCourse(piece, course);
            if (lies) lies = planner.CheckThings(course);
            if (lies) continue;
            std::string why = VaelLoc::Lower(lies.Text());
            if (why.ends_with('.')) why.pop_back();
            if (why.ends_with("。")) why.resize(why.size() - std::string_view("。").size());
            return Answer::No(VaelLoc::F("It can't cut in here: {0}", why));
        }
        return Answer::Yes();
    }
    VaelConveyorPath course = belts.BeltPath(snap.pieces[0]);
    VaelConveyorPath::Bends bends = course.Shape();
    if (bends.steepest > kit->maxSlope || bends.tightest < kit->minRadius)
        return Answer::No(VaelLoc::T("The belt can't bend to meet its port here"));
    for (float at = 0; at <= course.Length(); at += 0.25f) {
        VaelConveyorPath::Pose pose = course.Frame(at);
        if (!belts.BeltGround(pose.position - pose.up * Underside))
            return Answer::No(VaelLoc::T("The belt would dip into the ground to meet its port"));
    }
    return Answer::Yes();
}

Answer Snapping::Build(PlayerId player, const Snap& snap, Vec3 here, StructureId* made) {
    if (Answer may = Check(snap); !may) return may;
    Answer built = world.structures.Build(player, snap.machine, here, made);
    if (built && snap.belt) {
        if (Answer joined = world.belts.Replace(player, snap.belt, snap.pieces); !joined) return joined;
    }
    return built;
}
