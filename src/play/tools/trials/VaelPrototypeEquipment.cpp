#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "engine/core/Hash.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Template.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/player/LocalPlayer.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/tools/trials/TrialPlacing.h"
#include "play/tools/trials/VaelPrototypeStation.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/numbers/Layers.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

using Catalog = VaelPrototypeCatalog;

namespace {

// `Tools` is the number of tools in the table. The first `OwnTools` of them also exist outside test mode. The
// other numbers are rows of the table.
constexpr int Tools = 20, OwnTools = 5, Rake = 8, Scraper = 9, Cyclone = 14, Wand = 15, Sieve = 18,
              Grabber = 19;
bool Powered(int tool) { return tool >= 10 && tool <= 16; }

// Rows, in the table of worn items, of those that do more than add capacity
enum Worn : int {
    QuickBelt = 5,
    Pouch = 7,
    Samples = 8,
    Reinforced = 9,
    LargeCapsule = 10,
    Compartments = 12,
    Sling = 13,
    Holster = 14,
    BatteryPack = 15,
    BrushKit = 16,
    Labeler = 17,
    Harness = 18,
    FoldingCrate = 19
};

// Powered tools don't clean with less than `LeastEnergy` percent in the battery. The others are percent per
// second: what powered tools use, what the cyclone collector uses, how fast the battery charges, and how fast
// brushes wear.
constexpr float LeastEnergy = 0.15f, PowerUse = 3, CycloneUse = 7, ChargeRate = 4, WearRate = 0.55f;
constexpr float WornOut = 0.45f; // share of its `removalRate` that a worn-out brush keeps

// Metres. While the player tries the grabber or the sling, they can pick up capsules from as far as
// `GrabberReach` or `SlingReach`. The scanner shows dust up to `ScannerRange` to each side of its target.
constexpr float GrabberReach = 10, SlingReach = 6, ScannerRange = 12;
// Metres. A vehicle on trial appears about `VehicleAhead` in front of the player. `PackAtPlayer` puts a
// capsule `PackDistance` from the player, where no other capsule is within `CapsuleRoom`.
constexpr float VehicleAhead = 7, PackDistance = 1.8f, CapsuleRoom = 0.55f;
constexpr Vec3 PackRoom{0.4f, 0.5f, 0.4f}; // half the size of the room that a packed capsule needs
// Where equipment on the suit and the sling's capsule are, from the middle of the player's body
constexpr Vec3 GearPlace{0, -0.05f, -0.38f}, SlingPlace{0.43f, -0.9f, 0.05f};
// How much faster the player walks with the harness, as a factor
constexpr float HarnessSpeed = 1.2f;
constexpr float NoticeSeconds = 4;

/// Tools that also exist outside test mode are tried as they are; all others are made from the table.
std::shared_ptr<VaelToolDefinition> Define(int row) {
    const Catalog::Item& spec = *Catalog::Get(0, row);
    auto made = std::make_shared<VaelToolDefinition>();
    if (row < OwnTools) {
        for (const VaelToolOffer& own : GameCatalog()->tools)
            if (own.tool->displayName == spec.name) *made = *own.tool;
        made->displayName = spec.name;
        return made;
    }
    bool brush = row < 12;
    made->toolId = "prototype_" + std::to_string(row);
    made->displayName = spec.name;
    made->prefab = Catalog::TrialModel(0, row);
    made->heldPosition = {0.28f, -0.38f, 0.93f};
    if (row == 6) made->contactAxis = AxisTurn(Up, 22) * Right;
    made->cleaningWidth = spec.width;
    made->cleaningDepth = spec.depth;
    made->edgeWidth = 0.02f;
    made->clearInOnePass = row < Rake || row == Scraper;
    made->reach = spec.reach;
    made->removalRate = row == Rake ? 1.1f : row == Wand ? 1.2f : row == Sieve ? 0.8f : 3.2f;
    made->strokeDuration = brush ? 0.65f : 0.35f;
    made->strokeTravel = brush ? Vec2(0.18f, 0.12f) : Vec2(0.02f);
    return made;
}

std::string NameOf(const Catalog::Item& item) { return std::string(VaelLoc::T(item.name)); }

} // namespace

VaelWalker& VaelPrototypeEquipment::Player() const { return *Object().Get<VaelWalker>(); }
VaelDustInventory& VaelPrototypeEquipment::Dust() const { return *Object().Get<VaelDustInventory>(); }
PlayerId VaelPrototypeEquipment::Id() const { return Dust().playerId; }

VaelPrototypeVehicle* VaelPrototypeEquipment::Vehicle() const { return vehicle; }

StorageId VaelPrototypeEquipment::StorageFor(std::string_view kind, int row) const {
    return StorageId("prototype/" + std::string(kind) + std::to_string(row) + "/" + Sha256Hex(Id().Text()));
}

void VaelPrototypeEquipment::Notify(std::string_view text) const {
    if (auto* prompts = Object().Get<Prompts>()) prompts->Notice(text, NoticeSeconds);
}

// Beginning and end

Answer VaelPrototypeEquipment::Begin(int category, int row) {
    const Catalog::Item* item = Catalog::Get(category, row);
    const VaelWalker& player = Player();
    // Not `Screen::Taken`: it would still count the shop while the press that closed it is held down.
    bool free = !Screen::Topmost() && !player.Held() && !player.Travelling() && !player.Knocked();
    if (!item || !free || !player.world || !player.world->ground.Ready() || !player.IsFirstPersonView() ||
        player.Passenger())
        return Answer::No();
    if (vehicle && vehicle->IsDriven()) vehicle->Exit();
    if (player.Mounted()) return Answer::No();
    if (category == 0) EquipTool(row);
    if (category == 1) {
        if (Answer spawned = Spawn(row); !spawned) return spawned;
    }
    if (category == 2) Wear(row);
    if (category == 3) Object().GetOrAdd<TrialPlacing>().Begin(row);
    Notify(VaelLoc::F("{0} ready to test.", NameOf(*item)));
    return Answer::Yes();
}

void VaelPrototypeEquipment::ClearTests() {
    if (auto* placing = Object().Get<TrialPlacing>()) placing->Close();
    if (vehicle) {
        vehicle->PrepareRemoval();
        vehicle->Object().Destroy();
    }
    for (auto& [row, station] : stations) {
        if (station) station->Remove();
    }
    stations.clear();
    labels.clear();
    scan.Clear();
    TakeOff();
    auto* belt = Object().Get<VaelToolbelt>();
    if (belt && belt->IsTrialEquipped()) belt->ClearTrial();
    LeaveTool();
    energy = brushCondition = 100;
}

/// When the whole scene ends, nothing needs clearing.
void VaelPrototypeEquipment::OnDisabled() {
    if (!Object().Destroyed()) ClearTests();
}

void VaelPrototypeEquipment::Place(int row, const MoonPlace& there) {
    if (auto& before = stations[row]) before->Remove();
    SceneObject& made = Resources::Load<Template>(Catalog::TrialModel(3, row))->Create();
    made.SetPose(there.position, there.Rotation());
    auto& station = made.Add<VaelPrototypeStation>();
    station.SetUp(*this, row);
    stations[row] = station;
    const Catalog::Item& spec = VaelPrototypeStation::SpecOf(row);
    Notify(VaelLoc::F("{0} placed. {1}", NameOf(spec), VaelLoc::T(spec.hint)));
}

Answer VaelPrototypeEquipment::Spawn(int row) {
    constexpr int LastTried = 19; // vehicles in later rows can only be bought
    if (row > LastTried) return Answer::No();
    std::string path(Catalog::AuthoredPrefab(row));
    SceneObject& made =
        Resources::Load<Template>(path.empty() ? Catalog::TrialModel(1, row) : path)->Create();
    MoonPlace here(Player().Object().ExactPosition(), Player().Heading());
    MoonPlace there = here.MovedTo(here.Offset({0, 0, VehicleAhead}));
    made.SetPose(there.position, there.Rotation());
    auto& next = made.Add<VaelPrototypeVehicle>();
    next.Initialize(*WorldOf(*this), row, StorageFor("", row));
    auto stand = VehicleStand::Find(*made.Get<Body>(), there.position, there.ahead);
    if (!stand) {
        made.SetActive(false);
        made.Destroy();
        return Answer::No(VaelLoc::T("Find an open area to spawn the vehicle."));
    }
    if (vehicle) { // only one vehicle is on trial at a time
        vehicle->PrepareRemoval();
        vehicle->Object().SetActive(false);
        vehicle->Object().Destroy();
    }
    next.PutAt(stand->position, stand->rotation);
    vehicle = next;
    return Answer::Yes();
}

// Tools

void VaelPrototypeEquipment::EquipTool(int row) {
    toolBefore = std::max(tool, 0);
    tool = row;
    held = Define(row);
    freshRate = held->removalRate;
    Object().Get<VaelToolbelt>()->EquipTrial(held);
    ApplyModifiers();
    Notify(VaelLoc::F("{0} equipped. Use 1-5 or the wheel to return to regular tools.",
                      NameOf(*Catalog::Get(0, row))));
}

void VaelPrototypeEquipment::CycleTool() { EquipTool((tool + 1) % Tools); }

void VaelPrototypeEquipment::LeaveTool() {
    auto* brush = Object().Get<VaelBrush>();
    if (brush) brush->ownActionOnly = false;
    if (brush && tool >= OwnTools) brush->ReleaseModel(held->prefab);
    tool = -1;
    held = nullptr;
    ApplyModifiers();
}

void VaelPrototypeEquipment::UseTool(Prompts& prompts) {
    Catalog::Work work = Catalog::Get(0, tool)->work;
    if (work == Catalog::Work::Clean || !VaelInput::Use.Pressed()) return;
    if (work == Catalog::Work::Grab) {
        auto* capsule = prompts.Before<VaelDustCanisterView>(GrabberReach);
        return Notify(capsule ? Object().Get<VaelDustCanisterInteraction>()->TryCarry(*capsule).Text()
                              : VaelLoc::T("Aim at a capsule within 10 m, then click."));
    }
    const SceneObject& eyes = Player().viewCamera->Object();
    RayHit hit;
    bool met = RayCast(eyes.ExactPosition(), eyes.ForwardAxis(), held->reach, hit, {.layers = 1});
    Scan(met ? DVec3(hit.point) : Object().ExactPosition(), ScannerRange);
}

/// Brushes wear, and powered tools use the battery: without it they don't clean.
void VaelPrototypeEquipment::WearDown(float seconds) {
    auto& brush = *Object().Get<VaelBrush>();
    brush.ownActionOnly =
        Catalog::Get(0, tool)->work != Catalog::Work::Clean || (Powered(tool) && energy < LeastEnergy);
    held->removalRate = freshRate * Lerp(WornOut, 1, brushCondition / 100);
    if (!brush.Sweeping()) {
        if (!Player().Mounted()) energy = std::min(100.0f, energy + ChargeRate * seconds);
        return;
    }
    brushCondition = std::max(0.0f, brushCondition - WearRate * seconds);
    float use = (tool == Cyclone ? CycloneUse : PowerUse) * seconds;
    if (Powered(tool) && energy >= use) energy -= use;
}

float VaelPrototypeEquipment::Recharge(float available) {
    float taken = Clamp(available, 0.0f, 100 - energy);
    energy += taken;
    Notify(VaelLoc::F("Tool battery {0:0}%", energy));
    return taken;
}

void VaelPrototypeEquipment::ServiceTools() {
    brushCondition = energy = 100;
    Notify(VaelLoc::T("Brush serviced and tool battery recharged."));
}

// What the player wears

void VaelPrototypeEquipment::Wear(int row) {
    TakeOff();
    worn = row;
    reserve = 100;
    gear = Resources::Load<Template>(Catalog::TrialModel(2, row))->Create(&Object());
    gear->SetLocalPosition(DVec3(GearPlace));
    gear->SetLayerOfTree(layer::NeverHit);
    if (row == Sling) {
        SceneObject& hook = SceneObject::Create("Capsule sling", gear);
        hook.SetLocalPosition(DVec3(SlingPlace - GearPlace));
        sling = hook.Add<VaelPrototypeCargo>();
        sling->SetUp(*WorldOf(*this), StorageFor("sling", 0), 1);
    }
    ApplyModifiers();
}

void VaelPrototypeEquipment::TakeOff() {
    if (sling) sling->Release(Id());
    if (gear) gear->Destroy();
    worn = -1;
}

void VaelPrototypeEquipment::ApplyModifiers() const {
    if (!Player().world) return;
    float reach = tool == Grabber ? GrabberReach : worn == Sling ? SlingReach : 0;
    WorldOf(*this)->inventories.SetTrialEquipment(Id(), worn < 0 ? 0 : Catalog::Get(2, worn)->capacity,
                                                  reach);
    Player().equipmentSpeedMultiplier = worn == Harness ? HarnessSpeed : 1;
}

void VaelPrototypeEquipment::UseWorn(Prompts& prompts) {
    switch (worn) {
    case QuickBelt:
        return CycleTool();
    case Pouch:
        return void(PackAtPlayer(1));
    case Samples:
        return void(PackAtPlayer(0.25));
    case Reinforced:
        return void(PackAtPlayer(10));
    case LargeCapsule:
        return void(PackAtPlayer(100));
    case Compartments:
        return Notify(VaelLoc::F("Three compartments: {0:0.###} kg each; total {1:0.###} kg.",
                                 Dust().Kilograms() / 3, Dust().Kilograms()));
    case Sling:
        if (sling->Count() > 0) {
            sling->Unload(Id());
            return Notify(VaelLoc::T("Slung capsule placed on the ground."));
        }
        return Notify(sling->LoadNearby(Id()) > 0
                          ? VaelLoc::T("Capsule secured; your hands are free for cleaning.")
                          : VaelLoc::T("Move within 3 m of a resting capsule."));
    case Holster:
        return EquipTool(toolBefore);
    case BatteryPack:
        reserve -= Recharge(reserve);
        return Notify(VaelLoc::F("Tool {0:0}% / reserve {1:0}%", energy, reserve));
    case BrushKit:
        brushCondition = 100;
        return Notify(VaelLoc::T("Replacement brush fitted. Efficiency 100%."));
    case Labeler: {
        auto* capsule = prompts.Before<VaelDustCanisterView>(reach);
        if (!capsule) return Notify(VaelLoc::T("Aim at a dust capsule to label it."));
        std::string& label = labels[capsule->id];
        label = VaelLoc::F("FIELD SAMPLE {0}", capsule->id.value);
        return Notify(VaelLoc::F("Capsule marked: {0}", label));
    }
    case FoldingCrate:
        return Object().GetOrAdd<TrialPlacing>().Begin(VaelPrototypeStation::Crate);
    default:
        return Notify(VaelLoc::T(Catalog::Get(2, worn)->hint));
    }
}

// Dust into capsules

/// Returns free ground near the player, first ahead of them, then all round; none if there isn't any.
std::optional<MoonPlace> VaelPrototypeEquipment::FreeSpot() const {
    const WorldGround& ground = WorldOf(*this)->ground;
    MoonPlace here(Object().ExactPosition(), Player().Heading());
    auto isThing = [&](const Collider& other) { return !ground.IsTerrainCollider(other); };
    std::vector<const VaelDroppedCanister*> capsules;
    for (int i = 0; i < 16; i++, here.Turn(22.5f)) {
        MoonPlace spot = here.MovedTo(here.Offset({0, 0, PackDistance}));
        spot.position = DVec3(ground.Terrain()->SurfacePoint(spot.up));
        DVec3 middle = spot.Offset({0, PackRoom.y + 0.09f, 0});
        WorldOf(*this)->capsules.NearbyCapsules(Vec3(spot.position), CapsuleRoom, capsules);
        if (capsules.empty() &&
            !Overlaps(QueryShape::Box(middle, PackRoom, spot.Rotation()), {.layers = 1}, isThing))
            return spot;
    }
    return {};
}

bool VaelPrototypeEquipment::PackAtPlayer(double most) {
    if (std::optional<MoonPlace> spot = FreeSpot()) return Pack(most, *spot);
    Notify(VaelLoc::T("Move to clear ground before packing."));
    return false;
}

bool VaelPrototypeEquipment::Pack(double most, const MoonPlace& there) {
    if (!WorldOf(*this)->progress.MayChange()) {
        Notify(VaelLoc::T("Save unavailable; dust transfer paused."));
        return false;
    }
    CapsuleId made;
    Vec3 point = WorldOf(*this)->ground.Terrain()->SurfacePoint(there.up);
    if (Answer packed = WorldOf(*this)->capsules.PackDustPortion(Id(), point, there.up, most, made);
        !packed) {
        Notify(packed.Text().empty() ? VaelLoc::T("Collect some dust before packing a capsule.")
                                     : std::string_view(packed.Text()));
        return false;
    }
    if (worn == Reinforced) WorldOf(*this)->inventories.Reinforce(made);
    Notify(VaelLoc::F("Packed {0:0.###} kg in capsule #{1}.", WorldOf(*this)->capsules.Find(made)->kilograms,
                      made.value));
    return true;
}

// In every frame

void VaelPrototypeEquipment::Offer(Prompts& prompts) {
    if (Player().Mounted()) return;
    auto* capsule = prompts.Before<VaelDustCanisterView>(reach);
    if (capsule && labels.contains(capsule->id)) prompts.Say(labels[capsule->id]);
    if (worn >= 0 && prompts.Free(VaelInput::Cargo) && VaelInput::Cargo.KeyPressed()) UseWorn(prompts);
    if (tool >= 0 && Player().MayReach()) UseTool(prompts);
}

void VaelPrototypeEquipment::Update() {
    scan.Update();
    // The player may have selected a tool of their own.
    if (tool >= 0 && !Object().Get<VaelToolbelt>()->IsTrialEquipped()) LeaveTool();
    if (tool >= 0) WearDown(Time::Delta());
    auto* placing = Object().Get<TrialPlacing>();
    if (placing && placing->IsOpen()) placing->Offer(*Object().Get<Prompts>());
}
