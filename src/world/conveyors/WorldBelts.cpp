#include "world/conveyors/WorldBelts.h"
#include "engine/core/Profiler.h"
#include "rules/conveyors/BeltObstacles.h"
#include "rules/conveyors/MachineSpecs.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/dev/VaelMarkers.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/BeltPlanner.h"
#include "world/crew/SharedRecordsCode.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <array>

namespace {

constexpr int MostBuilt = 8;             // belts that one action can build
constexpr float LargestShift = 1.05f;    // metres by which a machine may move a belt's end
constexpr float LongestHalf = 17;        // metres; no belt is longer than twice this
constexpr float AtTheEnd = 0.01f;        // metres before the end of its way at which a capsule waits there
constexpr float LeastBridge = 1.05f;     // metres; a belt this high above the ground has room for one below
constexpr float SupportClearance = 0.9f; // least metres between a support and the middle of a belt beside it
constexpr float LargestPiece = 24;       // metres; no structure reaches farther from its place

/// Dollars per minute that are waived if a crew lacks them when a machine bends or cuts a belt: the last of
/// its money may have gone into the machine. The amount is small because belts can be taken back for their
/// full price.
constexpr int MayLack = 3;

Vec3 Middle(const VaelConveyorSnapshot& belt) { return (belt.start + belt.end) * 0.5f; }

} // namespace

/// What a player builds, removes or replaces. The host makes the same change to its own records, at its own
/// prices.
struct WorldBelts::Deed {
    static constexpr CrewKind Kind{.number = CrewMessage::BeltDeed, .way = Way::Action, .aMinute = 180};
    BeltId gone;
    std::vector<VaelConveyorSnapshot> built; ///< the new belts; if `gone` is set, they replace it
    bool undone = false;                     ///< the player takes back what they built, for its full price

    std::vector<BeltId> Ids() const {
        std::vector<BeltId> ids;
        if (gone) ids.push_back(gone);
        for (auto& belt : built) ids.push_back(belt.id);
        return ids;
    }
    template <class V> void Visit(V& v) {
        v(gone, undone);
        v.List(built, MostBuilt, "Belt deed");
        v.Check(gone || !built.empty(), "Belt deed");
    }
};

void WorldBelts::Listen() {
    records.Listen([this](auto& record) { Store(record); }, [this](BeltId id) { Drop(id); });
    records.Does<Deed>([this](PlayerId player, auto& deed) { return Do(player, deed); });
    world.structures.Changed.Add(this, &WorldBelts::LookAtStructure);
    riding.Listen();
}

// Belts, their courses, and what is near them

const VaelConveyorPath* WorldBelts::Path(BeltWay way) const {
    auto found = courses.find(way);
    return found == courses.end() ? nullptr : &found->second;
}

BeltId WorldBelts::BeltStartingAt(Vec3 point) const { return starts.First(point, PortTolerance); }
BeltId WorldBelts::BeltEndingAt(Vec3 point) const { return ends.First(point, PortTolerance); }
WorldBelts::MachinePort WorldBelts::PortAt(Vec3 point, bool output) const {
    return (output ? outputs : inputs).First(point, PortTolerance);
}

void WorldBelts::Outfeeds(StructureId structure, std::vector<BeltId>& found) const {
    found.clear();
    auto machine = machines.find(structure);
    if (machine == machines.end()) return;
    const Ports& ports = machine->second;
    for (size_t i = 0; i < ports.points.size(); i++) {
        BeltId belt = ports.outputs[i] ? BeltStartingAt(ports.points[i]) : BeltId();
        if (belt && std::ranges::find(found, belt) == found.end()) found.push_back(belt);
    }
}

BeltWay WorldBelts::WayUnder(Vec3 point, float& distance) const {
    // Several may lie under the point, since all ways through a splitter begin at the same place, and a belt
    // may cross another only a quarter of a metre above it. The nearest one counts, but those that end at an
    // output without a belt come last, since capsules can't get away from there. Where one way ends and the
    // next begins, a capsule waits on the first: the next may be full.
    std::pair first(true, LongestHalf);
    BeltWay under;
    ways.Near(point, LongestHalf, [&](BeltWay way) {
        const VaelConveyorPath& course = courses.at(way);
        float at = 0, reach = course.Length() / 2 + 1;
        if (LengthSquared(course.Point(course.Length() / 2) - point) > reach * reach ||
            !course.Carries(point, at))
            return;
        bool leadsNowhere = !way.IsBelt() && !Traffic().Find(way)->belt;
        float miss = Distance(course.Point(at), point);
        if (at > course.Length() - AtTheEnd) miss -= AtTheEnd;
        std::pair order(leadsNowhere, miss);
        if (order >= first) return;
        first = order;
        under = way;
        distance = at;
    });
    return under;
}

bool WorldBelts::PassesOn(StructureId machine) const {
    auto found = machines.find(machine);
    return found != machines.end() && found->second.passes;
}

void WorldBelts::BeltsNear(Vec3 point, float metres, std::vector<BeltId>& found) const {
    found.clear();
    ways.Near(point, metres + LongestHalf, [&](BeltWay way) {
        if (!way.IsBelt()) return;
        const VaelConveyorPath& course = courses.at(way);
        if (Distance(course.Point(course.Length() / 2), point) <= metres + course.Length() / 2)
            found.push_back(way.Belt());
    });
    std::ranges::sort(found);
}

void WorldBelts::MachinesNear(Vec3 point, float metres, std::vector<StructureId>& found) const {
    found.clear();
    structures.Near(point, metres, [&](StructureId id) {
        if (machines.contains(id)) found.push_back(id);
    });
    std::ranges::sort(found);
}

void WorldBelts::StructuresNear(Vec3 point, float metres, FunctionRef<void(const BuiltPiece&)> found) const {
    structures.Near(point, metres + LargestPiece, [&](StructureId id) {
        const BuiltPiece* piece = world.structures.Base().Find(id);
        if (piece && Distance(piece->position, point) <= metres + ReachOf(*piece)) found(*piece);
    });
}

std::optional<float> WorldBelts::BeltGround(Vec3 point) const {
    float distance = Length(point) - world.ground.MeshGround(Normalize(point));
    if (distance <= 0) return {};
    StructuresNear(point, distance,
                   [&](const BuiltPiece& piece) { distance = std::min(distance, DropOnto(piece, point)); });
    return distance;
}

std::optional<float> WorldBelts::SupportGround(BeltId belt, Vec3 point) const {
    std::optional<float> depth = BeltGround(point);
    if (!depth || *depth < LeastBridge) return depth;
    Vec3 up = Normalize(point);
    std::vector<BeltId> near;
    BeltsNear(point, *depth, near);
    bool stands = std::ranges::none_of(near, [&](BeltId id) {
        const VaelConveyorPath& below = courses.at(BeltWay(id));
        // The place on the lower belt that is nearest to the support's foot, not to the upper belt.
        Vec3 off = point - below.Point(below.Nearest(point - up * *depth));
        float drop = Dot(off, up);
        return id != belt && drop > LeastBridge / 2 && drop < *depth &&
               Length(off - up * drop) < SupportClearance;
    });
    return stands ? depth : std::nullopt;
}

VaelConveyorMesh::Ends WorldBelts::BeltEnds(const VaelConveyorSnapshot& belt) const {
    bool joined = PortAt(belt.start, true).machine || BeltEndingAt(belt.start),
         fed = PortAt(belt.end, false).machine || world.stations.IntakeAt(belt.end, PortTolerance),
         goesOn = bool(BeltStartingAt(belt.end));
    return {.startCoupler = !joined,
            .endCoupler = !fed,
            .startSupport = !joined,
            .endSupport = !fed,
            .startCap = !joined,
            .endCap = !fed && !goesOn};
}

void WorldBelts::Index(const VaelConveyorSnapshot& belt) {
    starts.Add(belt.start, belt.id);
    ends.Add(belt.end, belt.id);
    ways.Add(Middle(belt), BeltWay(belt.id));
    courses.insert_or_assign(BeltWay(belt.id), BeltPath(PlanOf(belt)));
}

void WorldBelts::Unindex(const VaelConveyorSnapshot& belt) {
    riding.Disconnect(BeltWay(belt.id));
    starts.Remove(belt.start, belt.id);
    ends.Remove(belt.end, belt.id);
    ways.Remove(Middle(belt), BeltWay(belt.id));
    courses.erase(BeltWay(belt.id));
}

void WorldBelts::Store(const VaelConveyorSnapshot& belt) {
    std::optional<VaelConveyorSnapshot> before;
    if (const VaelConveyorSnapshot* there = Find(belt.id)) {
        before = *there;
        Unindex(*there);
    }
    records.Put(belt);
    Index(belt);
    riding.Connect(BeltWay(belt.id));
    riding.LookAround(Middle(belt), Distance(belt.start, belt.end) / 2 + 2);
    world.progress.MarkDirty();
    Changed(before ? &*before : nullptr, &belt);
    RefreshAt(std::array{belt.start, belt.end}, belt.id);
}

void WorldBelts::Drop(BeltId id) {
    const VaelConveyorSnapshot* there = Find(id);
    if (!there) return;
    VaelConveyorSnapshot gone = *there;
    // Capsules that stand on the rim don't ride, and so `riding` doesn't know them.
    constexpr float Rim = 0.55f; // metres from the middle of the belt
    const VaelConveyorPath& course = courses.at(BeltWay(id));
    world.capsules.falling.LetFall(Middle(gone), Distance(gone.start, gone.end) / 2 + 2, [&](Vec3 place) {
        return Distance(course.Point(course.Nearest(place)), place) < Rim;
    });
    Unindex(gone);
    records.Remove(id);
    world.progress.MarkDirty();
    Changed(&gone, nullptr);
    RefreshAt(std::array{gone.start, gone.end});
}

/// Updates the belts that start or end where something was built or removed: their course, and what they
/// join.
void WorldBelts::RefreshAt(std::span<const Vec3> points, BeltId but) {
    std::vector<BeltId> joined;
    for (Vec3 point : points) {
        for (auto* map : {&starts, &ends})
            map->Near(point, PortTolerance, [&](BeltId id) {
                if (id != but && std::ranges::find(joined, id) == joined.end()) joined.push_back(id);
            });
    }
    for (BeltId id : joined) {
        courses.insert_or_assign(BeltWay(id), BeltPath(PlanOf(*Find(id))));
        riding.Connect(BeltWay(id));
    }
    for (Vec3 point : points) {
        outputs.Near(point, PortTolerance, [&](MachinePort port) {
            for (int input = 0; input < BeltWay::Ports; input++) {
                BeltWay way(port.machine, input, port.port);
                if (Path(way)) riding.Connect(way);
            }
        });
    }
    for (BeltId id : joined) {
        VaelConveyorSnapshot belt = *Find(id);
        Changed(&belt, &belt);
    }
}

// Machines' ports, and the ways between them

void WorldBelts::LookAtStructure(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    StructureId id = (after ? after : before)->id;
    if (before) structures.Remove(world.structures.PoseOf(*before).position, id);
    if (after) structures.Add(world.structures.PoseOf(*after).position, id);

    Ports now;
    if (after) {
        WorldStructures::Pose pose = world.structures.PoseOf(*after);
        now.place = pose.position;
        now.up = pose.rotation * Up;
        for (const WorldStructures::Port& port : world.structures.PortsOf(*after)) {
            now.points.push_back(port.position);
            now.directions.push_back(port.direction);
            now.outputs.push_back(port.output);
        }
        now.passes = !ProcessorSpec::Of(after->kind);
    }
    auto there = machines.find(id);
    if (there == machines.end() ? now.points.empty() : there->second == now) return;
    std::vector<Vec3> touched = now.points;
    if (there != machines.end()) {
        touched.insert(touched.end(), there->second.points.begin(), there->second.points.end());
        DropWays(id);
    }
    if (!now.points.empty()) {
        machines[id] = std::move(now);
        AddWays(id);
    }
    RefreshAt(touched);
}

void WorldBelts::AddWays(StructureId machine) {
    const Ports& ports = machines.at(machine);
    int count = int(ports.points.size());
    for (int i = 0; i < count; i++)
        (ports.outputs[size_t(i)] ? outputs : inputs).Add(ports.points[size_t(i)], {machine, i});
    if (!ports.passes) return;
    count = std::min(count, BeltWay::Ports);
    for (int from = 0; from < count; from++) {
        for (int to = 0; to < count; to++) {
            auto in = size_t(from), out = size_t(to);
            if (ports.outputs[in] || !ports.outputs[out]) continue;
            BeltWay way(machine, from, to);
            courses.insert_or_assign(way, VaelConveyorPath(ports.points[in], ports.directions[in],
                                                           ports.points[out], ports.directions[out], Vec3(0),
                                                           ports.up, ports.up));
            ways.Add(ports.place, way);
            riding.Connect(way);
        }
    }
}

void WorldBelts::DropWays(StructureId machine) {
    const Ports& ports = machines.at(machine);
    for (size_t i = 0; i < ports.points.size(); i++)
        (ports.outputs[i] ? outputs : inputs).Remove(ports.points[i], {machine, int(i)});
    for (int from = 0; from < BeltWay::Ports; from++) {
        for (int to = 0; to < BeltWay::Ports; to++) {
            BeltWay way(machine, from, to);
            if (!Path(way)) continue;
            riding.Disconnect(way);
            courses.erase(way);
            ways.Remove(ports.place, way);
        }
    }
    machines.erase(machine);
}

// Laying and removing belts

void WorldBelts::BeltPorts(Vec3 near, float radius, std::vector<Port>& found) const {
    BeltPlanner(world).Ports(near, radius, found);
}
VaelConveyorPath WorldBelts::BeltPath(const BeltPlan& plan) const { return BeltPlanner(world).Course(plan); }
WorldBelts::Verdict WorldBelts::CheckBelt(const BeltPlan& plan, Vec3 here) const {
    return BeltPlanner(world).Check(plan, here);
}
std::vector<BeltPlan> WorldBelts::RouteBelt(const BeltPlan& plan, Vec3 here) const {
    return BeltPlanner(world).Route(plan, here);
}

VaelConveyorSnapshot WorldBelts::RecordOf(const BeltPlan& plan, PlayerId owner) const {
    return {.owner = owner,
            .start = plan.start,
            .startDirection = Normalize(plan.startDirection),
            .end = plan.end,
            .endDirection = Normalize(plan.endDirection)};
}

BeltPlan WorldBelts::PlanOf(const VaelConveyorSnapshot& belt) const {
    return {.start = belt.start,
            .startDirection = belt.startDirection,
            .end = belt.end,
            .endDirection = belt.endDirection};
}

Decimal WorldBelts::PriceOf(const VaelConveyorSnapshot& belt) const {
    auto kit = VaelConveyorKit::Load();
    if (!kit) return 0;
    const VaelConveyorPath* course = Path(BeltWay(belt.id));
    return kit->Price(course ? course->Length() : BeltPath(PlanOf(belt)).Length());
}

Answer WorldBelts::Build(PlayerId player, std::span<const BeltPlan> plans, Vec3 here,
                         std::vector<BeltId>* made) {
    if (made) made->clear();
    if (!player || plans.empty() || plans.size() > MostBuilt)
        return Answer::No(VaelLoc::T("Conveyor unavailable."));
    if (Count() + int(plans.size()) > Most) return Answer::No(VaelLoc::T("Too many belts."));
    Decimal price;
    Deed deed;
    for (const BeltPlan& plan : plans) {
        Verdict verdict = CheckBelt(plan, here);
        if (!verdict.answer) return verdict.answer;
        price += verdict.price;
        deed.built.push_back(RecordOf(plan, player));
    }
    if (world.money.Balance() < price) return Answer::No(VaelLoc::T("Not enough money."));
    if (Answer answer = Act(player, deed); !answer) return answer;
    if (made) *made = deed.Ids();
    return Answer::Yes(plans.size() == 1 ? VaelLoc::T("Belt built.")
                                         : std::string_view(VaelLoc::F("{0} belts built.", plans.size())));
}

Answer WorldBelts::Replace(PlayerId player, BeltId belt, std::span<const BeltPlan> pieces,
                           std::vector<BeltId>* made) {
    const VaelConveyorSnapshot* old = Find(belt);
    if (!player || !old || pieces.empty()) return Answer::No(VaelLoc::T("Aim at a belt."));
    Deed deed{.gone = belt};
    for (const BeltPlan& piece : pieces) deed.built.push_back(RecordOf(piece, old->owner));
    if (!MayDo(deed)) return Answer::No(VaelLoc::T("Conveyor unavailable."));
    if (Answer answer = Act(player, deed); !answer) return answer;
    if (made) {
        made->clear();
        for (auto& piece : deed.built) made->push_back(piece.id);
    }
    return Answer::Yes();
}

Decimal WorldBelts::UndoBelts(PlayerId player, std::span<const BeltId> belts) {
    Decimal refund;
    if (!world.progress.MayChange()) return refund;
    for (size_t i = belts.size(); i-- > 0;) {
        const VaelConveyorSnapshot* belt = Find(belts[i]);
        if (!belt || belt->owner != player) continue;
        Decimal price = PriceOf(*belt);
        Deed deed{.gone = belts[i], .undone = true};
        if (Act(player, deed)) refund += price;
    }
    return refund;
}

int WorldBelts::Clear(FunctionRef<bool(const VaelConveyorSnapshot&)> meant) {
    std::vector<BeltId> gone;
    for (auto& belt : All()) {
        if (meant(belt)) gone.push_back(belt.id);
    }
    for (BeltId id : gone) Drop(id);
    return int(gone.size());
}

Answer WorldBelts::MayRemove(BeltId id, Vec3 here) const {
    const VaelConveyorSnapshot* belt = Find(id);
    if (!belt) return Answer::No(VaelLoc::T("Aim at a belt."));
    if (!(Distance(Middle(*belt), here) <= Reach))
        return Answer::No(VaelLoc::T("Move closer to remove this belt."));
    if (!world.progress.MayChange()) return Answer::No(VaelLoc::T("Save unavailable. Removal is paused."));
    return Answer::Yes();
}

Answer WorldBelts::Remove(PlayerId player, BeltId id, Vec3 here) {
    if (!player) return Answer::No(VaelLoc::T("Aim at a belt."));
    if (Answer may = MayRemove(id, here); !may) return may;
    Deed deed{.gone = id};
    Answer answer = Act(player, deed);
    return answer ? Answer::Yes(VaelLoc::T("Belt removed.")) : answer;
}

Decimal WorldBelts::Refund(BeltId id) const {
    const VaelConveyorSnapshot* belt = Find(id);
    return belt ? (PriceOf(*belt) * WorldMoney::RemovalRefundShare).Floor(2) : Decimal();
}

/// Whether a piece may take the place of the old belt. Each of its ends must be at an end of that belt, at a
/// machine's port, or at the other piece. So the belt stays whole if the host has refused the machine that
/// was to cut it.
bool WorldBelts::Continues(const Deed& deed, const VaelConveyorSnapshot& piece) const {
    const VaelConveyorSnapshot& old = *Find(deed.gone);
    auto same = [](Vec3 a, Vec3 b) { return Distance(a, b) < PortTolerance; };
    auto fellow = [&](auto&& meets) { return std::ranges::any_of(deed.built, meets); };
    return (same(piece.start, old.start) || PortAt(piece.start, true).machine ||
            fellow([&](auto& other) { return same(other.end, piece.start); })) &&
           (same(piece.end, old.end) || PortAt(piece.end, false).machine ||
            fellow([&](auto& other) { return same(other.start, piece.end); }));
}

/// Whether a deed's belts may lie as planned. Players and boulders in the way are left to the builder's own
/// computer.
Answer WorldBelts::MayDo(const Deed& deed) const {
    BeltPlanner planner(world);
    const VaelConveyorSnapshot* old = Find(deed.gone);
    if (deed.gone && !old) return Answer::No();
    for (const VaelConveyorSnapshot& belt : deed.built) {
        BeltPlan plan = PlanOf(belt);
        plan.replaces = deed.gone;
        if (planner.Taken(plan)) return Answer::No();
        if (old) {
            auto kit = VaelConveyorKit::Load();
            float length = planner.Course(plan).Length();
            if (!kit || length < kit->minLength || length > kit->maxLength + LargestShift)
                return Answer::No(VaelLoc::T("Conveyor unavailable."));
            if (deed.built.size() > 2 || !Continues(deed, belt) ||
                (Distance(belt.start, old->start) > LargestShift &&
                 Distance(belt.end, old->end) > LargestShift))
                return Answer::No();
        } else if (Answer lies = planner.CheckCourse(plan, planner.Course(plan)); !lies) {
            return lies;
        }
    }
    return Answer::Yes();
}

Answer WorldBelts::Act(PlayerId player, Deed& deed) {
    for (auto& belt : deed.built) belt.id = records.NewId();
    return world.crew.Act(player, deed);
}

Answer WorldBelts::Do(PlayerId player, Deed deed) {
    const VaelConveyorSnapshot* old = Find(deed.gone);
    for (auto& belt : deed.built) belt.owner = old ? old->owner : player;
    Answer unavailable = Answer::No(VaelLoc::T("Conveyor unavailable."));
    if (!MayDo(deed) || Count() + int(deed.built.size()) > Most) return unavailable;
    Decimal price = old ? -PriceOf(*old) : Decimal(); // a replacement costs only its extra length
    for (auto& belt : deed.built) {
        if (Find(belt.id)) return unavailable;
        price += PriceOf(belt);
    }
    if (!world.places.MayReach(player, old ? old->start : deed.built[0].start, WorldPlaces::HandsReach))
        return unavailable;
    if (deed.gone && deed.built.empty()) {
        if (deed.undone && old->owner != player) return unavailable;
        if (Decimal refund = deed.undone ? PriceOf(*old) : Refund(deed.gone); refund > 0)
            world.money.ChargeBuild(player, refund);
    } else if (price > 0) {
        Decimal money = std::max(world.money.Balance(), Decimal());
        if (price > money && !(old && lacked.Take((price - money).ToDouble(), MayLack / 60.0)))
            return unavailable;
        world.money.ChargeBuild(player, -std::min(price, money));
    }
    if (deed.gone && !deed.built.empty()) {
        PutInPlace(deed.gone, deed.built);
    } else {
        Drop(deed.gone);
        for (auto& belt : deed.built) Store(belt);
    }
    world.progress.Save();
    return Answer::Yes();
}

/// Replaces a belt. The capsules on it ride on along the new pieces, and through the machine between them,
/// even if all of these are higher or lower. If it lets none through, those that are in it go on behind it.
void WorldBelts::PutInPlace(BeltId gone, std::span<const VaelConveyorSnapshot> pieces) {
    VaelConveyorPath old = *Path(BeltWay(gone));
    std::vector<BeltTraffic::Rider> riders = riding.Unload(BeltWay(gone));
    Drop(gone);
    for (auto& piece : pieces) Store(piece);

    struct Stretch {
        BeltWay way;
        float from, to; ///< along the old belt
    };
    std::vector<Stretch> stretches;
    for (auto& piece : pieces) {
        float from = old.Nearest(piece.start);
        if (!stretches.empty()) {
            MachinePort in = PortAt(pieces[0].end, false), out = PortAt(piece.start, true);
            BeltWay through(in.machine, in.port, out.port);
            if (in.machine && in.machine == out.machine && Path(through))
                stretches.push_back({through, stretches.back().to, from});
        }
        stretches.push_back({BeltWay(piece.id), from, old.Nearest(piece.end)});
    }
    stretches.front().from = 0;
    stretches.back().to = old.Length();
    for (const BeltTraffic::Rider& rider : riders) {
        auto on = std::find_if(stretches.begin(), stretches.end() - 1,
                               [&](auto& stretch) { return rider.distance <= stretch.to; });
        float share = (rider.distance - on->from) / std::max(on->to - on->from, 0.01f);
        riding.GoOn(on->way, rider.capsule, share * Path(on->way)->Length());
    }
}

// Each frame

void WorldBelts::Step() {
    ProfileScope scope(VaelMarkers::Conveyors);
    riding.Step();
}

// Saves

void WorldBelts::Restore(const VaelLooseDustSnapshot& from) {
    std::vector<VaelConveyorSnapshot> before(All().begin(), All().end());
    for (auto& belt : before) Unindex(belt);
    records.Restore(from.belts, from.nextBeltId);
    for (auto& belt : from.belts) Index(belt);
    for (auto& [way, course] : courses) riding.Connect(way);
    for (auto& belt : before) Changed(&belt, nullptr);
    for (auto& belt : from.belts) Changed(nullptr, &belt);
}

void WorldBelts::Snapshot(VaelLooseDustSnapshot& to) const {
    to.nextBeltId = records.NextId();
    to.Fill(to.belts, All());
}

/// Connects belts to the stations, which didn't exist yet when the belts were restored.
void WorldBelts::SetUp() {
    for (auto& belt : All()) riding.Connect(BeltWay(belt.id));
}

void WorldBelts::BeforeSave() { riding.FollowAll(); }

// For machines, and for whoever stands on a belt

Answer WorldBelts::EmitCargo(BeltId belt, PlayerId owner, VaelCargo cargo, double kilograms) {
    const VaelConveyorPath* course = Path(BeltWay(belt));
    if (!course || !world.crew.IsHost() || !world.progress.MayChange()) return Answer::No();
    if (!Traffic().EntranceClear(BeltWay(belt))) return Answer::No(VaelLoc::T("The belt is full."));
    auto pose = course->Frame(0);
    CapsuleId capsule = world.capsules.MakeCapsule({.owner = owner,
                                                    .kilograms = kilograms,
                                                    .capacity = UnitKilograms(cargo),
                                                    .position = pose.position,
                                                    .up = pose.up,
                                                    .cargo = cargo});
    if (!capsule) return Answer::No(VaelLoc::T("This moon is full of capsules. Deliver some first."));
    riding.Enter(BeltWay(belt), capsule);
    return Answer::Yes();
}

void WorldBelts::MachineCrossings(StructureId machine, std::vector<Vec3>& found) const {
    found.clear();
    for (int way = 0; way < BeltWay::Ports * BeltWay::Ports; way++) {
        BeltWay route(machine, way / BeltWay::Ports, way % BeltWay::Ports);
        const BeltTraffic::Lane* lane = Traffic().Find(route);
        if (!lane) continue;
        for (const BeltTraffic::Rider& rider : lane->riders)
            found.push_back(Path(route)->Point(rider.distance));
    }
}

Vec3 WorldBelts::BeltSurfaceVelocity(BeltId belt, Vec3 point) const {
    const VaelConveyorPath* course = Path(BeltWay(belt));
    return course ? course->Frame(course->Nearest(point)).forward * BeltTraffic::Speed : Vec3(0);
}
