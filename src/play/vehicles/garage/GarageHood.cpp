#include "play/vehicles/garage/GarageHood.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "play/vehicles/view/VaelVehicleAudio.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <cmath>

namespace {

constexpr double LookEvery = 0.5;
constexpr Vec3 PadHalf(2.5f, 2.5f, 4.5f);
constexpr float StandsBelow = 0.75f; // m/s; a slower vehicle counts as standing
// How fast the hood moves (m/s), and the level of dust shown in the silo (shares of a full silo per second)
constexpr float HoodSpeed = 1.2f, FillSpeed = 0.25f;
// Metres. The hood stops `Clearance` above a vehicle, and counts as down when it is within `Arrived` of that.
constexpr float Clearance = 0.05f, Arrived = 0.03f;
// The hood stops above the highest part of a vehicle that lies within this many metres of the hood's middle.
// Parts farther out only count if there is none.
constexpr float Inner = 0.35f;
// Metres of room for the driver, to each side of the middle of their body and above it
constexpr float DriverReach = 1.0f, DriverHead = 1.35f;
// The lowest level shown unless the silo is empty, as a share of a full silo
constexpr float LeastFill = 0.07f;
constexpr float RestGlow = 0.25f;

/// Where rays are sent down from the hood to measure a vehicle's height: metres to the side and ahead.
constexpr Vec2 Rays[] = {{0, 0},          {0.3f, 0},       {-0.3f, 0}, {0, 0.3f},      {0, -0.3f},
                         {0.55f, 0},      {-0.55f, 0},     {0, 0.55f}, {0, -0.55f},    {0.8f, 0},
                         {-0.8f, 0},      {0, 0.8f},       {0, -0.8f}, {0.55f, 0.55f}, {-0.55f, 0.55f},
                         {0.55f, -0.55f}, {-0.55f, -0.55f}};

} // namespace

void GarageHood::SetUp() {
    hoodRest = garage.collectorHood->LocalPosition();
    dustRest = garage.siloDust->LocalPosition();
    bellowsScale = garage.collectorBellows->LocalScale();
}

void GarageHood::Glow(Renderer* renderer, int slot, float glow, float& shown) {
    if (!renderer || slot < 0 || std::abs(glow - shown) < 0.004f) return;
    shown = glow;
    const Material* material = renderer->MaterialOf(size_t(slot));
    Colour light = material ? material->GetColour("_EmissionColor") : Colour();
    renderer->PartValues(size_t(slot)).Set("_EmissionColor", light * glow);
}

std::optional<float> GarageHood::DropOver(const Ride& ride) const {
    const SceneObject& object = ride.Object();
    Vec3 place = garage.unloadPoint->PointToLocal(object.Position());
    if (std::abs(place.x) > PadHalf.x || std::abs(place.y) > PadHalf.y || std::abs(place.z) > PadHalf.z)
        return {};
    const SceneObject& frame = garage.Object();
    Vec3 rest = frame.PointToLocal(garage.collectorHood->Parent()->PointToWorld(hoodRest));
    float top = -1e9f, outer = -1e9f;
    auto ofVehicle = [&](const Collider& collider) { return collider.Object().InParents<Ride>() == &ride; };
    for (Vec2 ray : Rays) {
        Vec3 from = frame.PointToWorld(rest + Vec3(ray.x, 0, ray.y));
        RayHit hit;
        if (!RayCast(DVec3(from), -frame.UpAxis(), rest.y + 3, hit, {}, ofVehicle)) continue;
        float height = rest.y - hit.distance;
        outer = std::max(outer, height);
        if (Length(ray) <= Inner) top = std::max(top, height);
    }
    if (outer < -1e8f) return 0.0f; // it stands beside the hood, which stays up
    if (top < -1e8f) top = outer;
    for (const MeshRenderer* part : object.AllInChildren<MeshRenderer>(false)) {
        Bounds box = part->LocalBounds();
        Vec3 low(1e9f), high(-1e9f);
        for (int corner = 0; corner < 8; corner++) {
            Vec3 way(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
            Vec3 at = frame.PointToLocal(part->Object().PointToWorld(box.Centre() + way * box.Size() * 0.5f));
            low = glm::min(low, at);
            high = glm::max(high, at);
        }
        if (low.x < rest.x + Inner && high.x > rest.x - Inner && low.z < rest.z + Inner &&
            high.z > rest.z - Inner)
            top = std::max(top, high.y);
    }
    const auto* view = object.Get<VaelAuthoredVehicleView>();
    if (view && view->driverAnchor && view->motion.driven) {
        Vec3 seat = frame.PointToLocal(view->driverAnchor->Position());
        if (std::max(std::abs(seat.x - rest.x), std::abs(seat.z - rest.z)) <= Inner + DriverReach)
            top = std::max(top, seat.y + DriverHead);
    }
    return Clamp(rest.y - garage.hoodHeight - Clearance - top, 0.0f, garage.hoodTravel);
}

/// Returns a vehicle that stands on the pad with dust in its hopper, or null.
Ride* GarageHood::Standing() const {
    Ride* found = nullptr;
    const WorldStorages& storages = garage.World()->storages;
    auto look = [&](Ride& ride) {
        if (!found && storages.Kilograms(ride.Storage()) > 0 && Length(ride.Velocity()) <= StandsBelow &&
            !ride.Overturned() && DropOver(ride))
            found = &ride;
    };
    ForEachRunning<VaelPrototypeVehicle>(look);
    ForEachRunning<VaelRemoteVehicle>(look);
    return found;
}

void GarageHood::Update() {
    if (Time::Now() >= nextLook) {
        nextLook = Time::Now() + LookEvery;
        LookAtPad();
    }
    MoveHood();
    ShowSilo();
}

void GarageHood::LookAtPad() {
    Ride* standing = Standing();
    target = standing ? DropOver(*standing).value_or(0) : 0;
    auto* own = standing ? standing->Object().Get<VaelPrototypeVehicle>() : nullptr;
    if (visitor.Get() != own) EndVisit();
    if (own && !visitor) {
        visitor = own;
        own->Tell(VaelLoc::T("On the collector pad: emptying into the silo."));
    }
    if (!standing || std::abs(drop - target) > Arrived) return;
    if (own)
        Empty(*own);
    else if (garage.World()->vehicles.silos.Kilograms(garage.Id()) < GarageSilos::Capacity)
        flowUntil = Time::Now() + 2 * LookEvery;
}

void GarageHood::Empty(VaelPrototypeVehicle& vehicle) {
    double kilograms = 0;
    Answer answer = garage.World()->vehicles.silos.UnloadIntoGarage(
        vehicle.Player(), vehicle.Storage(), garage.Id(),
        LookEvery * double(vehicle.factors.unload) * GarageSilos::UnloadKgPerSecond, kilograms);
    if (kilograms > 0) {
        if (Time::Now() > flowUntil) vehicle.Object().Get<VaelVehicleAudio>()->PlayUnload();
        flowUntil = Time::Now() + 2 * LookEvery;
        moved += kilograms;
        said.clear();
    } else if (answer.Text() != said) {
        said = answer.Text();
        vehicle.Tell(said);
    }
}

void GarageHood::EndVisit() {
    if (visitor && moved > 0 && visitor->DustKilograms() <= 0)
        visitor->Tell(VaelLoc::F("Emptied {0:#,0} kg into the silo ({1:#,0} of {2:#,0} kg).", moved,
                                 garage.World()->vehicles.silos.Kilograms(garage.Id()),
                                 GarageSilos::Capacity));
    visitor = nullptr;
    moved = 0;
    said.clear();
}

void GarageHood::MoveHood() {
    bool flows = Time::Now() < flowUntil;
    float glow = flows ? 0.85f + 0.15f * std::sin(4 * float(std::fmod(Time::Now(), 1000))) : RestGlow;
    Glow(garage.hoodRenderer.Get(), garage.hoodLightSlot, glow, ringGlow);
    if (drop == target) return;
    drop = MoveTowards(drop, target, HoodSpeed * Time::Delta());
    garage.collectorHood->SetLocalPosition(hoodRest - Vec3(0, drop, 0));
    garage.collectorBellows->SetLocalScale(bellowsScale *
                                           Vec3(1, (garage.bellowsLength + drop) / garage.bellowsLength, 1));
}

void GarageHood::ShowSilo() {
    auto kilograms = float(garage.World()->vehicles.silos.Kilograms(garage.Id()));
    float share = Clamp01(kilograms / float(GarageSilos::Capacity));
    float wanted = share > 0 ? share * (1 - LeastFill) + LeastFill : 0;
    if (fill == wanted) return;
    fill = fill < 0 ? wanted : MoveTowards(fill, wanted, FillSpeed * Time::Delta());
    Vec2 travel = garage.siloDustTravel;
    garage.siloDust->SetLocalPosition(dustRest + Vec3(0, Lerp(travel.x, travel.y, fill), 0));
    garage.siloDust->SetActive(fill > 0.003f);
}
