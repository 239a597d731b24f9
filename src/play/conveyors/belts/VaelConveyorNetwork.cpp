#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "play/player/walker/Carrier.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/ground/WorldGround.h"

#include <cmath>

namespace {

constexpr float Width = 0.94f, Height = 0.22f, Below = 0.09f; // metres: of its solid, and its middle
constexpr float PieceLength = 1.5f, PieceTurn = 20;           // of the solids of a bend; degrees
constexpr float FarTurn = 15;                                 // degrees between straight pieces from afar
constexpr float BendOverlap = 0.12f;                          // metres: closes the gaps on their outer side
constexpr float FarSupports = 120;                            // metres within which legs are seen

/// Carries who stands on a belt.
class BeltCarrier final : public Carrier {
    COMPONENT(BeltCarrier, Carrier);
    BeltCarrier(const WorldBelts& belts, BeltId id) : belts(belts), id(id) {}

    Vec3 VelocityAt(Vec3 point) const override { return belts.BeltSurfaceVelocity(id, point); }

private:
    const WorldBelts& belts;
    BeltId id;
};

/// All degrees by which a course turns, also to and fro.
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
    for (size_t part = 0; part < piece.materials.size(); part++) {
        look->Add(piece.mesh, kit.materials.at(size_t(piece.materials[part])), Mat4(1), 0, to);
        look->pieces.back().part = int(part);
    }
    return look;
}

} // namespace

VaelConveyorNetwork::VaelConveyorNetwork()
    : nearby([this](uint64_t id) { return MakeView(BeltId(int32_t(id))); }) {}

VaelWorld& VaelConveyorNetwork::World() const { return *Object().Get<VaelWorld>(); }

void VaelConveyorNetwork::OnStart() {
    kit = VaelConveyorKit::Load();
    if (!kit) return;
    belt = LookOf(*kit, kit->farBelt), support = LookOf(*kit, kit->farSupport, FarSupports);
    still = SceneObject::Create("Conveyor belts", &Object()).Add<StillThings>();
    WorldBelts& belts = World().belts;
    for (const VaelConveyorSnapshot& one : belts.All()) Look(nullptr, &one);
    belts.Changed.Add(this, &VaelConveyorNetwork::Look);
}

void VaelConveyorNetwork::Look(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after) {
    BeltId id = (after ? after : before)->id;
    if (before) {
        nearby.Remove(uint64_t(id.value));
        views.erase(id);
        still->Remove(uint64_t(id.value));
        all--;
    }
    if (!after) return;
    all++;
    ShowFar(id);
    nearby.Add(uint64_t(id.value), DVec3((after->start + after->end) * 0.5f));
}

void VaelConveyorNetwork::ShowFar(BeltId id) {
    const VaelConveyorPath* course = World().belts.Path(BeltWay(id));
    if (!course || id == hidden) return;
    int pieces = std::max(1, int(std::ceil(TurnOf(*course) / FarTurn)));
    Vec3 from = course->Start();
    for (int i = 1; i <= pieces; i++) {
        float at = course->Length() * float(i) / float(pieces);
        Vec3 to = course->Point(at);
        Vec3 up = course->Frame(at - course->Length() / float(2 * pieces)).up;
        float overlap = pieces > 1 ? BendOverlap : 0;
        still->Add(uint64_t(id.value), belt, DVec3(from), ::Look(to - from, up),
                   {1, 1, Distance(from, to) + overlap});
        from = to;
    }
    VaelConveyorMesh::Ends ends = World().belts.ConveyorEnds(*World().belts.Find(id));
    std::vector<float> supports = VaelConveyorMesh::SupportDistances(*kit, course->Length());
    if (!ends.endSupport) supports.pop_back();
    for (size_t i = ends.startSupport ? 0 : 1; i < supports.size(); i++) {
        auto pose = course->Frame(supports[i]);
        Vec3 up = Normalize(pose.position);
        std::optional<float> depth = World().belts.ConveyorGround(pose.position);
        if (depth)
            still->Add(uint64_t(id.value), support, DVec3(pose.position - up * *depth),
                       ::Look(pose.forward - up * Dot(pose.forward, up), up), {1, *depth, 1});
    }
}

SceneObject* VaelConveyorNetwork::MakeView(BeltId id) {
    WorldBelts& belts = World().belts;
    const VaelConveyorSnapshot* record = belts.Find(id);
    const VaelConveyorPath* course = belts.Path(BeltWay(id));
    if (!record || !course) return nullptr;
    Vec3 origin = course->Point(course->Length() / 2);
    auto made =
        VaelConveyorMesh::Build(*course, *kit,
                                {.ends = belts.ConveyorEnds(*record),
                                 .ground = [&](Vec3 point, Vec3) { return belts.ConveyorGround(point); },
                                 .origin = origin});

    std::string name = "Conveyor belt " + std::to_string(id.value);
    SceneObject& view = SceneObject::CreateInactive(name, &Object());
    view.SetPosition(DVec3(origin));
    MeshRenderer& renderer =
        view.Add<MeshRenderer>(std::make_shared<Mesh>(name, std::move(made.mesh)), nullptr);
    renderer.materials = std::move(made.materials);
    renderer.SetEnabled(id != hidden);
    view.Add<BeltMark>(id);
    view.Add<BeltCarrier>(belts, id);
    AddColliders(view, *course);
    for (const VaelConveyorMesh::SupportBox& box : made.supports) {
        SceneObject& solid = SceneObject::Create("Support collider", &view);
        solid.SetPose(DVec3(origin + box.centre), box.rotation);
        solid.Add<BoxCollider>(Vec3(0), box.size);
    }
    view.SetActive(true);
    still->Remove(uint64_t(id.value));
    views[id] = &view;
    return &view;
}

void VaelConveyorNetwork::AddColliders(SceneObject& view, const VaelConveyorPath& course) const {
    float length = course.Length(), turn = TurnOf(course);
    int count = turn < 1 ? 1 : int(std::ceil(std::max(length / PieceLength, turn / PieceTurn)));
    for (int i = 0; i < count; i++) {
        auto pose = course.Frame(length * (float(i) + 0.5f) / float(count));
        SceneObject& solid = SceneObject::Create("Belt collider", &view);
        solid.SetPose(DVec3(pose.position), ::Look(pose.forward, pose.up));
        solid.Add<BoxCollider>(Vec3(0, -Below, 0), Vec3(Width, Height, length / float(count) + 0.02f));
    }
}

void VaelConveyorNetwork::SetHidden(BeltId id, bool on) {
    BeltId before = std::exchange(hidden, on ? id : BeltId());
    for (BeltId one : {before, id}) {
        if (!one || !World().belts.Find(one)) continue;
        if (SceneObject* view = ViewOf(one)) {
            view->Get<MeshRenderer>()->SetEnabled(one != hidden);
        } else {
            still->Remove(uint64_t(one.value));
            ShowFar(one);
        }
    }
}

void VaelConveyorNetwork::Update() {
    if (!kit) return;
    std::vector<DVec3> places;
    ForEachRunning<Body>([&](const Body& body) {
        if (!StructureMark::Of(body.Object())) places.push_back(body.ExactPosition());
    });
    for (const Ref<SceneObject>& observer : World().ground.Observers()) {
        if (observer) places.push_back(observer->ExactPosition());
    }
    nearby.Step(places);
    std::erase_if(views, [&](auto& view) {
        if (view.second) return false;
        ShowFar(view.first);
        return true;
    });
}
