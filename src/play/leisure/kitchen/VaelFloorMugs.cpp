#include "play/leisure/kitchen/VaelFloorMugs.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/StillThings.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/SphereCollider.h"
#include "engine/resources/Resources.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/leisure/kitchen/VaelMugInteraction.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/numbers/Layers.h"
#include "services/audio/VaelOneShot.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr PhysicsMaterial Ceramic{.dynamicFriction = 0.5f, .staticFriction = 0.6f, .bounce = 0.3f};
constexpr float Mass = 0.35f, FastestSpin = 30;
constexpr float LeastGravity = 0.1f; // m/s²; mugs fall with at least this, even if the world has less

// Seconds that a flying mug must lie still before it counts as resting
constexpr float QuietSeconds = 0.5f;
// Seconds. A mug that the player has dropped is slowed down after `SlowsAfter` if it still moves, and counts
// as resting after `GivesUpAfter`. A crewmate's mug glides to its resting place within `BlendSeconds` once
// somebody has sent that, and rests after `CrewGivesUpAfter` if nobody does. `CheckRooms` and `PlaceAims` are
// called every `CheckSeconds`, and whenever a mug has come to rest or has gone.
constexpr double SlowsAfter = 10, GivesUpAfter = 12, CrewGivesUpAfter = 20, BlendSeconds = 0.25,
                 CheckSeconds = 0.25;
// A mug that is slower counts as still: squares of metres per second, and of radians per second
constexpr float StillSpeedSquared = 0.015f, StillSpinSquared = 0.25f;

// Metres. Players aim at a sphere round a mug's `Middle`. A mug lies on whatever is within `TouchRadius` of
// its centre of mass.
constexpr Vec3 Middle{-0.01f, 0.072f, 0};
constexpr float AimRadius = 0.16f, TouchRadius = 0.11f;
// Metres. A crewmate's mug is only seen to fly if it is dropped within `FlyNear` of the camera. Lying mugs
// are drawn within `SeenWithin` of it. The player can only aim at mugs within `AimWithin` of themselves.
constexpr float FlyNear = 200, SeenWithin = 60, AimWithin = 8;
// Metres. A mug with nothing below it when it should rest is put onto the ground there, or below its start
// if that is farther than `LostBeyond` away. The search for ground begins `ProbeAbove` higher, and goes
// `ProbeLength` down.
constexpr float LostBeyond = 30, ProbeAbove = 0.2f, ProbeLength = 60;

constexpr size_t MostFlying = 32, MostAims = 24, RoomsACheck = 128;

/// Whether something that `counts` is right below a mug.
bool LiesOnAny(const VaelFloorMug& mug, ColliderTest counts = AnyCollider) {
    constexpr float Below = 0.07f, Reach = 0.05f; // metres
    Vec3 middle = mug.position + mug.rotation * Middle;
    return Overlaps(QueryShape::Sphere(DVec3(middle - Normalize(middle) * Below), Reach), {.layers = 1},
                    counts);
}

} // namespace

void VaelFloorMugs::OnStart() {
    // Mugs have a `StillThings` of their own, because capsules may have the same ids.
    still = SceneObject::Create("Mugs that lie about", &Object()).Add<StillThings>();
    MakeLooks();
    WorldMugs& mugs = WorldOf(*this)->mugs;
    for (auto& [id, mug] : mugs.All()) Show(id);
    mugs.Changed.Add(this, &VaelFloorMugs::HearChange);
    mugs.Flung.Add(this, &VaelFloorMugs::FlyForCrewmate);
}

/// Makes a `StillLook` for each kind of room, because a room's lamps light the mugs in it.
void VaelFloorMugs::MakeLooks() {
    SceneObject* model = VaelCoffee::MakeMug(Object(), "Mug to look at");
    if (!model) return;
    model->SetActive(true);
    VaelCoffee::SetLevel(*model, 0);
    for (size_t room = 0; room < looks.size(); room++) {
        VaelInteriorLit::Mark(*model, Room(room));
        auto look = std::make_shared<StillLook>(*StillLook::Of(*model));
        for (StillPiece& piece : look->pieces) piece.to = SeenWithin;
        looks[room] = look;
    }
    model->DestroyNow();
}

// Mugs in flight

void VaelFloorMugs::Drop(const WorldMugs::Flight& flight, const SceneObject& thrower) {
    WorldMugs::Flight told = flight;
    told.mug.id = WorldOf(*this)->mugs.Drop(flight);
    Fly(told, thrower.AllInChildren<Collider>(), true);
}

void VaelFloorMugs::FlyForCrewmate(const WorldMugs::Flight& flight, Machine thrower) {
    const Camera* eyes = Camera::Main();
    bool near = eyes && Distance(eyes->Object().Position(), flight.mug.position) <= FlyNear;
    if (!near || flying.size() >= MostFlying) return; // the mug appears once it rests
    std::vector<Collider*> body;
    if (const VaelCrewSession* session = VaelCrewSession::Instance()) {
        auto found = session->Crewmates().find(thrower.netId);
        if (found != session->Crewmates().end() && found->second && found->second->Solid())
            body.push_back(found->second->Solid());
    }
    Fly(flight, body, false);
}

void VaelFloorMugs::Fly(const WorldMugs::Flight& flight, const std::vector<Collider*>& thrower, bool mine) {
    auto model = Resources::Load<Template>(VaelKitchen::Mug);
    if (!model) return;
    DVec3 place(flight.mug.position);
    SceneObject& mug = model->Create(&Object());
    mug.SetName("Coffee mug in flight");
    mug.SetLayerOfTree(layer::NeverHit);
    mug.SetPose(place, flight.mug.rotation);
    VaelCoffee::SetLevel(mug, 0);
    VaelInteriorLit::Track(mug);
    VaelInteriorLit::Mark(mug, VaelInteriorLit::RoomAt(place));
    for (Collider* collider : mug.AllInChildren<Collider>()) {
        collider->SetMaterial(Ceramic);
        for (Collider* other : thrower) Collider::Ignore(*collider, *other);
    }
    Body& body = mug.Add<Body>();
    body.SetMass(Mass);
    body.SetDamping(0.05f, 0.3f);
    body.SetLargestSpin(FastestSpin);
    body.SetContinuous(true);
    body.SetVelocity(flight.velocity);
    body.SetSpin(flight.spin);
    flying.push_back({.id = flight.mug.id,
                      .model = mug,
                      .body = body,
                      .mine = mine,
                      .since = Time::Now(),
                      .start = place});
}

void VaelFloorMugs::PhysicsStep() {
    float gravity = std::max(WorldOf(*this)->settings.gravity, LeastGravity);
    for (Flight& mug : flying) {
        if (!mug.body || mug.body->Asleep()) continue;
        mug.body->AddAcceleration(-Normalize(mug.body->CentreOfMass()) * gravity);
        float before = std::exchange(mug.speed, Length(mug.body->Velocity()));
        Clack(mug, before - mug.speed);
    }
}

/// Plays a sound if the mug has lost speed by hitting something.
void VaelFloorMugs::Clack(const Flight& mug, float lost) const {
    constexpr float Soft = 0.3f, Loud = 3, Pitch = 1.5f, Heard = 12;
    auto library = VaelOneShot::Library();
    if (lost > Soft && library)
        VaelOneShot::Play(library->hockeyHit, mug.body->ExactPosition(), 0.1f + 0.4f * Clamp01(lost / Loud),
                          Pitch, Heard);
}

void VaelFloorMugs::Update() {
    if (Time::Unscaled() >= nextCheck) {
        nextCheck = Time::Unscaled() + CheckSeconds;
        CheckRooms();
        DropFromVehicles();
        PlaceAims();
    }
    if (Time::Scale() <= 0) return;
    std::vector<VaelFloorMug> resting;
    std::vector<VaelFloorMug> silent; // crewmates' mugs, if nobody has sent where they rest
    std::erase_if(flying, [&](Flight& mug) {
        if (!mug.model) return true;
        if (!mug.body) return !Follow(mug);
        if (mug.mine ? !Settles(mug) : Time::Now() < mug.since + CrewGivesUpAfter) return false;
        (mug.mine ? resting : silent).push_back(RestOf(mug));
        mug.model->Destroy();
        return true;
    });
    auto moves = [](const Collider& thing) { return thing.AttachedBody() != nullptr; };
    for (const VaelFloorMug& mug : resting) {
        if (LiesOnAny(mug, moves)) onVehicles.push_back(mug.id);
        WorldOf(*this)->mugs.Rest(mug);
    }
    for (const VaelFloorMug& mug : silent) WorldOf(*this)->mugs.Lay(mug);
}

/// Moves a mug to the resting place that a crewmate has sent.
bool VaelFloorMugs::Follow(Flight& mug) {
    const VaelFloorMug* rest = WorldOf(*this)->mugs.Find(mug.id);
    float share = Smoothstep(float((Time::Now() - mug.since) / BlendSeconds));
    if (rest && share < 1) {
        mug.model->SetPose(mug.start + (DVec3(rest->position) - mug.start) * double(share),
                           Slerp(mug.startTurn, rest->rotation, share));
        return true;
    }
    mug.model->Destroy();
    if (rest) Show(mug.id);
    return false;
}

bool VaelFloorMugs::Settles(Flight& mug) const {
    Body& body = *mug.body;
    double lasted = Time::Now() - mug.since;
    if (lasted > SlowsAfter) body.SetDamping(4, 8); // on a slope it would keep rolling
    bool still = body.Asleep() || (LengthSquared(body.Velocity()) < StillSpeedSquared &&
                                   LengthSquared(body.Spin()) < StillSpinSquared);
    bool lies = still && Overlaps(QueryShape::Sphere(DVec3(body.CentreOfMass()), TouchRadius), {.layers = 1});
    mug.quiet = lies ? mug.quiet + Time::Delta() : 0;
    return mug.quiet >= QuietSeconds || lasted > GivesUpAfter;
}

/// Returns where a mug rests. One with nothing below it is put onto the ground: it has probably fallen
/// through, because the ground isn't solid everywhere, or hangs on a wall by its handle.
VaelFloorMug VaelFloorMugs::RestOf(const Flight& mug) const {
    VaelFloorMug rest{mug.id, mug.body->Position(), Normalize(mug.body->Rotation())};
    if (LiesOnAny(rest)) return rest;
    DVec3 from = Distance(mug.body->ExactPosition(), mug.start) > double(LostBeyond)
                     ? mug.start
                     : mug.body->ExactPosition();
    Vec3 up(Normalize(from));
    RayHit ground;
    if (RayCast(from + DVec3(up * ProbeAbove), -up, ProbeLength, ground, {.layers = 1}))
        rest.position = ground.point;
    else if (WorldOf(*this)->ground.Ready())
        rest.position = up * WorldOf(*this)->ground.MeshGround(up);
    rest.rotation = FromTo(Up, up);
    return rest;
}

/// Lets the mugs fall that lay on a vehicle which has left.
void VaelFloorMugs::DropFromVehicles() {
    WorldMugs& mugs = WorldOf(*this)->mugs;
    std::erase_if(onVehicles, [&](uint64_t id) {
        const VaelFloorMug* found = mugs.Find(id);
        if (!found || LiesOnAny(*found)) return !found;
        WorldMugs::Flight flight{.mug = *found};
        mugs.Take(id);
        flight.mug.id = mugs.Drop(flight);
        Fly(flight, {}, true);
        return true;
    });
}

// Mugs that lie about

/// Updates a mug that has come to rest, or has gone.
void VaelFloorMugs::HearChange(uint64_t id) {
    Hide(id);
    nextCheck = 0;
    auto flight = std::ranges::find(flying, id, &Flight::id);
    if (flight == flying.end()) return Show(id);
    if (!flight->body || !flight->model) return;
    // A crewmate's mug is still in the air here, but its resting place has arrived: it glides there from now
    // on.
    flight->start = flight->model->ExactPosition();
    flight->startTurn = flight->model->Rotation();
    flight->since = Time::Now();
    flight->body->DestroyNow();
    flight->body = nullptr;
    for (Collider* collider : flight->model->AllInChildren<Collider>()) collider->DestroyNow();
}

void VaelFloorMugs::Show(uint64_t id) {
    const VaelFloorMug* mug = WorldOf(*this)->mugs.Find(id);
    if (!mug || !still) return;
    Room room = VaelInteriorLit::RoomAt(DVec3(mug->position));
    shown.push_back({id, room});
    still->Add(id, looks[size_t(room)], DVec3(mug->position), mug->rotation);
}

void VaelFloorMugs::Hide(uint64_t id) {
    auto found = std::ranges::find(shown, id, &Shown::id);
    if (found == shown.end()) return;
    *found = shown.back();
    shown.pop_back();
    still->Remove(id);
}

/// Updates the light on mugs where a room has been built or removed. Checks some of the mugs at a time.
void VaelFloorMugs::CheckRooms() {
    for (size_t left = std::min(shown.size(), RoomsACheck); left > 0; left--) {
        Shown mug = shown[nextRoom++ % shown.size()];
        const VaelFloorMug* lies = WorldOf(*this)->mugs.Find(mug.id);
        if (!lies || VaelInteriorLit::RoomAt(DVec3(lies->position)) == mug.room) continue;
        Hide(mug.id);
        Show(mug.id);
    }
}

void VaelFloorMugs::PlaceAims() {
    const auto* player = LocalPlayer();
    std::vector<std::pair<float, const VaelFloorMug*>> near;
    for (auto& [id, mug] : WorldOf(*this)->mugs.All()) {
        float away = player ? Distance(mug.position, player->Object().Position()) : AimWithin;
        if (away < AimWithin) near.emplace_back(away, &mug);
    }
    size_t count = std::min(near.size(), MostAims);
    std::ranges::partial_sort(near, near.begin() + long(count), {},
                              &std::pair<float, const VaelFloorMug*>::first);
    while (aims.size() < count) {
        SceneObject& aim = SceneObject::Create("Mug to pick up", &Object());
        aim.Add<SphereCollider>(Middle, AimRadius).SetTrigger(true);
        aims.push_back(aim.Add<VaelMugInteraction>());
    }
    for (size_t i = 0; i < aims.size(); i++) {
        aims[i]->Object().SetActive(i < count);
        if (i >= count) continue;
        aims[i]->mug = near[i].second->id;
        aims[i]->Object().SetPose(DVec3(near[i].second->position), near[i].second->rotation);
    }
}
