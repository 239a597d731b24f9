#include "play/capsules/view/VaelCanisterStreaming.h"
#include "engine/core/Time.h"
#include "engine/graphics/StillThings.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "play/capsules/flight/CapsuleFlight.h"
#include "play/capsules/flight/VaelCrewCanisterFlight.h"
#include "play/capsules/flight/VaelDustCanisterFlight.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/player/LocalPlayer.h"
#include "services/crew/VaelCrew.h"
#include "services/settings/VaelGameSettings.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>

namespace {

constexpr double RefreshSeconds = 0.25;
// Metres from a player. Capsules on belts farther away are out of reach, and `VaelBeltRiders` draws them.
constexpr float RidersWithin = 12;
constexpr size_t MostPooled = 16;
// How many capsules are solid round one that flies, and within how many metres
constexpr int MostNearFlight = 16;
constexpr float FlightWithin = 6;
// How a new capsule drops to the ground. The height is in metres.
constexpr float DropSeconds = 0.45f, DropHeight = 0.28f, WobbleDegrees = 4;
constexpr float TurnDegrees = 137.5f; // turns capsules according to their ids, so that neighbours differ
constexpr float Clearance = 0.012f;   // metres between a capsule and what it lies on
// Metres: half the height of a capsule, its radius, and how near to each other two of them touch
constexpr float HalfHeight = 0.27f, Radius = 0.18f, Contact = 0.03f;
constexpr float Upright = 0.93f;    // cosine; what is on top of a capsule that leans more isn't in a stack
constexpr size_t FarChecks = 4;     // capsules that `LowerFar` checks in a frame
constexpr double Noticeable = 0.01; // metres; it moves none by less

} // namespace

void VaelCanisterStreaming::OnStart() {
    if (WorldOf(*this)->settings.droppedCapsulePrefab.empty()) return;
    still = Object().GetOrAdd<StillThings>();
    MakeLooks();
    ReachFar();
    VaelGameSettings::Applied().Add(this, &VaelCanisterStreaming::ReachFar);
    WorldCapsules& capsules = WorldOf(*this)->capsules;
    capsules.Changed.Add(this, &VaelCanisterStreaming::HearChange);
    WorldOf(*this)->belts.riding.Changed.Add(this, &VaelCanisterStreaming::HearChange);
    WorldOf(*this)->crew.On<CapsuleFlight>().Add(this, &VaelCanisterStreaming::HearFlight);
}

VaelDustCanisterView* VaelCanisterStreaming::NewView(VaelWorld& world, CapsuleId id, std::string name) {
    auto model = Resources::Load<Template>(world.settings.droppedCapsulePrefab);
    if (!model) return nullptr;
    SceneObject& object = model->Create(&world.Object());
    object.SetName(std::move(name));
    auto* view = object.Get<VaelDustCanisterView>();
    if (view) view->Bind(world, id);
    return view;
}

/// Makes the looks of distant capsules out of the model: a shell, its fillings of dust and sand, and a block
/// of stone.
void VaelCanisterStreaming::MakeLooks() {
    VaelDustCanisterView* model = NewView(*WorldOf(*this), {}, "Capsule model");
    if (!model) return;
    SceneObject& root = model->Object();
    auto lookOf = [&](VaelCargo cargo, std::string_view part) {
        model->ShowContents(cargo, 1);
        for (SceneObject* child : root.Children()) child->SetActive(child->Name() == part);
        root.ForEach<MeshRenderer>([&](MeshRenderer& renderer) { renderer.SetEnabled(part.empty()); });
        return looks.emplace_back(std::make_shared<StillLook>(*StillLook::Of(root)));
    };
    shell = lookOf(VaelCargo::Dust, "");
    auto fill = [&](VaelCargo cargo) {
        auto look = lookOf(cargo, "Dust");
        for (StillPiece& piece : look->pieces) {
            piece.place = Mat4(1); // each capsule has its own place and fill
            piece.values.Remove("_DustSpace");
            piece.values.Remove("_DustMapping");
        }
        return look;
    };
    dust = fill(VaelCargo::Dust);
    sand = fill(VaelCargo::Sand);
    stone = lookOf(VaelCargo::Stone, "Stone");
    if (SceneObject* part = root.Find("Dust")) dustPlace = part->LocalPosition();
    root.DestroyNow();
}

/// Far capsules are drawn as far away as the graphics settings allow.
void VaelCanisterStreaming::ReachFar() {
    float farthest = WorldOf(*this)->settings.capsuleFarDistance * VaelGameSettings::CapsuleDistanceScale;
    for (auto& look : looks) {
        for (StillPiece& piece : look->pieces) piece.to = farthest;
    }
}

VaelCanisterStreaming::Looks VaelCanisterStreaming::LooksOf(VaelCargo cargo) const {
    if (cargo == VaelCargo::Stone) return {nullptr, stone};
    return {shell, cargo == VaelCargo::Sand ? sand : dust, dustPlace};
}

VaelDustCanisterView* VaelCanisterStreaming::Find(CapsuleId id) const {
    auto found = views.find(id);
    return found == views.end() ? nullptr : found->second.Get();
}

/// Shows a capsule anew after any change.
void VaelCanisterStreaming::HearChange(CapsuleId id) {
    const WorldCapsules& capsules = WorldOf(*this)->capsules;
    const VaelDroppedCanister* capsule = capsules.Find(id);
    HideFar(id);
    if (!capsule || capsules.IsCapsuleCarried(id)) {
        Loosen(id);
        // One that falls on a crewmate's computer stays in view until `HearFlight` shows it.
        bool falls = capsules.IsCapsuleFlying(id);
        if (!falls || WorldOf(*this)->crew.IsLocal(capsules.CapsuleCarrier(id))) HideNear(id);
        return;
    }
    if (VaelDustCanisterView* view = Find(id)) {
        bool stays = !onGround || WorldOf(*this)->belts.Traffic().WayOf(id) ||
                     Distance(view->Object().ExactPosition(), Rest(*capsule).position) < double(Contact);
        if (!stays) Loosen(id);
        return Place(*view, *capsule);
    }
    ShowFar(*capsule);
    if (WorldOf(*this)->ground.SomebodyWithin(WorldOf(*this)->settings.capsuleViewDistance,
                                              capsule->position))
        nextRefresh = 0;
}

/// Notes which capsules may have leaned on one that leaves its place: thrown ones that touched it, and, if it
/// lay on its side or falls itself, any on top of it. Each player's computer does so for what its own player
/// takes, and the host for everything else. The world itself brings down stacks of upright ones.
void VaelCanisterStreaming::Loosen(CapsuleId taken) {
    const VaelWorld& world = *WorldOf(*this);
    CapsuleHolder holder = world.capsules.Holder(taken);
    const VaelDustCanisterView* gone = Find(taken);
    if (!gone || !(holder ? world.crew.IsLocal(holder.player) : world.crew.IsHost())) return;
    auto middle = [](const SceneObject& capsule) { return capsule.PointToWorld(Up * HalfHeight); };
    const SceneObject& place = gone->Object();
    std::array<Collider*, 32> found;
    int count = Overlap(
        QueryShape::Box(DVec3(middle(place)), Vec3(Radius, HalfHeight, Radius) + Contact, place.Rotation()),
        found, {.layers = 1});
    Vec3 up = Normalize(place.Position());
    const VaelDroppedCanister* record = world.capsules.Find(taken);
    bool stood = Dot(place.UpAxis(), record ? record->up : up) > Upright &&
                 holder.place != CapsuleHolder::Place::Flight;
    for (const Collider* collider : std::span(found).first(size_t(count))) {
        auto* other = collider->Object().InParents<VaelDustCanisterView>();
        const VaelDroppedCanister* capsule = other ? world.capsules.Find(other->id) : nullptr;
        if (!capsule || capsule->holder) continue;
        bool onTop = !stood && Dot(middle(other->Object()) - middle(place), up) > Contact;
        if (capsule->physicalPose || onTop) loose.insert(other->id);
    }
}

/// Lets capsules fall and roll until they rest again, as after a throw.
void VaelCanisterStreaming::DropLoose() {
    VaelWorld& world = *WorldOf(*this);
    for (CapsuleId id : std::exchange(loose, {})) {
        const VaelDustCanisterView* view = Find(id);
        if (!view || world.belts.Traffic().WayOf(id)) continue;
        VaelDustCanisterFlight::Throw(world, VaelCrew::LocalPlayerId(), id, view->Object().ExactPosition(),
                                      view->Object().Rotation(), Vec3(0), Vec3(0));
    }
}

void VaelCanisterStreaming::Update() {
    if (!still) return;
    DropLoose();
    if (!onGround && WorldOf(*this)->ground.Ready()) { // only now is the height of the dust known
        for (const VaelDroppedCanister& capsule : WorldOf(*this)->capsules.All()) HearChange(capsule.id);
        onGround = true;
    }
    if (Time::Unscaled() >= nextRefresh) Refresh();
    LowerFar();
    for (auto& [id, view] : views) {
        if (view && WorldOf(*this)->belts.Traffic().WayOf(id))
            Place(*view, *WorldOf(*this)->capsules.Find(id));
    }
    std::erase_if(dropping, [&](CapsuleId id) {
        VaelDustCanisterView* view = Find(id);
        const VaelDroppedCanister* capsule = WorldOf(*this)->capsules.Find(id);
        if (!view || !capsule) return true;
        Place(*view, *capsule);
        return Time::Now() - capsule->restsSince >= double(DropSeconds);
    });
}

/// The capsules that should be objects now, sorted by id.
std::vector<CapsuleId> VaelCanisterStreaming::Wanted() const {
    const VaelSettings& settings = WorldOf(*this)->settings;
    std::vector<CapsuleId> wanted;
    std::vector<const VaelDroppedCanister*> nearby;
    auto want = [&](Vec3 eye, float within, int most) {
        WorldOf(*this)->capsules.NearbyCapsules(eye, within, nearby);
        std::erase_if(nearby, [&](const VaelDroppedCanister* one) {
            return Distance(one->position, eye) > RidersWithin &&
                   WorldOf(*this)->belts.Traffic().WayOf(one->id);
        });
        size_t count = std::min(nearby.size(), size_t(std::max(most, 0)));
        std::ranges::partial_sort(
            nearby, nearby.begin() + long(count), {},
            [&](const VaelDroppedCanister* one) { return LengthSquared(one->position - eye); });
        for (size_t i = 0; i < count; i++) wanted.push_back(nearby[i]->id);
    };
    for (const Ref<SceneObject>& observer : WorldOf(*this)->ground.Observers()) {
        if (observer)
            want(observer->Position(), settings.capsuleViewDistance, settings.capsuleViewsPerObserver);
    }
    // A thrown capsule must meet those where it lands, however many are nearer to the player.
    ForEachRunning<VaelDustCanisterFlight>([&](const VaelDustCanisterFlight& flight) {
        want(flight.Object().Position(), FlightWithin, MostNearFlight);
    });
    std::ranges::sort(wanted);
    wanted.erase(std::ranges::unique(wanted).begin(), wanted.end());
    return wanted;
}

void VaelCanisterStreaming::Refresh() {
    nextRefresh = Time::Unscaled() + RefreshSeconds;
    std::vector<CapsuleId> wanted = Wanted(), left;
    for (auto& [id, view] : views) {
        if (!std::ranges::binary_search(wanted, id)) left.push_back(id);
    }
    for (CapsuleId id : left) {
        HideNear(id);
        const VaelDroppedCanister* capsule = WorldOf(*this)->capsules.Find(id);
        if (capsule && !WorldOf(*this)->capsules.IsCapsuleCarried(id)) ShowFar(*capsule);
    }
    for (CapsuleId id : wanted) ShowNear(*WorldOf(*this)->capsules.Find(id));
}

void VaelCanisterStreaming::ShowNear(const VaelDroppedCanister& capsule) {
    VaelDustCanisterView* view = Find(capsule.id);
    if (!view) {
        HideFar(capsule.id);
        if (pool.empty()) {
            view = NewView(*WorldOf(*this), capsule.id, "Capsule");
        } else {
            view = pool.back();
            pool.pop_back();
            view->Bind(*WorldOf(*this), capsule.id);
            view->Object().SetActive(true);
        }
        if (!view) return;
        views[capsule.id] = view;
        if (Time::Now() - capsule.restsSince < double(DropSeconds)) dropping.insert(capsule.id);
    }
    Place(*view, capsule); // the dust under it may have been swept up
}

void VaelCanisterStreaming::HideNear(CapsuleId id) {
    VaelDustCanisterView* view = Find(id);
    views.erase(id);
    dropping.erase(id);
    if (!view) return;
    if (pool.size() >= MostPooled) return view->Object().Destroy();
    view->Object().SetActive(false);
    pool.push_back(view);
}

void VaelCanisterStreaming::ShowFar(const VaelDroppedCanister& capsule) {
    if (WorldOf(*this)->belts.Traffic().WayOf(capsule.id)) return; // `VaelBeltRiders` draws it
    if (!shell || far.contains(capsule.id)) return;
    auto id = uint64_t(capsule.id.value);
    Pose pose = Rest(capsule);
    far[capsule.id] = pose.position;
    Looks looks = LooksOf(capsule.cargo);
    if (!looks.shell) return still->Add(id, looks.filling, pose.position, pose.rotation);
    still->Add(id, looks.shell, pose.position, pose.rotation);
    still->Add(id, looks.filling, pose.position + DVec3(pose.rotation * looks.fillingPlace), pose.rotation,
               {1, std::max(CapsuleFill(capsule), 0.002f), 1});
}

void VaelCanisterStreaming::HideFar(CapsuleId id) {
    if (far.erase(id) > 0) still->Remove(uint64_t(id.value));
}

/// Lets capsules that are only drawn sink when the dust under them has been swept up. Checks a few at a time.
void VaelCanisterStreaming::LowerFar() {
    const VaelWorld& world = *WorldOf(*this);
    for (size_t left = std::min(far.size(), FarChecks); left > 0; left--) {
        auto next = far.upper_bound(lastLowered);
        if (next == far.end()) next = far.begin();
        lastLowered = next->first;
        const VaelDroppedCanister* capsule = world.capsules.Find(lastLowered);
        const WorldChunk* chunk = capsule ? world.ground.ChunkAt(capsule->position) : nullptr;
        // Far from everybody, the dust is known too roughly to say how high a capsule lies.
        if (!chunk || !world.dust.Cleanable(*chunk)) continue;
        if (Distance(Rest(*capsule).position, next->second) < Noticeable) continue;
        HideFar(lastLowered);
        ShowFar(*capsule);
    }
}

void VaelCanisterStreaming::Place(VaelDustCanisterView& view, const VaelDroppedCanister& capsule) {
    Pose pose = Rest(capsule, float(Clamp01((Time::Now() - capsule.restsSince) / double(DropSeconds))));
    view.SetPassesThrough(bool(WorldOf(*this)->belts.Traffic().WayOf(capsule.id)));
    view.Show(capsule, pose.position, pose.rotation);
}

VaelCanisterStreaming::Pose VaelCanisterStreaming::Rest(const VaelDroppedCanister& capsule,
                                                        float down) const {
    if (auto rides = WorldOf(*this)->belts.riding.PoseOf(capsule.id))
        return {DVec3(rides->position), ::Look(rides->forward, rides->up)};
    DVec3 place(capsule.position);
    if (capsule.physicalPose) return {place, capsule.rotation};
    float height = DropHeight * (1 - down) * (1 - down) + Clearance;
    // The capsule lies on the dust, and sinks as that is cleaned away.
    if (!WorldOf(*this)->settings.dustAffectsCollision && WorldOf(*this)->ground.Ready())
        height += WorldOf(*this)->dust.VisibleHeight(capsule.position);
    return {place + DVec3(capsule.up * height),
            FromTo(Up, capsule.up) *
                AxisTurn(Up, FloorMod(float(capsule.id.value % 360) * TurnDegrees, 360.0f)) *
                AxisTurn(Forward, std::sin(down * Pi) * WobbleDegrees)};
}

void VaelCanisterStreaming::HearFlight(const CapsuleFlight& sample, const CrewSender&) {
    VaelWorld& world = *WorldOf(*this);
    if (!world.capsules.IsCapsuleFlying(sample.id) || !world.places.NearGround(sample.position) ||
        world.crew.IsLocal(world.capsules.CapsuleCarrier(sample.id)))
        return;
    Ref<SceneObject>& flight = flights[sample.id];
    if (!flight) {
        std::erase_if(flights, [&](auto& entry) { return !entry.second && entry.first != sample.id; });
        VaelDustCanisterView* view = NewView(world, sample.id, "Crewmate's thrown capsule");
        if (!view) return;
        view->SetPassesThrough(true);
        HideNear(sample.id);
        flights[sample.id] = view->Object();
        view->Object().Add<VaelCrewCanisterFlight>().Follow(world, sample.id);
    }
    flights[sample.id]->Get<VaelCrewCanisterFlight>()->Add(sample);
}
