#include "play/vehicles/VaelPrototypeCargo.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/capsules/flight/VaelDustCanisterFlight.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "rules/places/MoonPlace.h"
#include "services/input/VaelInput.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"

namespace {

// Metres
constexpr float Within = 3.4f;        // how near the rack a capsule must lie to be loaded
constexpr Vec3 Rack{0, 1.3f, -0.95f}; // the middle of its first row
constexpr float Column = 0.43f, Row = 0.43f, Layer = 0.55f;
// Where capsules are set down: metres from the vehicle's middle to the first, and from one to the next
constexpr float Beside = 2, GroundColumn = 0.55f, GroundRow = 0.65f;
// They take the first free place: eight on one side, in two rows along the vehicle, then eight on the other,
// then farther away. The first eight are near enough to the rack to be loaded again.
constexpr int Places = 96, Block = 8;
// How a capsule is knocked aside: metres up, share of the vehicle's velocity, m/s up, and rad/s of spin per
// m/s of the vehicle's speed
constexpr float KnockLift = 0.05f, KnockShare = 1.15f, KnockRise = 1.1f, KnockSpin = 0.8f;
// Metres; the free space that a capsule needs where it is set down
constexpr float ProbeRadius = 0.2f, ProbeLow = 0.24f, ProbeHigh = 0.55f;
// Metres between the places of two capsules, if neither stands on the other
constexpr float Apart = 0.43f;
// Where the place of the capsule is on which another one stands: metres below that one's, give or take
constexpr float Below = 0.6f, BelowWithin = 0.25f;

bool CapsuleNear(const VaelWorld& world, DVec3 place, float metres) {
    std::vector<const VaelDroppedCanister*> found;
    world.capsules.NearbyCapsules(Vec3(place), metres, found);
    return !found.empty();
}

} // namespace

void VaelPrototypeCargo::SetUp(VaelWorld& of, StorageId id, int most) {
    world = of;
    vehicle = id;
    capacity = most;
    world->capsules.Changed.Add(this, &VaelPrototypeCargo::HearChange);
    for (const VaelDroppedCanister& capsule : world->capsules.All()) {
        if (world->capsules.Holder(capsule.id).vehicle == vehicle) HearChange(capsule.id);
    }
}

void VaelPrototypeCargo::OnDestroyed() {
    for (Load& load : loads) {
        if (load.view) load.view->Object().Destroy();
    }
}

void VaelPrototypeCargo::HearChange(CapsuleId id) {
    const VaelDroppedCanister* capsule = world->capsules.Find(id);
    CapsuleHolder holder = world->capsules.Holder(id);
    bool here = capsule && holder.place == CapsuleHolder::Place::Vehicle && holder.vehicle == vehicle;
    auto load = std::ranges::find(loads, id, &Load::id);
    if (here == (load != loads.end())) return;
    if (here) {
        VaelDustCanisterView* view = VaelCanisterStreaming::NewView(*world, id, "Cargo");
        if (view) view->MakeLifeless();
        loads.push_back({id, view});
    } else {
        if (load->view) load->view->Object().Destroy();
        loads.erase(load);
    }
    Arrange();
}

SceneObject& VaelPrototypeCargo::Carrier(Vec3& rack) const {
    rack = Vec3(0);
    if (SceneObject* place = Object().FindDeep("Cargo place")) return *place;
    auto* view = Object().Get<VaelAuthoredVehicleView>();
    if (!view) return Object();
    rack = Rack;
    return view->Body();
}

/// Arranges the capsules in layers of two rows of three. A rack for a single capsule holds it in the middle.
void VaelPrototypeCargo::Arrange() {
    Vec3 rack;
    SceneObject& body = Carrier(rack);
    for (int i = 0; i < Count(); i++) {
        Load& load = loads[size_t(i)];
        const VaelDroppedCanister* capsule = world->capsules.Find(load.id);
        if (!load.view || !capsule) continue;
        Vec3 place = rack + Vec3(capacity == 1 ? 0 : float(i % 3 - 1) * Column, float(i / 6) * Layer,
                                 -float(i / 3 % 2) * Row);
        SceneObject& object = load.view->Object();
        object.SetParent(&body, Keep::WorldPose);
        load.view->Show(*capsule, body.ExactPosition() + DVec3(body.DirectionToWorld(place)),
                        body.Rotation());
        object.SetActive(true);
    }
}

int VaelPrototypeCargo::LoadNearby(PlayerId player) {
    std::vector<const VaelDroppedCanister*> found;
    Vec3 first;
    Vec3 rack = Carrier(first).PointToWorld(first);
    world->capsules.NearbyCapsules(rack, Within, found);
    std::vector<CapsuleId> ids;
    for (const VaelDroppedCanister* capsule : found) ids.push_back(capsule->id);
    int loaded = 0;
    for (CapsuleId id : ids) {
        if (Count() < capacity && world->capsules.LoadCapsule(player, id, vehicle, rack)) loaded++;
    }
    return loaded;
}

bool VaelPrototypeCargo::SetDown(VaelWorld& world, PlayerId player, const SceneObject& vehicle, CapsuleId id,
                                 int& place, float side) {
    MoonPlace here(vehicle.ExactPosition(), vehicle.ForwardAxis());
    while (place < Places) {
        int at = place / (2 * Block) * Block + place % Block;
        float way = place % (2 * Block) < Block ? side : -side;
        place++;
        int column = at / 4 % 4;
        int row = at / 16 * 4 + at % 4;
        Vec3 aside(way * (Beside + float(column) * GroundColumn), 0, -float(row) * GroundRow);
        DVec3 spot = VehicleStand::Soles(world, vehicle, here.Offset(aside));
        DVec3 up(MoonPlace::UpAt(spot));
        // Asks the records, as only the capsules nearest to players are solid.
        if (CapsuleNear(world, spot, Apart)) continue;
        QueryShape room =
            QueryShape::Capsule(spot + up * double(ProbeLow), spot + up * double(ProbeHigh), ProbeRadius);
        // Steep ground would touch the probe, though capsules stand there.
        auto counts = [&](const Collider& thing) { return !world.ground.IsTerrainCollider(thing); };
        if (Overlaps(room, {.layers = 1}, counts) ||
            VehicleStand::WallBetween(spot + up * double(VehicleStand::MiddleOfBody), vehicle))
            continue;
        // Capsules are shown on top of the dust. One below this one has been raised by it already.
        if (CapsuleNear(world, spot - up * double(Below), BelowWithin))
            spot -= up * double(world.dust.VisibleHeight(Vec3(spot)));
        if (world.capsules.PlaceCarriedCapsule(player, id, Vec3(spot), Vec3(up))) return true;
    }
    return false;
}

/// Capsules for which there is no room go back to where they lay.
bool VaelPrototypeCargo::Unload(PlayerId player) {
    std::vector<CapsuleId> ids;
    for (const Load& load : loads) ids.push_back(load.id);
    bool all = true;
    for (int place = 0; CapsuleId id : ids) {
        if (SetDown(*world, player, Object(), id, place, 1)) continue;
        world->capsules.ReleaseCarriedCapsule(player, id);
        all = false;
    }
    return all;
}

Answer VaelPrototypeCargo::Toggle(PlayerId player) {
    if (loads.empty())
        return Answer::Yes(VaelLoc::F("{0} capsules loaded. Drive to move them; {1} unloads.",
                                      LoadNearby(player), VaelInput::Cargo.InWords()));
    if (!world->progress.MayChange())
        return Answer::No(VaelLoc::T("Save unavailable; capsules remain safely reserved."));
    if (Unload(player)) return Answer::Yes(VaelLoc::T("Cargo unloaded beside the vehicle."));
    return Answer::No(VaelLoc::T("Blocked capsules returned to their last safe ground position."));
}

void VaelPrototypeCargo::KnockAside(VaelWorld& world, PlayerId player, CapsuleId id, Vec3 velocity) {
    const VaelDroppedCanister* capsule = world.capsules.Find(id);
    if (!capsule || !world.capsules.CarryCapsule(player, id, capsule->position)) return;
    capsule = world.capsules.Find(id);
    Vec3 up = capsule->up, spin = Cross(up, velocity) * KnockSpin;
    if (!VaelDustCanisterFlight::Throw(world, player, id, DVec3(capsule->position + up * KnockLift),
                                       FromTo(Up, up), velocity * KnockShare + up * KnockRise, spin))
        world.capsules.ReleaseCarriedCapsule(player, id);
}

void VaelPrototypeCargo::Release(PlayerId player) {
    if (world && !loads.empty()) Unload(player);
}
