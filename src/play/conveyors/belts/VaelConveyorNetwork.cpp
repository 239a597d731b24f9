#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "play/building/views/VaelBuildReveal.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/Carrier.h"
#include "rules/conveyors/BeltObstacles.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/ground/WorldGround.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Solid = VaelConveyorMesh::Solid;
// A distant belt is drawn as straight pieces: one for each `FarTurn` degrees by which it turns, or fewer if
// that is enough to stay within `FarSag` metres of its course.
constexpr float FarTurn = 15;
constexpr float FarSag = 0.1f;
constexpr float BendOverlap = 0.12f; // metres by which pieces overlap, to close gaps on the outside of bends
constexpr float FarSupports = 120;   // metres within which supports are drawn
constexpr float DetailWithin = 45;   // metres from the player within which belts have all their parts
constexpr double LookEvery = 0.25;   // seconds between searches for nearby belts without a detailed mesh
// Milliseconds per frame for making detailed meshes: one by one as the player comes near, and at once for new
// belts.
constexpr double EachFrame = 1, AtOnce = 10;
constexpr double WhileLoading = 5; // milliseconds per frame for showing the belts of a newly loaded world
constexpr float StandWithin = 16;  // metres from a structure to the belts whose supports may stand on it

/// Carries whoever stands on a belt.
class BeltCarrier final : public Carrier {
    COMPONENT(BeltCarrier, Carrier);
    BeltCarrier(const WorldBelts& belts, BeltId id) : belts(belts), id(id) {}

    Vec3 VelocityAt(Vec3 point) const override { return belts.BeltSurfaceVelocity(id, point); }

private:
    const WorldBelts& belts;
    BeltId id;
};

/// Adds up all degrees by which a course turns, to either side.
float TurnOf(const VaelConveyorPath& course) {
    constexpr int Steps = 12;
    float turn = 0;
    Vec3 before = course.LevelFrame(0).forward;
    for (int i = 1; i <= Steps; i++) {
        Vec3 forward = course.LevelFrame(course.Length() * float(i) / Steps).forward;
        turn += Angle(before, forward);
        before = forward;
    }
    return turn;
}

std::shared_ptr<const StillLook> LookOf(const VaelConveyorKit& kit, const VaelConveyorKit::Piece& piece,
                                        float to = 1e9f) {
    auto look = std::make_shared<StillLook>();
    if (!piece.mesh) return look;
    look->Add(piece.mesh, nullptr, Mat4(1), 0, to);
    for (size_t part = 0; part < look->pieces.size(); part++)
        look->pieces[part].material = kit.materials.at(size_t(piece.materials.at(part)));
    return look;
}

} // namespace

VaelConveyorNetwork::VaelConveyorNetwork()
    : nearby([this](uint64_t id) { return MakeSolid(BeltId(int32_t(id))); }) {}

void VaelConveyorNetwork::OnStart() {
    kit = VaelConveyorKit::Load();
    if (!kit) return;
    belt = LookOf(*kit, kit->farBelt);
    support = LookOf(*kit, kit->farSupport, FarSupports);
    still = SceneObject::Create("Conveyor belts", &Object()).Add<StillThings>();
    WorldBelts& belts = WorldOf(*this)->belts;
    for (const VaelConveyorSnapshot& one : belts.All()) HearChange(nullptr, &one);
    belts.Changed.Add(this, &VaelConveyorNetwork::HearChange);
    WorldOf(*this)->structures.Changed.Add(this, &VaelConveyorNetwork::LengthenSupports);
    nearby.Left.Add([this](uint64_t id) {
        if (detailed.erase(BeltId(int32_t(id))) > 0) ShowFar(BeltId(int32_t(id)));
    });
}

void VaelConveyorNetwork::HearChange(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after) {
    BeltId id = (after ? after : before)->id;
    if (before) {
        SceneObject* view = nearby.Release(uint64_t(id.value));
        if (view && !after && detailed.contains(id))
            VaelBuildReveal::Dissolve(*view);
        else if (view)
            view->Destroy();
        detailed.erase(id);
        still->Remove(uint64_t(id.value));
        all--;
    }
    if (!after) return;
    all++;
    if (WorldOf(*this)->ground.Ready())
        ShowFar(id);
    else
        unseen.push_back(id);
    nearby.Add(uint64_t(id.value), DVec3((after->start + after->end) * 0.5f));
    nextLook = 0;
    if (spent > AtOnce || DistanceTo(id) > DetailWithin) return; // `Update` adds its details later
    ShowDetails(id);
    if (!before && detailed.contains(id) && WorldOf(*this)->ground.Ready())
        VaelBuildReveal::Grow(*ViewOf(id));
}

/// Makes the belts anew whose supports stood on a removed structure.
void VaelConveyorNetwork::LengthenSupports(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    if (after || !WorldOf(*this)->ground.Ready()) return;
    const BuiltPiece gone = WorldOf(*this)->structures.PieceOf(*before);
    WorldBelts& belts = WorldOf(*this)->belts;
    std::vector<BeltId> near;
    belts.BeltsNear(gone.position, StandWithin, near);
    for (BeltId id : near) {
        const VaelConveyorPath& course = *belts.Path(BeltWay(id));
        bool stood =
            std::ranges::any_of(VaelConveyorMesh::SupportDistances(*kit, course.Length()), [&](float at) {
                return std::isfinite(DropOnto(gone, course.Frame(at).position));
            });
        if (stood) HearChange(belts.Find(id), belts.Find(id));
    }
}

float VaelConveyorNetwork::DistanceTo(BeltId id) const {
    const VaelConveyorPath* course = WorldOf(*this)->belts.Path(BeltWay(id));
    return course ? WorldOf(*this)->ground.DistanceFromView(course->Point(course->Length() / 2)) -
                        course->Length() / 2
                  : std::numeric_limits<float>::infinity();
}

std::vector<VaelConveyorNetwork::Support> VaelConveyorNetwork::SupportsOf(BeltId id) const {
    const WorldBelts& belts = WorldOf(*this)->belts;
    const VaelConveyorPath& course = *belts.Path(BeltWay(id));
    VaelConveyorMesh::Ends ends = belts.BeltEnds(*belts.Find(id));
    std::vector<float> places = VaelConveyorMesh::SupportDistances(*kit, course.Length());
    if (!ends.endSupport) places.pop_back();
    std::vector<Support> supports;
    for (size_t i = ends.startSupport ? 0 : 1; i < places.size(); i++) {
        auto pose = course.Frame(places[i]);
        Vec3 up = Normalize(pose.position);
        if (std::optional<float> depth = belts.SupportGround(id, pose.position))
            supports.push_back(
                {pose.position - up * *depth, Look(pose.forward - up * Dot(pose.forward, up), up), *depth});
    }
    return supports;
}

void VaelConveyorNetwork::ShowFar(BeltId id) {
    const VaelConveyorPath* course = WorldOf(*this)->belts.Path(BeltWay(id));
    if (!course || id == hidden) return;
    float turn = TurnOf(*course);
    float arcs = std::sqrt(course->Length() * turn * DegreesToRadians / (8 * FarSag));
    int pieces = std::max(1, int(std::ceil(std::min(turn / FarTurn, arcs))));
    Vec3 from = course->Start();
    for (int i = 1; i <= pieces; i++) {
        float at = course->Length() * float(i) / float(pieces);
        Vec3 to = course->Point(at);
        Vec3 up = course->Frame(at - course->Length() / float(2 * pieces)).up;
        float overlap = pieces > 1 ? BendOverlap : 0;
        still->Add(uint64_t(id.value), belt, DVec3(from), Look(to - from, up),
                   {1, 1, Distance(from, to) + overlap});
        from = to;
    }
    for (const Support& one : SupportsOf(id))
        still->Add(uint64_t(id.value), support, DVec3(one.foot), one.rotation, {1, one.height, 1});
}

SceneObject* VaelConveyorNetwork::MakeSolid(BeltId id) {
    const VaelConveyorPath* course = WorldOf(*this)->belts.Path(BeltWay(id));
    if (!course) return nullptr;
    SceneObject& solid = SceneObject::CreateInactive("Conveyor belt " + std::to_string(id.value), &Object());
    solid.SetPosition(DVec3(course->Point(course->Length() / 2)));
    solid.Add<BeltMark>(id);
    solid.Add<BeltCarrier>(WorldOf(*this)->belts, id);
    auto add = [&](const char* name, Vec3 place, Quat rotation, Vec3 centre, Vec3 size) {
        SceneObject& part = SceneObject::Create(name, &solid);
        part.SetPose(DVec3(place), rotation);
        part.Add<BoxCollider>(centre, size);
    };
    float length = course->Length(), turn = TurnOf(*course);
    int count = turn < 1 ? 1 : int(std::ceil(std::max(length / Solid::PieceLength, turn / Solid::PieceTurn)));
    for (int i = 0; i < count; i++) {
        auto pose = course->Frame(length * (float(i) + 0.5f) / float(count));
        add("Belt collider", pose.position, Look(pose.forward, pose.up), {0, -Solid::Below, 0},
            {Solid::Width, Solid::Height, length / float(count) + 0.02f});
    }
    for (const Support& one : SupportsOf(id))
        add("Support collider", one.foot, one.rotation, {0, one.height / 2, 0},
            {Solid::SupportWidth, one.height, VaelConveyorMesh::SupportDepth(*kit)});
    solid.SetActive(true);
    return &solid;
}

/// Puts the belt's own mesh in the place of the straight pieces.
void VaelConveyorNetwork::ShowDetails(BeltId id) {
    SceneObject* solid = ViewOf(id);
    if (!solid || detailed.contains(id)) return;
    Stopwatch watch;
    WorldBelts& belts = WorldOf(*this)->belts;
    auto made =
        VaelConveyorMesh::Build(*belts.Path(BeltWay(id)), *kit,
                                {.ends = belts.BeltEnds(*belts.Find(id)),
                                 .ground = [&](Vec3 point, Vec3) { return belts.SupportGround(id, point); },
                                 .levels = true,
                                 .origin = solid->Position()});
    auto mesh = std::make_shared<Mesh>(solid->Name(), std::move(made.mesh));
    MeshRenderer& renderer = solid->Add<MeshRenderer>(std::move(mesh), nullptr);
    renderer.materials = std::move(made.materials);
    renderer.SetEnabled(id != hidden);
    detailed[id] = &renderer;
    still->Remove(uint64_t(id.value));
    spent += watch.Milliseconds();
}

void VaelConveyorNetwork::SetHidden(BeltId id, bool on) {
    BeltId before = std::exchange(hidden, on ? id : BeltId());
    for (BeltId one : {before, id}) {
        if (!one || !WorldOf(*this)->belts.Find(one)) continue;
        if (auto found = detailed.find(one); found != detailed.end() && found->second) {
            found->second->SetEnabled(one != hidden);
        } else {
            still->Remove(uint64_t(one.value));
            ShowFar(one);
        }
    }
}

void VaelConveyorNetwork::Update() {
    if (!kit) return;
    for (Stopwatch watch; !unseen.empty() && watch.Milliseconds() < WhileLoading; unseen.pop_back()) {
        if (!still->Has(uint64_t(unseen.back().value)) && !detailed.contains(unseen.back()))
            ShowFar(unseen.back());
    }
    spent = 0;
    visitors.clear();
    ForEachRunning<Body>([&](const Body& body) {
        if (!StructureMark::Of(body.Object())) visitors.push_back(body.Object().ExactPosition());
    });
    for (const Ref<SceneObject>& observer : WorldOf(*this)->ground.Observers()) {
        if (observer) visitors.push_back(observer->ExactPosition());
    }
    nearby.Step(visitors);
    if (Time::Unscaled() >= nextLook) FindPlain();
    for (; !plain.empty() && spent < EachFrame; plain.pop_back()) {
        if (WorldOf(*this)->belts.Find(plain.back())) ShowDetails(plain.back());
    }
}

/// Lists the belts near the player that have no detailed mesh yet, the nearest last.
void VaelConveyorNetwork::FindPlain() {
    nextLook = Time::Unscaled() + LookEvery;
    plain.clear();
    std::vector<std::pair<float, BeltId>> found; // with their distances, which are slow to compute
    std::vector<BeltId> around;
    for (const Ref<SceneObject>& observer : WorldOf(*this)->ground.Observers()) {
        if (!observer || WorldOf(*this)->ground.IsCrewmate(observer)) continue;
        WorldOf(*this)->belts.BeltsNear(observer->Position(), DetailWithin, around);
        for (BeltId id : around) {
            float distance = detailed.contains(id) ? DetailWithin : DistanceTo(id);
            if (distance < DetailWithin) found.emplace_back(distance, id);
        }
    }
    std::ranges::sort(found, std::greater());
    for (auto& [distance, id] : found) plain.push_back(id);
}
