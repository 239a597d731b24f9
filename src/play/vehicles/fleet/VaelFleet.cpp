#include "play/vehicles/fleet/VaelFleet.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "engine/scene/Scenes.h"
#include "play/culling/VaelInteriorLit.h"
#include "play/player/LocalPlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "play/vehicles/view/VaelVehicleLights.h"
#include "rules/places/MoonPlace.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/crew/WorldCrew.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

// Metres; if a vehicle that runs here is farther than this from its recorded place, it is moved there
constexpr float Elsewhere = 0.5f;
constexpr float NoticeSeconds = 4;
// A capsule lies on a vehicle if it is at least `OffGround` metres above the ground below the vehicle, and at
// most `Round` metres from the vehicle's body.
constexpr float OffGround = 0.3f, Round = 0.6f;

} // namespace

void VaelFleet::OnStart() {
    world = Object().Get<VaelWorld>();
    WorldVehicles& vehicles = world->vehicles;
    for (auto& [id, vehicle] : vehicles.All()) changed.insert(id);
    vehicles.Changed.Add(this, &VaelFleet::HearChange);
    vehicles.holders.Taken.Add(this, &VaelFleet::Take);
    vehicles.holders.Notice.Add(this, &VaelFleet::Notice);
    Scenes::Unloading().Add(this, &VaelFleet::SetDownCargo);
    vehicles.holders.isDriven = [self = Ref<VaelFleet>(this)](StorageId id) {
        VaelPrototypeVehicle* own = self ? self->Own(id) : nullptr;
        return own && own->IsDriven();
    };
    vehicles.holders.shownAs = [self = Ref<VaelFleet>(this)](StorageId id) {
        Ride* ride = self ? self->Find(id) : nullptr;
        return ride ? &ride->Object() : nullptr;
    };
}

void VaelFleet::Notice(std::string_view text) {
    VaelWalker* player = LocalPlayer();
    auto* prompts = player ? player->Object().Get<Prompts>() : nullptr;
    if (prompts) prompts->Notice(text, NoticeSeconds);
}

/// Saves don't note which capsules players have, so those would come back where they were taken, perhaps
/// inside others. The host sets down those on racks and releases all others, also those of crewmates.
void VaelFleet::SetDownCargo(const std::string&) {
    if (!world->crew.IsHost()) return;
    std::set<PlayerId> players;
    for (const VaelDroppedCanister& capsule : world->capsules.All()) {
        if (capsule.holder) players.insert(capsule.holder.player);
    }
    for (const PlayerId& player : players) {
        SetDownCargoOf(player);
        world->capsules.ReleaseAllOf(player);
    }
}

void VaelFleet::SetDownCargoOf(const PlayerId& player) {
    std::vector<std::pair<CapsuleId, StorageId>> loaded;
    for (const VaelDroppedCanister& capsule : world->capsules.All()) {
        const CapsuleHolder& holder = capsule.holder;
        if (holder.player == player && holder.place == CapsuleHolder::Place::Vehicle)
            loaded.emplace_back(capsule.id, holder.vehicle);
    }
    auto noted = world->places.TryGetPlayerPlace(player);
    std::map<StorageId, int> places;
    for (auto& [capsule, vehicle] : loaded) {
        Ride* ride = Find(vehicle);
        if (!ride) continue;
        // The player shouldn't come back inside the capsules. So these only go on the player's side if there
        // is no room on the other.
        const SceneObject& object = ride->Object();
        MoonPlace here(object.ExactPosition(), object.ForwardAxis());
        bool right = noted && Dot(Vec3(noted->place.position - here.position), here.Right()) > 0;
        float side = right ? -1 : 1;
        VaelPrototypeCargo::SetDown(*world, player, object, capsule, places[vehicle], side);
    }
}

Ride* VaelFleet::Find(StorageId id) const {
    auto found = rides.find(id);
    return found == rides.end() ? nullptr : found->second.Get();
}

VaelPrototypeVehicle* VaelFleet::Own(StorageId id) const {
    Ride* ride = Find(id);
    return ride ? ride->Object().Get<VaelPrototypeVehicle>() : nullptr;
}

void VaelFleet::Update() {
    if (!world->ground.Ready()) return;
    for (auto& [id, ride] : rides) {
        auto* own = ride ? ride->Object().Get<VaelPrototypeVehicle>() : nullptr;
        // Skips vehicles whose record has just changed, since their objects don't show it yet.
        if (!own || changed.contains(id)) continue;
        world->vehicles.holders.NotePose(id, own->Object().Position(), own->Object().Rotation(),
                                         own->Object().Get<VaelVehicleLights>()->On());
    }
    // Adds only one vehicle per frame, since making its model takes some milliseconds.
    for (bool made = false; !made && !changed.empty();) {
        StorageId id = *changed.begin();
        changed.erase(changed.begin());
        size_t before = rides.size();
        Show(id);
        made = rides.size() > before;
    }
    if (!taken || changed.contains(taken->storage)) return;
    VaelPrototypeVehicle* own = Own(taken->storage);
    VaelWalker* player = LocalPlayer();
    taken.reset();
    if (!own || !player) return;
    if (Answer in = own->Enter(*player); !in && !in.Text().empty()) Notice(in.Text());
}

void VaelFleet::Take(const VehicleHandover& given) { taken = given; }

void VaelFleet::Show(StorageId id) {
    const VaelOwnedVehicle* vehicle = world->vehicles.Find(id);
    bool own = world->vehicles.holders.Runs(id), appears = !Find(id);
    bool gone = !vehicle || !vehicle->inWorld;
    if (gone) DropFrom(id);
    if (gone || own != bool(Own(id))) Remove(id);
    if (gone) return;
    if (!Find(id)) Make(id);
    if (VaelPrototypeVehicle* driving = Own(id)) {
        Equip(*driving);
        float driven = driving->Speed() * Time::Delta(); // metres driven since its place was last recorded
        if (Distance(driving->Object().Position(), vehicle->position) > Elsewhere + driven) {
            DropFrom(id);
            driving->PutAt(DVec3(vehicle->position), vehicle->rotation);
            appears = true;
        }
    } else if (Ride* ride = Find(id)) {
        ride->Object().Get<VaelRemoteVehicle>()->Park(vehicle->position, vehicle->rotation, vehicle->lights);
    }
    if (Ride* ride = Find(id); ride && appears) VehicleStand::LetOut(*world, *ride->Object().Get<Body>());
}

void VaelFleet::Lend(StorageId id, int row, const MoonPlace& there) {
    auto model = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(row));
    if (!model || Find(id)) return;
    SceneObject& object = model->Create();
    object.SetPose(there.position, there.Rotation());
    auto& remote = object.Add<VaelRemoteVehicle>();
    remote.Initialize(*world, row, id);
    rides[id] = remote;
}

/// Lets the capsules fall that were thrown onto a vehicle, which is about to go.
void VaelFleet::DropFrom(StorageId id) const {
    const Ride* ride = Find(id);
    if (!ride) return;
    const SceneObject& vehicle = ride->Object();
    Bounds box = VehicleStand::BoxOf(*vehicle.Get<Body>());
    box.Grow(Round);
    world->capsules.falling.LetFall(vehicle.Position(), Length(box.Size()), [&](Vec3 place) {
        Vec3 local = vehicle.PointToLocal(place);
        return local.y > OffGround && box.Contains(local);
    });
}

void VaelFleet::Remove(StorageId id) {
    Ride* ride = Find(id);
    if (!ride) return;
    if (VaelPrototypeVehicle* own = Own(id)) own->PrepareRemoval();
    ride->Object().SetActive(false); // another vehicle may stand there in the next physics step
    ride->Object().Destroy();
    rides.erase(id);
}

void VaelFleet::Make(StorageId id) {
    const VaelOwnedVehicle& vehicle = *world->vehicles.Find(id);
    auto model = Resources::Load<Template>(VaelPrototypeCatalog::AuthoredPrefab(vehicle.vehicle));
    if (!model) return;
    SceneObject& object = model->Create();
    object.SetPose(DVec3(vehicle.position), vehicle.rotation);
    if (world->vehicles.holders.Runs(id)) {
        auto& own = object.Add<VaelPrototypeVehicle>();
        own.Initialize(*world, vehicle.vehicle, id);
        object.Get<VaelVehicleLights>()->Set(vehicle.lights);
        VaelInteriorLit::Track(object);
        rides[id] = own;
    } else {
        auto& remote = object.Add<VaelRemoteVehicle>();
        remote.Initialize(*world, vehicle.vehicle, id);
        rides[id] = remote;
    }
}

void VaelFleet::Equip(VaelPrototypeVehicle& own) const {
    using Upgrade = VaelVehicleUpgrades;
    auto level = [&](Upgrade::Kind kind) { return world->vehicles.Level(own.Storage(), kind); };
    own.factors = {.speed = Upgrade::SpeedFactor(level(Upgrade::Speed)),
                   .boost = Upgrade::Boost(level(Upgrade::Turbo)),
                   .unload = Upgrade::UnloadFactor(level(Upgrade::Unload)),
                   .cruise = level(Upgrade::Cruise) > 0,
                   .suction = level(Upgrade::Suction),
                   .lights = level(Upgrade::Lights)};
}

// With a crew

std::optional<VaelFleet::Driven> VaelFleet::Driving() const {
    for (auto& [id, ride] : rides) {
        auto* own = ride ? ride->Object().Get<VaelPrototypeVehicle>() : nullptr;
        if (!own || !own->IsDriven()) continue;
        auto flag = [](bool on, int bit) { return uint8_t(on ? bit : 0); };
        double room = own->DustCapacityKg();
        return Driven{
            id,
            {.position = own->Object().Position(),
             .velocity = own->Velocity(),
             .rotation = own->Object().Rotation(),
             .steering = Clamp(own->Steering(), -1.0f, 1.0f),
             .fill = uint8_t(room > 0 ? Clamp01(float(own->DustKilograms() / room)) * 255 : 0),
             .flags = uint8_t(flag(own->Cleaning(), VehicleState::Cleaning) |
                              flag(own->Boosting(), VehicleState::Boosting) |
                              flag(own->Object().Get<VaelVehicleLights>()->On(), VehicleState::Lights) |
                              flag(!own->InAir(), VehicleState::Grounded))}};
    }
    return {};
}

void VaelFleet::Receive(const Driven& told, double sent, std::string_view driver) {
    Ride* ride = Find(told.vehicle);
    auto* remote = ride ? ride->Object().Get<VaelRemoteVehicle>() : nullptr;
    if (remote) remote->Receive(told.state, sent, driver);
}
